#include "map/engine/symbols/metafile/TMetaEllipse.h"

#include "map/engine/device/IJQDevice.h"
#include "map/engine/symbols/metafile/MetaPoints.h"
#include "platform/drawing/Drawing.h"

namespace jqMap {

using namespace MetaPoints;

std::size_t TMetaEllipse::GetParametersSize() const {
    return m_corners.size() * kStoredSize;
}

void TMetaEllipse::WriteParameters(jqcmp::IDataOutputStream& out) const {
    for (const POINT corner : m_corners)
        WritePoint(out, corner);
}

void TMetaEllipse::ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t) {
    m_corners = {ReadPoint(in), ReadPoint(in)};
}

POINT TMetaEllipse::GetCentre() const {
    return Truncated((double(m_corners[0].x) + m_corners[1].x) / 2, (double(m_corners[0].y) + m_corners[1].y) / 2);
}

int TMetaEllipse::GetRadius() const {
    return ToCoordinate(std::abs(Difference(m_corners[1], m_corners[0]).x) / 2);
}

void TMetaEllipse::MoveCentreTo(POINT point) {
    const GeoDoublePoint way = Difference(point, GetCentre());
    Offset(ToCoordinate(way.x), ToCoordinate(way.y));
}

void TMetaEllipse::SetCircle(POINT centre, double radius) {
    const double whole = std::round(radius);
    m_corners = {Moved(centre, -whole, -whole), Moved(centre, whole, whole)};
}

void TMetaEllipse::CutHalfPlane(int x0, int y0, int dx, int dy) {
    if (KeptSide(GetCentre(), {x0, y0}, {dx, dy}) >= 0)
        return;
    m_corners = {};
    m_cutAway = true;
}

void TMetaEllipse::Offset(int dx, int dy) {
    if (m_cutAway)
        return;
    for (POINT& corner : m_corners)
        corner = Moved(corner, dx, dy);
}

void TMetaEllipse::Rotate(double a, double b) {
    if (a != 0 || b != 0)
        SetCircle(Rotated(GetCentre(), a, b), GetRadius());
}

void TMetaEllipse::Scale(double fx, double fy) {
    for (POINT& corner : m_corners)
        corner = Scaled(corner, fx, fy);
}

void TMetaEllipse::ToDevice(const IJQDeviceGraphLibScale& scale) {
    scale.ScaleRect(m_corners.data());
}

void TMetaEllipse::Play(IJQDevice& device, double factor, bool) {
    if (GetBounds() == RECT{})
        return;
    const HDC dc = DeviceContextOf(device);
    const POINT a = Scaled(m_corners[0], factor, factor);
    const POINT b = Scaled(m_corners[1], factor, factor);
    if (m_corners[0] == m_corners[1])
        SetPixel(dc, a.x, a.y, RGB(0, 0, 0));
    else
        DrawFigure(dc, {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)}, factor);
}

void TMetaEllipse::DrawFigure(HDC dc, const RECT& box, double) const {
    Ellipse(dc, box.left, box.top, box.right, box.bottom);
}

POINT TMetaEllipse::GetControlPoint(int index) const {
    if (index == 0)
        return GetCentre();
    return index == 1 ? POINT{m_corners[0].x, GetCentre().y} : POINT{};
}

void TMetaEllipse::SetControlPoint(int index, int x, int y) {
    if (index == 0)
        MoveCentreTo({x, y});
    else if (index == 1)
        SetCircle(GetCentre(), Distance(GetCentre(), {x, y}));
}

bool TMetaEllipse::HitTest(int x, int y, double tolerance) const {
    return Distance(GetCentre(), {x, y}) < GetRadius() + tolerance;
}

} // namespace jqMap
