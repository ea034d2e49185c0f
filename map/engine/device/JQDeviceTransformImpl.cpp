#include "map/engine/device/JQDeviceTransformImpl.h"

#include "map/engine/project/IJQMapProject.h"
#include "platform/Rect.h"

#include <algorithm>
#include <cmath>

namespace jqMap {

namespace {

constexpr int kUp = 1;
constexpr int kRight = 2;
constexpr int kDown = 4;
constexpr int kLeft = 8;

constexpr int kClipMargin = 200;         // tenths of a millimetre
constexpr double kSizeRounding = 4;      // map units by which a rectangle's size may change through rounding alone
constexpr double kRoundingSlack = 1e-6;  // keeps a scale that is whole but for rounding from falling to the one below
constexpr double kFarthestPixel = 1e15;  // still a whole number in a double
constexpr double kWidestUnitRatio = 1e9; // between a map unit and a metre

int Nearest(double value) {
    return ToCoordinate(std::floor(value + 0.5));
}

MapSpace Sensible(MapSpace space) {
    const MapSpace defaults;
    if (space.xAxis != kUp && space.xAxis != kRight && space.xAxis != kDown && space.xAxis != kLeft) {
        space.xAxis = defaults.xAxis;
        space.yAxis = defaults.yAxis;
    }
    if (!(space.unitFactor >= 1 / kWidestUnitRatio && space.unitFactor <= kWidestUnitRatio))
        space.unitFactor = defaults.unitFactor;
    return space;
}

/// A shift by whole single-size pixels, in those that are drawn: always a whole number of the finished picture's.
std::int64_t PixelShift(double shift, const Oversampling& oversampling) {
    return std::llround(shift * oversampling.fineness.PixelsInUnit()) * (oversampling.smooth ? 2 : 1);
}

/// One device coordinate as a function of one map coordinate. The whole-pixel shift is added after rounding, so it
/// cannot change which way any point is rounded.
class Axis {
public:
    Axis(double factor, double shift, const Oversampling& oversampling)
        : m_factor(factor * oversampling.Times()), m_shift(PixelShift(shift, oversampling)), m_lowest(-kLimit - shift),
          m_highest(kLimit - shift), m_singleFactor(factor) {}

    LONG operator()(int coordinate) const {
        const double single = m_singleFactor * coordinate;
        if (!(single >= m_lowest))
            return -kLimit;
        if (single > m_highest)
            return kLimit;
        const double value = m_factor * coordinate + 0.5;
        const auto whole = static_cast<std::int64_t>(value);
        return static_cast<LONG>(whole - (value < whole) + m_shift);
    }

private:
    static constexpr int kLimit = IJQDeviceTransformation::kCoordinateLimit;

