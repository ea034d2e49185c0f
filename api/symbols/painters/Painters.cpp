#include "api/symbols/painters/Painters.h"

#include <optional>

using namespace VeskCore;
using jqMap::AggCanvas;

namespace VeskUtil {

Paths PathsOf(DeviceParts parts) {
    Paths paths;
    std::span<const POINT> rest = parts.points;
    for (const int size : parts.sizes) {
        if (size == 0)
            continue;
        AggCanvas::Path& path = paths.emplace_back();
        for (const POINT& point : rest.first(size))
            path.push_back({double(point.x), double(point.y)});
        rest = rest.subspan(size);
    }
    return paths;
}

namespace fill_symbol_details {

namespace {

/// In widths of a hatch's line.
constexpr int kHatchPeriod = 8;

enum HatchLines : unsigned { kHorizontal = 1, kVertical = 2, kFalling = 4, kRising = 8 };

Paths HatchSegments(unsigned lines, int size) {
    const double whole = size, half = size / 2;
    const std::pair<HatchLines, AggCanvas::Path> kSegments[] = {
        {kHorizontal, {{0, 0}, {whole, 0}}},    {kVertical, {{0, 0}, {0, whole}}},
        {kFalling, {{0, half}, {half, whole}}}, {kFalling, {{half, 0}, {whole, half}}},
        {kRising, {{0, half}, {half, 0}}},      {kRising, {{half, whole}, {whole, half}}},
    };

    Paths segments;
    for (const auto& [line, segment] : kSegments)
        if (lines & line)
            segments.push_back(segment);
    return segments;
}

class solid_filler final : public filler {
public:
    void fill(AggCanvas& canvas, const Paths& outlines, const fill_look& look) override {
        canvas.Fill(outlines, look.foreground);
    }
};

class hatch_filler final : public filler {
public:
    explicit hatch_filler(unsigned lines) : m_lines(lines) {}

    void fill(AggCanvas& canvas, const Paths& outlines, const fill_look& look) override {
        if (m_tileLook != look) {
            const int size = kHatchPeriod * look.unit;
            m_tile =
                AggCanvas::MakeTile(size, look.background, HatchSegments(m_lines, size), look.unit, look.foreground);
            m_tileLook = look;
        }
        canvas.Fill(outlines, m_tile);
    }

private:
    const unsigned m_lines;
    AggCanvas::Tile m_tile;
    std::optional<fill_look> m_tileLook;
};

} // namespace

std::unique_ptr<filler> make_filler(SimpleFillStyle style) {
    switch (style) {
    case SimpleFillStyleSolid: return std::make_unique<solid_filler>();
    case SimpleFillStyleHatchedCross: return std::make_unique<hatch_filler>(kHorizontal | kVertical);
    case SimpleFillStyleHatchedDiagCross: return std::make_unique<hatch_filler>(kFalling | kRising);
    case SimpleFillStyleHatchedHorizontal: return std::make_unique<hatch_filler>(kHorizontal);
    case SimpleFillStyleHatchedVertical: return std::make_unique<hatch_filler>(kVertical);
    case SimpleFillStyleHatchedBDiagonal: return std::make_unique<hatch_filler>(kRising);
    case SimpleFillStyleHatchedFDiagonal: return std::make_unique<hatch_filler>(kFalling);
    default: return nullptr;
    }
}

} // namespace fill_symbol_details

namespace line_symbol_details {

namespace {

using Dashes = std::vector<AggCanvas::Dash>;

// In widths of the line.
constexpr AggCanvas::Dash kDot{0.25, 2};
constexpr AggCanvas::Dash kLoneDash{2, 3};
constexpr AggCanvas::Dash kDashBeforeDots{2, 2};

class solid_line_painter final : public line_painter {
public:
    void paint(AggCanvas& canvas, const Paths& lines, int width, AggCanvas::Colour colour) override {
        canvas.RoundedLines(lines, width, colour);
    }
};

class hatch_line_painter final : public line_painter {
public:
    explicit hatch_line_painter(Dashes pattern) : m_pattern(std::move(pattern)) {}

    void paint(AggCanvas& canvas, const Paths& lines, int width, AggCanvas::Colour colour) override {
        Dashes dashes;
        for (const AggCanvas::Dash& dash : m_pattern)
            dashes.push_back({dash.length * width, dash.gap * width});
        canvas.DashedCurves(lines, width, dashes, colour);
    }

private:
    const Dashes m_pattern;
};

} // namespace

std::unique_ptr<line_painter> make_line_painter(SimpleLineStyle style) {
    switch (style) {
    case SimpleLineStyleSolid: return std::make_unique<solid_line_painter>();
    case SimpleLineStyleDot: return std::make_unique<hatch_line_painter>(Dashes{kDot});
    case SimpleLineStyleDash: return std::make_unique<hatch_line_painter>(Dashes{kLoneDash});
    case SimpleLineStyleDashDot: return std::make_unique<hatch_line_painter>(Dashes{kDashBeforeDots, kDot});
    case SimpleLineStyleDashDotDot: return std::make_unique<hatch_line_painter>(Dashes{kDashBeforeDots, kDot, kDot});
    default: return nullptr;
    }
}

} // namespace line_symbol_details

} // namespace VeskUtil
