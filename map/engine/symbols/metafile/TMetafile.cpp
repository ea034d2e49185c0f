#include "map/engine/symbols/metafile/TMetafile.h"

#include "core/drawing/DcStateGuard.h"
#include "map/engine/device/IJQDevice.h"
#include "map/engine/geometry/GeoRect.h"
#include "map/engine/symbols/Symbols.h"
#include "map/engine/symbols/metafile/MetaPoints.h"
#include "map/engine/symbols/metafile/TMetaSelectObject.h"

#include <numeric>

namespace jqMap {

using namespace MetaPoints;

namespace {

constexpr std::size_t kFileHeaderSize = 2 * sizeof(SHORT) + kPen16Size + kBrush16Size;

// Beyond these a pattern is a blot that takes very long to paint.
constexpr double kShortestLinePeriod = 2; // pixels
constexpr double kShortestTilePeriod = 4;
constexpr double kMostOverlapsOnLine = 16; // periods that the picture may reach from its origin
constexpr double kMostOverlapsOfTiles = 4;

int PenWidthOf(const TMetaRecord& record) {
    if (record.GetType() != kMetaSelectObject)
        return 0;
    const auto& pen = static_cast<const TMetaSelectObject&>(record).GetPen();
    return pen ? pen->lopnWidth.x : 0;
}

struct Interval {
    double low;
    double high;
};

/// What a rectangle covers of the axis that starts at `origin` in the given unit direction.
Interval Project(const RECT& rect, POINT origin, GeoDoublePoint direction) {
    const GeoDoublePoint near = Difference({rect.left, rect.top}, origin);
    const GeoDoublePoint far = Difference({rect.right, rect.bottom}, origin);
    const auto [xLow, xHigh] = std::minmax({near.x * direction.x, far.x * direction.x});
    const auto [yLow, yHigh] = std::minmax({near.y * direction.y, far.y * direction.y});
    return {xLow + yLow, xHigh + yHigh};
}

/// The last of start + n * period that is not above the limit.
double LastRepeatUpTo(double limit, double start, double period) {
    return start + std::floor((limit - start) / period) * period;
}

/// Where the map's origin lies on the device, so that tiles stay in place while the map is moved.
POINT TileOrigin(IJQDevice& device) {
    POINT origin{};
    const tagGeoPoint mapOrigin{};
    if (const IJQDeviceTransformation* transform = device.GetTransform())
        transform->MapToDevice(&mapOrigin, &origin, 1);
    return origin;
}

} // namespace

/// Prints the picture's working copy on a device, as often as needed.
class TMetafile::Stamp {
public:
    Stamp(const TMetafile& picture, IJQDevice& device, bool highlight)
        : m_picture(picture), m_device(device), m_scale(*device.GetGraphLibScale()), m_dc(DeviceContextOf(device)),
          m_highlight(highlight), m_background(m_dc, SetBkMode, TRANSPARENT), m_pen(GetCurrentObject(m_dc, OBJ_PEN)),
          m_brush(GetCurrentObject(m_dc, OBJ_BRUSH)), m_bounds(picture.GetBounds()) {
        constexpr int kProbe = 4096;
        POINT probe{kProbe, kProbe};
        m_scale.ScalePoints(&probe, 1);
        m_pixelsPerUnit = std::abs(double(probe.x)) / kProbe;
        m_turnsYOver = (probe.x < 0) != (probe.y < 0);
        const double x = std::max(std::abs(double(m_bounds.left)), std::abs(double(m_bounds.right)));
        const double y = std::max(std::abs(double(m_bounds.top)), std::abs(double(m_bounds.bottom)));
        m_reach = std::sqrt(x * x + y * y) * m_pixelsPerUnit + 1;
        m_period = picture.m_patternLength * m_pixelsPerUnit;
        GetClipBox(m_dc, &m_visible);
    }

    bool RepeatsTooClosely(double shortestPeriod, double mostOverlaps) const {
        return m_period < shortestPeriod || m_reach > mostOverlaps * m_period;
    }

    void PrintCentredAt(std::span<const POINT> points) {
        Reset();
        Apply(&TMetaRecord::Offset, -std::midpoint(m_bounds.left, m_bounds.right),
              -std::midpoint(m_bounds.top, m_bounds.bottom));
        ToDevice();
        for (const POINT point : points)
            if (point.x + m_reach >= m_visible.left && point.x - m_reach <= m_visible.right &&
                point.y + m_reach >= m_visible.top && point.y - m_reach <= m_visible.bottom)
                PrintAt(point);
    }