    double m_factor;
    std::int64_t m_shift;
    double m_lowest;
    double m_highest;
    double m_singleFactor;
};

void ConstrainAxis(int& low, int& high, int least, int greatest) {
    if (low >= least && high <= greatest)
        return;
    const std::int64_t length = std::min(std::int64_t{high} - low, std::int64_t{greatest} - least);
    low = static_cast<int>(low < least ? least : greatest - length);
    high = static_cast<int>(low + length);
}

} // namespace

GeoRect ShiftedInto(const GeoRect& rect, const GeoRect& area) {
    GeoRect shifted = rect.GetBounds();
    ConstrainAxis(shifted.x1, shifted.x2, area.x1, area.x2);
    ConstrainAxis(shifted.y1, shifted.y2, area.y1, area.y2);
    return shifted;
}

MapSpace MapSpace::Of(const IJQMapProject& project) {
    return {project.GetExtent(), project.GetXAxisCode(), project.GetYAxisCode(), project.GetUnitFactor(),
            project.GetStartScale()};
}

JQDeviceTransformImpl::JQDeviceTransformImpl(const MapSpace& space, const RECT& rect, const IJQDeviceInfo& info,
                                             const IJQDeviceGraphLibScale& symbolScale)
    : m_space(Sensible(space)), m_info(info), m_symbolScale(symbolScale), m_deviceRect(rect) {
    Fit(m_space.extent);
}

void JQDeviceTransformImpl::DeviceRectToMap(const RECT& device, GeoRect& map) const {
    const POINT corners[] = {{device.left, device.top}, {device.right, device.bottom}};
    tagGeoPoint converted[2];
    DeviceToMap(corners, converted, 2);
    map = GeoRect(converted[0], converted[1]);
}

void JQDeviceTransformImpl::DeviceToMap(const POINT* device, tagGeoPoint* map, std::size_t count) const {
    const double determinant = Determinant();
    for (std::size_t index = 0; index < count; ++index) {
        const double x = device[index].x - tx;
        const double y = device[index].y - ty;
        map[index] = {Nearest((d * x - b * y) / determinant), Nearest((a * y - c * x) / determinant)};
    }
}

void JQDeviceTransformImpl::MapRectToDevice(const GeoRect& map, RECT& device) const {
    const tagGeoPoint corners[] = {map.GetMin(), map.GetMax()};
    POINT to[2];
    MapToDevice(corners, to, 2);
    device = {std::min(to[0].x, to[1].x), std::min(to[0].y, to[1].y), std::max(to[0].x, to[1].x),
              std::max(to[0].y, to[1].y)};
}

void JQDeviceTransformImpl::MapToDevice(const tagGeoPoint* map, POINT* device, std::size_t count) const {
    // Of each pair of coefficients one is zero.
    const Axis across(a + b, tx, m_oversampling);
    const Axis down(c + d, ty, m_oversampling);
    const bool straight = IsXHorizontal();
    for (std::size_t index = 0; index < count; ++index) {
        const tagGeoPoint point = map[index];
        device[index] = {across(straight ? point.x : point.y), down(straight ? point.y : point.x)};
    }
}

double JQDeviceTransformImpl::DeviceLengthToMap(double pixels) const {
    return pixels * m_resolution / m_oversampling.Times();
}

double JQDeviceTransformImpl::MapLengthToDevice(double length) const {
    return length / m_resolution * m_oversampling.Times();
}

double JQDeviceTransformImpl::PixelsPerMetre() const {
    if (!m_oversampling.IsNone())
        return m_singleSizePixelsPerMetre;
    constexpr double kTenthsPerMetre = 10000;
    RECT physical, pixels;
    const int tenths = m_info.GetPhysicalRect(physical).right;
    return tenths == 0 ? 0 : m_info.GetPixelRect(pixels).right * kTenthsPerMetre / tenths;
}

double JQDeviceTransformImpl::MapUnitsPerPixel(int scale) const {
    const double pixelsPerMetre = PixelsPerMetre();
    return pixelsPerMetre == 0 || scale == 0 ? 1.0 : scale / (m_space.unitFactor * pixelsPerMetre);
}

int JQDeviceTransformImpl::GetScale() const {
    const double pixelsPerMetre = PixelsPerMetre();
    if (pixelsPerMetre == 0)
        return ToCoordinate(m_space.startScale * m_resolution);
    return ToCoordinate(m_resolution * m_space.unitFactor * pixelsPerMetre + kRoundingSlack);
}

RECT& JQDeviceTransformImpl::GetDeviceRect(RECT& rect) const {
    return rect = {0, 0, m_oversampling.Of(Width(m_deviceRect)), m_oversampling.Of(Height(m_deviceRect))};
}

tagGeoPoint* JQDeviceTransformImpl::DeviceToMapBuffered(const POINT* points, std::size_t count) {
    m_mapPoints.resize(count);
    DeviceToMap(points, m_mapPoints.data(), count);
    return m_mapPoints.data();
}

void JQDeviceTransformImpl::ResetParts() {
    m_devicePointCount = 0;
    m_partSizes.clear();
}

POINT* JQDeviceTransformImpl::SetSinglePart(const tagGeoPoint* points, std::size_t count) {
    ResetParts();
    return AppendPart(points, count);
}

POINT* JQDeviceTransformImpl::AppendPart(const tagGeoPoint* points, std::size_t count) {
    if (m_devicePoints.size() < m_devicePointCount + count)
        m_devicePoints.resize(m_devicePointCount + count);
    if (count > 0)
        m_partSizes.push_back(static_cast<int>(count));
    POINT* part = m_devicePoints.data() + m_devicePointCount;
    m_devicePointCount += count;
    MapToDevice(points, part, count);
    return part;
}

int JQDeviceTransformImpl::AppendClippedPolygon(const tagGeoPoint* points, std::size_t count) {
    return AppendClipped(points, count, true);
}

int JQDeviceTransformImpl::AppendClippedPolyline(const tagGeoPoint* points, std::size_t count) {
    return AppendClipped(points, count, false);
}

int JQDeviceTransformImpl::AppendClipped(const tagGeoPoint* points, std::size_t count, bool closed) {
    if (m_clip.LeavesUnchanged({points, count}, closed))
        return OnClippedData(points, count);
    m_clip.Reset();
    m_clip.AddPoints(points, count);
    return m_clip.Flush(closed);
}

int JQDeviceTransformImpl::OnClippedData(const tagGeoPoint* points, std::size_t count) {
    if (count < 2)
        return 0;
    AppendPart(points, count);
    return static_cast<int>(count);
}

GeoRect& JQDeviceTransformImpl::ConstrainToExtent(GeoRect& result, const GeoRect& rect) const {
    return result = ShiftedInto(rect, m_space.extent);
}

GeoRect& JQDeviceTransformImpl::GetRectAroundPoint(GeoRect& result, const tagGeoPoint& center, int scale) const {
    constexpr double kLeastHalf = 2;
    const double resolution = scale == GetScale() ? m_resolution : std::abs(MapUnitsPerPixel(scale));
    // Rounded up, so that Fit arrives at this scale and not just below it.
    const auto half = [&](double pixels) { return std::max(std::ceil(pixels * resolution / 2), kLeastHalf); };
    const Size pixels = PixelsAlongMapAxes();
    result.SetRect(ToCoordinate(center.x - half(pixels.x)), ToCoordinate(center.y - half(pixels.y)),
                   ToCoordinate(center.x + half(pixels.x)), ToCoordinate(center.y + half(pixels.y)));
    return result;
}

GeoRect& JQDeviceTransformImpl::PrepareClip(GeoRect& result, const GeoRect*) {
    // Single-size pixels, as DeviceRectToMap takes them; a bitmap starts at (0, 0) wherever the rectangle does.
    RECT area{0, 0, Width(m_deviceRect), Height(m_deviceRect)};
    UnionRect(&area, &area, &m_deviceRect);
    const int margin = static_cast<int>(m_symbolScale.ToDevicePixels(kClipMargin) / m_oversampling.Times());
    InflateRect(&area, margin, margin);
    GeoRect clip;
    DeviceRectToMap(area, clip);
    m_clip.SetClipRect(clip);
    return result = Intersection(clip, m_space.extent);
}

void JQDeviceTransformImpl::SetOversampling(const Oversampling& oversampling) {
    m_singleSizePixelsPerMetre = PixelsPerMetre();
    m_oversampling = oversampling;
}

void JQDeviceTransformImpl::SetDeviceRect(const RECT& rect) {
    if (rect == std::exchange(m_deviceRect, rect))
        return Fit(m_visible);
    GeoRect map;
    DeviceRectToMap(rect, map);
    Fit(map);
}

PixelOrigin JQDeviceTransformImpl::GetOrigin() const {
    return {PixelShift(tx, m_oversampling), PixelShift(ty, m_oversampling)};
}

void JQDeviceTransformImpl::ShowOnly(const RECT* part) {
    m_part.reset();
    if (!part)
        return;
    const auto outwards = [times = m_oversampling.Times()](int pixel, auto round) {
        return static_cast<LONG>(round(pixel / times));
    };
    const auto down = [](double value) { return std::floor(value); };
    const auto up = [](double value) { return std::ceil(value); };
    DeviceRectToMap(
        {outwards(part->left, down), outwards(part->top, down), outwards(part->right, up), outwards(part->bottom, up)},
        m_part.emplace());
}

bool JQDeviceTransformImpl::IsXHorizontal() const {
    return m_space.xAxis == kRight || m_space.xAxis == kLeft;
}

JQDeviceTransformImpl::Size JQDeviceTransformImpl::PixelsAlongMapAxes() const {
    const double width = std::max(Width(m_deviceRect), 0);
    const double height = std::max(Height(m_deviceRect), 0);
    return IsXHorizontal() ? Size{width, height} : Size{height, width};
}

void JQDeviceTransformImpl::Fit(const GeoRect& map) {
    const double limit = MapUnitsPerPixel(kNearestScale);
    const Size pixels = PixelsAlongMapAxes();
    const Size units{double(map.SpanX()), double(map.SpanY())};
    if (units.x <= 0 || units.y <= 0 || pixels.x == 0 || pixels.y == 0) {
        m_resolution = std::max(limit, 1.0);
        return UpdateMatrix(map.x1, map.y1, map.x2, map.y2);
    }

    const bool keepsSize = std::abs(units.x - pixels.x * m_resolution) <= kSizeRounding &&
                           std::abs(units.y - pixels.y * m_resolution) <= kSizeRounding;
    m_resolution = std::max(limit, keepsSize ? m_resolution : std::max(units.x / pixels.x, units.y / pixels.y));
    const Size growth{(pixels.x * m_resolution - units.x) / 2, (pixels.y * m_resolution - units.y) / 2};
    UpdateMatrix(map.x1 - growth.x, map.y1 - growth.y, map.x2 + growth.x, map.y2 + growth.y);
}

void JQDeviceTransformImpl::ShowSameAs(const JQDeviceTransformImpl& other) {
    GeoMatrix::operator=(other);
    m_visible = other.m_visible;
    m_deviceRect = other.m_deviceRect;
    m_resolution = other.m_resolution;
}

void JQDeviceTransformImpl::UpdateMatrix(double x1, double y1, double x2, double y2) {
    const double k = 1 / m_resolution;
    const double xFactor = m_space.xAxis == kRight || m_space.xAxis == kDown ? k : -k;
    const double yFactor = m_space.yAxis == (IsXHorizontal() ? kDown : kRight) ? k : -k;
    if (IsXHorizontal())
        SetMatrix(xFactor, 0, 0, yFactor, 0, 0);
    else
        SetMatrix(0, yFactor, xFactor, 0, 0, 0);
    const double originX = xFactor > 0 ? x1 : x2;
    const double originY = yFactor > 0 ? y1 : y2;
    tx = m_deviceRect.left - (a * originX + b * originY);
    ty = m_deviceRect.top - (c * originX + d * originY);
    DeviceRectToMap(m_deviceRect, m_visible);

    // Shifting only by whole pixels keeps every line and letter the same wherever the view is moved.
    tx = std::clamp(std::floor(tx + 0.5), -kFarthestPixel, kFarthestPixel);
    ty = std::clamp(std::floor(ty + 0.5), -kFarthestPixel, kFarthestPixel);
}

} // namespace jqMap
