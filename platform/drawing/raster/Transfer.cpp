#include "platform/drawing/raster/Transfer.h"

#include "platform/Rect.h"
#include "platform/drawing/raster/Bands.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/raster/Letters.h"

#include <array>
#include <cstring>
#include <vector>

namespace Platform {
namespace {

/// One direction of an area.
struct Stretch {
    Stretch(Coordinate corner, Coordinate size)
        : start(size < 0 ? corner + size + 1 : corner), length(std::abs(size)), reversed(size < 0) {}

    Coordinate start;
    Coordinate length;
    bool reversed;
};

/// Source columns or rows that make one of the target's.
struct Sample {
    int first;
    int end;
};

/// The samples of those target columns or rows that are within the clip bounds and have something in the source.
struct Axis {
    Axis(Stretch from, int sourceSize, Stretch to, int clipStart, int clipEnd, const Transfer& transfer) {
        const Coordinate end = std::min<Coordinate>(to.start + to.length, clipEnd);
        for (Coordinate at = std::max<Coordinate>(to.start, clipStart); at < end; ++at) {
            const Coordinate index = from.reversed == to.reversed ? at - to.start : to.start + to.length - 1 - at;
            const bool merges = transfer.averages && from.length > to.length;
            const Coordinate first =
                from.start + (transfer.keeps ? std::min(index, from.length - 1)
                                             : (index * from.length + (merges ? 0 : from.length / 2)) / to.length);
            const Coordinate stop = merges ? from.start + (index + 1) * from.length / to.length : first + 1;
            if (stop <= 0 || first >= sourceSize)
                continue;
            if (samples.empty())
                start = static_cast<int>(at);
            samples.push_back({std::max(Narrow(first), 0), std::min(Narrow(stop), sourceSize)});
        }
    }

    int End() const { return start + static_cast<int>(samples.size()); }
    const Sample& At(int target) const { return samples[target - start]; }
    int SourceStart() const { return std::min(samples.front().first, samples.back().first); }
    int SourceEnd() const { return std::max(samples.front().end, samples.back().end); }

    int start = 0;
    std::vector<Sample> samples;
};

Pixel Average(const Surface& source, Sample columns, Sample rows) {
    std::array<std::uint64_t, sizeof(Pixel)> sums{};
    for (int y = rows.first; y < rows.end; ++y) {
        for (int x = columns.first; x < columns.end; ++x) {
            for (std::size_t channel = 0; channel < sums.size(); ++channel)
                sums[channel] += source.Row(y)[x] >> channel * 8 & 0xFF;
        }
    }
    const std::uint64_t count = static_cast<std::uint64_t>(columns.end - columns.first) * (rows.end - rows.first);
    Pixel average = 0;
    for (std::size_t channel = 0; channel < sums.size(); ++channel)
        average |= static_cast<Pixel>((sums[channel] + count / 2) / count) << channel * 8;
    return average;
}

void SampleRow(const Surface& source, const Sample* columns, Sample rows, bool averages, std::span<Pixel> row) {
    for (std::size_t i = 0; i < row.size(); ++i)
        row[i] = averages ? Average(source, columns[i], rows) : source.Row(rows.first)[columns[i].first];
}

/// Any other operation may keep something from one row to the next.
bool OnlyCopies(const RowOperation& operation) {
    const auto* function = operation.target<decltype(&CopyRow)>();
    return function && *function == CopyRow;
}

} // namespace

RECT RectOf(const Area& area) {
    const Stretch across(area.corner.x, area.width);
    const Stretch down(area.corner.y, area.height);
    return NarrowRect({across.start, down.start}, {across.start + across.length, down.start + down.length});
}

Area Scaled(const Area& units, Fineness fineness) {
    const RECT rect = Scaled(RectOf(units), fineness);
    const int width = Width(rect), height = Height(rect);
    return {{units.width < 0 ? rect.right - 1 : rect.left, units.height < 0 ? rect.bottom - 1 : rect.top},
            units.width < 0 ? -width : width,
            units.height < 0 ? -height : height};
}

void CopyRow(Pixel* target, const Pixel* source, const Span& span) {
    std::memcpy(target, source, (span.right - span.left) * sizeof(Pixel));
}

void LayRowOver(Pixel* target, const Pixel* source, const Span& span) {
    for (int i = 0; i < span.right - span.left; ++i)
        target[i] = Premultiplied(source[i]) + Scaled(target[i], kOpaque - AlphaOf(source[i]));
}

void Transfer::Run(Surface& target, const Region& clip, const RowOperation& operation) const {
    if (from.width == 0 || from.height == 0)
        return;
    const RECT& bounds = clip.Bounds();
    const Axis columns({from.corner.x, from.width}, source.Width(), {to.corner.x, to.width}, bounds.left, bounds.right,
                       *this);
    const Axis rows({from.corner.y, from.height}, source.Height(), {to.corner.y, to.height}, bounds.top, bounds.bottom,
                    *this);
    if (columns.samples.empty() || rows.samples.empty())
        return;
    if (&source == &target) {
        const RECT used{columns.SourceStart(), rows.SourceStart(), columns.SourceEnd(), rows.SourceEnd()};
        const Area inCopy{from.corner - Point{used.left, used.top}, from.width, from.height};
        return Transfer{source.Copy(used), inCopy, to, averages, keeps}.Run(target, clip, operation);
    }

    const RECT reached{columns.start, rows.start, columns.End(), rows.End()};
    const bool direct = from.width == to.width && (from.height == to.height || !averages);
    std::vector<Pixel> sampled;
    for (const RECT& visible : clip.Rects()) {
        RECT part;
        IntersectRect(&part, &reached, &visible);
        sampled.resize(direct ? 0 : Width(part));
        const auto run = [&](const RECT& band) {
            for (int y = band.top; y < band.bottom; ++y) {
                SampleRow(source, &columns.At(part.left), rows.At(y), averages, sampled);
                const Pixel* pixels =
                    direct ? source.Row(rows.At(y).first) + columns.At(part.left).first : sampled.data();
                operation(target.Row(y) + part.left, pixels, {y, part.left, part.right});
            }
        };
        if (direct && OnlyCopies(operation))
            ForEachBand(part, run);
        else
            run(part);
    }
    Letters::Carry(*this, target, clip);
}

Surface Refined(const Surface& picture, Fineness fineness) {
    Surface refined = Surface::OfUnits(picture.SizeInUnits(), fineness);
    Transfer{picture, AreaOf(picture), AreaOf(refined), true}.Run(refined, refined.Bounds(), CopyRow);
    return refined;
}

} // namespace Platform