    void PrintAlong(std::span<const POINT> points) {
        double phase = 0;
        for (std::size_t index = 1; index < points.size(); ++index) {
            const double length = Distance(points[index - 1], points[index]);
            if (length == 0)
                continue;
            const GeoDoublePoint way = Difference(points[index], points[index - 1]);
            PrintSegment(points[index - 1], {way.x / length, way.y / length}, length, phase);
            phase = std::fmod(phase + length, m_period);
        }
    }

    void PrintTiles() {
        Reset();
        ToDevice();
        // A whole number of pixels keeps the rows even.
        const double step = std::round(m_period);
        const POINT origin = TileOrigin(m_device);
        const double left = LastRepeatUpTo(m_visible.left - m_reach, origin.x, step) + step;
        const double top = LastRepeatUpTo(m_visible.top - m_reach, origin.y, step) + step;
        for (double y = top; y < m_visible.bottom + m_reach; y += step)
            for (double x = left; x < m_visible.right + m_reach; x += step)
                PrintAt(Truncated(x, y));
    }

private:
    template <class... Parameters, class... Arguments>
    void Apply(void (TMetaRecord::*operation)(Parameters...), Arguments&&... arguments) {
        for (const auto& record : m_picture.m_workingCopy)
            (*record.*operation)(arguments...);
    }

    void Reset() {
        for (std::size_t index = 0; index < m_picture.m_records.size(); ++index)
            m_picture.m_workingCopy[index]->Assign(*m_picture.m_records[index]);
        m_position = {};
    }

    void ToDevice() { Apply(&TMetaRecord::ToDevice, m_scale); }

    void PrintAt(POINT point) {
        const GeoDoublePoint way = Difference(point, std::exchange(m_position, point));
        Apply(&TMetaRecord::Offset, ToCoordinate(way.x), ToCoordinate(way.y));
        Apply(&TMetaRecord::Play, m_device, 1.0, m_highlight);
        SelectObject(m_dc, m_pen);
        SelectObject(m_dc, m_brush);
    }

    /// `phase` is how much of a repeat the segments before have used up.
    void PrintSegment(POINT from, GeoDoublePoint direction, double length, double phase) {
        const Interval across = Project(m_visible, from, {-direction.y, direction.x});
        if (across.low > m_reach || across.high < -m_reach)
            return;
        const Interval along = Project(m_visible, from, direction);
        const double first = LastRepeatUpTo(std::max(along.low - m_reach, 0.0), -phase, m_period);
        const double end = std::min(length, along.high + m_reach);
        bool holdsWholeRepeat = false;
        for (double start = first; start < end; start += m_period) {
            const bool whole = start >= 0 && start + m_period <= length;
            if (!whole || !holdsWholeRepeat)
                ShapeRepeat({-start, length - start}, direction);
            holdsWholeRepeat = whole;
            PrintAt(Moved(from, std::round(direction.x * start), std::round(direction.y * start)));
        }
    }

    /// Keeps of one repeat what lies within the interval (pixels from its start) and turns it to the direction.
    void ShapeRepeat(Interval kept, GeoDoublePoint direction) {
        Reset();
        if (kept.low > 0)
            Apply(&TMetaRecord::CutHalfPlane, ToCoordinate(std::ceil(kept.low / m_pixelsPerUnit)), 0, 0, 1);
        if (kept.high < m_period)
            Apply(&TMetaRecord::CutHalfPlane, ToCoordinate(kept.high / m_pixelsPerUnit), 0, 0, -1);
        Apply(&TMetaRecord::Rotate, direction.x, m_turnsYOver ? -direction.y : direction.y);
        ToDevice();
    }

