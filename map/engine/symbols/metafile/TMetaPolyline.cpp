#include "map/engine/symbols/metafile/TMetaPolyline.h"

#include "map/engine/device/IJQDevice.h"
#include "map/engine/geometry/Chains.h"
#include "map/engine/symbols/metafile/MetaPoints.h"
#include "platform/drawing/Drawing.h"

namespace jqMap {

using namespace MetaPoints;

namespace {

std::vector<tagGeoPoint> ToChain(const std::vector<POINT>& points) {
    std::vector<tagGeoPoint> chain;
    for (const POINT point : points)
        chain.push_back({point.x, point.y});
    return chain;
}

} // namespace

std::size_t TMetaPolyline::GetParametersSize() const {
    return sizeof(WORD) + m_points.size() * kStoredSize;
}

void TMetaPolyline::WriteParameters(jqcmp::IDataOutputStream& out) const {
    out.WriteNumber<WORD>(m_points.size());
    for (const POINT point : m_points)
        WritePoint(out, point);
}

void TMetaPolyline::ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t) {
    m_points.clear();
    for (int left = in.ReadNumber<WORD>(); left > 0; --left)
        m_points.push_back(ReadPoint(in));
}

RECT TMetaPolyline::GetBounds() const {
    if (m_points.empty())
        return {};
    const auto [left, right] = std::ranges::minmax(m_points, {}, &POINT::x);
    const auto [top, bottom] = std::ranges::minmax(m_points, {}, &POINT::y);
    return {left.x, top.y, right.x, bottom.y};
}

void TMetaPolyline::CutHalfPlane(int x0, int y0, int dx, int dy) {
    if (m_points.size() < 2)
        return;
    if (IsClosed())
        m_points.push_back(m_points.front());
    m_scratch.clear();
    POINT previous = m_points.front();
    double previousSide = KeptSide(previous, {x0, y0}, {dx, dy});
    for (const POINT point : m_points) {
        const double side = KeptSide(point, {x0, y0}, {dx, dy});
        if ((side >= 0) != (previousSide >= 0)) {
            const double share = previousSide / (previousSide - side);
            const GeoDoublePoint edge = Difference(point, previous);
            m_scratch.push_back(Rounded(previous.x + edge.x * share, previous.y + edge.y * share));
        }
        if (side >= 0)
            m_scratch.push_back(point);
        previous = point;
        previousSide = side;
    }
    m_points.swap(m_scratch);
}

void TMetaPolyline::Offset(int dx, int dy) {
    for (POINT& point : m_points)
        point = Moved(point, dx, dy);
}

void TMetaPolyline::Rotate(double a, double b) {
    for (POINT& point : m_points)
        point = Rotated(point, a, b);
}

void TMetaPolyline::Scale(double fx, double fy) {
    for (POINT& point : m_points)
        point = Scaled(point, fx, fy);
}

void TMetaPolyline::ToDevice(const IJQDeviceGraphLibScale& scale) {
    scale.ScalePoints(m_points.data(), m_points.size());
}

void TMetaPolyline::Play(IJQDevice& device, double factor, bool) {
    m_scratch.clear();
    for (const POINT point : m_points)
        if (const POINT scaled = Scaled(point, factor, factor); m_scratch.empty() || scaled != m_scratch.back())
            m_scratch.push_back(scaled);

    const HDC dc = DeviceContextOf(device);
    const int count = static_cast<int>(m_scratch.size());
    if (count == 1)
        SetPixel(dc, m_scratch[0].x, m_scratch[0].y, RGB(0, 0, 0));
    else if (count > 1)
        (IsClosed() ? Polygon : Polyline)(dc, m_scratch.data(), count);
}

int TMetaPolyline::AddPoint(int x, int y) {
    m_points.push_back({x, y});
    return GetControlPointCount() - 1;
}

void TMetaPolyline::SetControlPoint(int index, int x, int y) {
    if (HasPoint(index))
        m_points[index] = {x, y};
}

bool TMetaPolyline::HitTest(int x, int y, double tolerance) const {
    return !m_points.empty() && DistanceToPolyline(ToChain(m_points), {x, y}) < tolerance;
}

bool TMetaPolygon::HitTest(int x, int y, double) const {
    return !m_points.empty() && PointInPolygon({x, y}, ToChain(m_points));
}

TMetaRectangle::TMetaRectangle(const RECT& box)
    : TMetaPolygon({{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}) {}

void TMetaRectangle::SetControlPoint(int index, int x, int y) {
    if (!HasPoint(index) || GetControlPointCount() != kCorners)
        return;
    const int level = index ^ 1;
    const int upright = kCorners - 1 - index;
    m_points[index] = {x, y};
    m_points[level].y = y;
    m_points[upright].x = x;
}

} // namespace jqMap