    const TMetafile& m_picture;
    IJQDevice& m_device;
    const IJQDeviceGraphLibScale& m_scale;
    const HDC m_dc;
    const bool m_highlight;
    const ScopedSetting<int> m_background;
    const HGDIOBJ m_pen;
    const HGDIOBJ m_brush;
    const RECT m_bounds;
    RECT m_visible{};
    double m_pixelsPerUnit;
    bool m_turnsYOver;
    double m_reach;  ///< pixels from the picture's origin beyond which nothing is drawn
    double m_period; ///< the pattern length in pixels
    POINT m_position{};
};

TMetafile& TMetafile::Add(const TMetaRecord& record) {
    m_workingCopy.push_back(record.Clone());
    m_records.push_back(record.Clone());
    return *this;
}

std::size_t TMetafile::SerializedSize() const {
    std::size_t size = kFileHeaderSize;
    for (const auto& record : m_records)
        size += record->GetSize();
    return size;
}

void TMetafile::Write(jqcmp::IDataOutputStream& out) const {
    out.WriteNumber<SHORT>(m_records.size());
    out.WriteNumber<SHORT>(m_patternLength);
    WritePen16(out, m_substitutePen);
    WriteBrush16(out, m_substituteBrush);
    for (const auto& record : m_records)
        record->Write(out);
}

void TMetafile::Read(jqcmp::IDataInputStream& in) {
    const int count = in.ReadNumber<SHORT>();
    *this = TMetafile(in.ReadNumber<SHORT>());
    m_substitutePen = ReadPen16(in);
    m_substituteBrush = ReadBrush16(in);
    for (int index = 0; index < count; ++index)
        if (const auto record = TMetaRecord::Read(in))
            Add(*record);
}

RECT TMetafile::GetBounds() const {
    GeoRect all;
    int penWidth = 0;
    for (const auto& record : m_records) {
        penWidth = std::max(penWidth, PenWidthOf(*record));
        if (const RECT own = record->GetBounds(); own != RECT{})
            all = Union(all, {own.left, own.top, own.right, own.bottom});
    }
    if (all.IsEmpty())
        return {};
    const POINT least = Moved({all.x1, all.y1}, -penWidth, -penWidth);
    const POINT greatest = Moved({all.x2, all.y2}, penWidth, penWidth);
    return {least.x, least.y, greatest.x, greatest.y};
}

void TMetafile::DrawAtPoints(IJQDevice& device, const POINT* points, int count, bool highlight, int) const {
    if (count > 0)
        Stamp(*this, device, highlight).PrintCentredAt({points, std::size_t(count)});
}

void TMetafile::DrawAlongLine(IJQDevice& device, const POINT* points, int count, bool highlight) const {
    if (count < 2)
        return;
    Stamp stamp(*this, device, highlight);
    if (!stamp.RepeatsTooClosely(kShortestLinePeriod, kMostOverlapsOnLine))
        return stamp.PrintAlong({points, std::size_t(count)});

    const HDC dc = DeviceContextOf(device);
    const int width = device.GetGraphLibScale()->ScaleLengthAtLeastOne(m_substitutePen.lopnWidth.x);
    const GdiObject pen(
        CreatePen(m_substitutePen.lopnStyle, width, highlight ? GetBkColor(dc) : m_substitutePen.lopnColor));
    const ScopedSelection selection(dc, pen.get());
    Polyline(dc, points, count);
}

void TMetafile::FillPolyPolygon(IJQDevice& device, const POINT* points, const int* partSizes, int partCount,
                                bool highlight) const {
    const HDC dc = DeviceContextOf(device);
    const GdiObject region(CreatePolyPolygonRgn(points, partSizes, partCount, WINDING));
    if (!region)
        return;
    POINT viewport{};
    GetViewportOrgEx(dc, &viewport);
    OffsetRgn(static_cast<HRGN>(region.get()), viewport.x, viewport.y);

    const DcStateGuard savedState(dc);
    if (ExtSelectClipRgn(dc, static_cast<HRGN>(region.get()), RGN_AND) <= NULLREGION)
        return;
    Stamp stamp(*this, device, highlight);
    if (!stamp.RepeatsTooClosely(kShortestTilePeriod, kMostOverlapsOfTiles))
        return stamp.PrintTiles();

    RECT area{};
    GetClipBox(dc, &area);
    const COLORREF colour = highlight ? GetBkColor(dc) : m_substituteBrush.lbColor;
    const GdiObject brush(CreateStoredBrush({m_substituteBrush.lbStyle, colour, m_substituteBrush.lbHatch}));
    FillRect(dc, &area, static_cast<HBRUSH>(brush.get()));
}

} // namespace jqMap
