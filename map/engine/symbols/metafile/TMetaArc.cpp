#include "map/engine/symbols/metafile/TMetaArc.h"

#include "map/engine/device/IJQDevice.h"
#include "map/engine/symbols/metafile/MetaPoints.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/Desktop.h"

#include <numbers>

namespace jqMap {

using namespace MetaPoints;

namespace {

constexpr UINT kSimpleBeep = 0xFFFFFFFF;

/// From 0 up to a full turn.
double AngleBetween(GeoDoublePoint from, GeoDoublePoint to) {
    const double cross = Cross(from, to);
    const double dot = Dot(from, to);
    const double angle = dot == 0 ? std::numbers::pi / 2 : std::atan2(std::abs(cross), dot);
    return cross <= 0 ? angle : 2 * std::numbers::pi - angle;
}

GeoDoublePoint Midpoint(POINT a, POINT b) {
    return {(double(a.x) + b.x) / 2, (double(a.y) + b.y) / 2};
}

/// Of the circle through three points that do not lie in a line.
POINT CentreThrough(POINT a, POINT b, POINT c) {
    const GeoDoublePoint u = Difference(b, a);
    const GeoDoublePoint v = Difference(c, a);
    const double divisor = 2 * Cross(u, v);
    return Moved(a, (v.y * Dot(u, u) - u.y * Dot(v, v)) / divisor, (u.x * Dot(v, v) - v.x * Dot(u, u)) / divisor);
}

} // namespace

std::size_t TMetaArc::GetParametersSize() const {
    return TMetaEllipse::GetParametersSize() + 2 * kStoredSize;
}

void TMetaArc::WriteParameters(jqcmp::IDataOutputStream& out) const {
    TMetaEllipse::WriteParameters(out);
    WritePoint(out, m_start);
    WritePoint(out, m_end);
}

void TMetaArc::ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t length) {
    TMetaEllipse::ReadParameters(in, length);
    m_start = ReadPoint(in);
    m_end = ReadPoint(in);
}

void TMetaArc::Offset(int dx, int dy) {
    TMetaEllipse::Offset(dx, dy);
    m_start = Moved(m_start, dx, dy);
    m_end = Moved(m_end, dx, dy);
}

void TMetaArc::Rotate(double a, double b) {
    TMetaEllipse::Rotate(a, b);
    m_start = Rotated(m_start, a, b);
    m_end = Rotated(m_end, a, b);
}

void TMetaArc::Scale(double fx, double fy) {
    TMetaEllipse::Scale(fx, fy);
    m_start = Scaled(m_start, fx, fy);
    m_end = Scaled(m_end, fx, fy);
}

void TMetaArc::ToDevice(const IJQDeviceGraphLibScale& scale) {
    TMetaEllipse::ToDevice(scale);
    scale.ScalePoints(&m_start, 1);
    scale.ScalePoints(&m_end, 1);
}

void TMetaArc::DrawFigure(HDC dc, const RECT& box, double factor) const {
    const POINT start = Scaled(m_start, factor, factor);
    const POINT end = Scaled(m_end, factor, factor);
    const auto draw = GetType() == kMetaChord ? Chord : GetType() == kMetaPie ? Pie : Arc;
    draw(dc, box.left, box.top, box.right, box.bottom, start.x, start.y, end.x, end.y);
}

POINT TMetaArc::GetControlPoint(int index) const {
    switch (index) {
    case 0: return m_start;
    case 1: return m_end;
    case 2: return GetHandle();
    default: return {};
    }
}

void TMetaArc::SetControlPoint(int index, int x, int y) {
    if (index == 0)
        MoveEnd(m_start, m_end, {x, y}, 1);
    else if (index == 1)
        MoveEnd(m_end, m_start, {x, y}, -1);
    else if (index == 2)
        SetHandle({x, y});
}

POINT TMetaArc::GetHandle() const {
    if (m_start == m_end)
        return m_start;
    const GeoDoublePoint chord = Difference(m_end, m_start);
    const double length = Distance(m_start, m_end);
    return Moved(GetCentre(), GetRadius() * chord.y / length, -GetRadius() * chord.x / length);
}

void TMetaArc::SetHandle(POINT handle) {
    const double side = Cross(Difference(handle, m_start), Difference(m_end, m_start));
    if (side < 0)
        std::swap(m_start, m_end);
    if (side == 0)
        MessageBeep(kSimpleBeep);
    const GeoDoublePoint between = Midpoint(m_start, handle);
    const POINT centre = side == 0 ? Truncated(between.x, between.y) : CentreThrough(m_start, m_end, handle);
    SetCircle(centre, Distance(centre, m_start));
}

void TMetaArc::MoveEnd(POINT& moved, POINT other, POINT target, int side) {
    const GeoDoublePoint oldMiddle = Midpoint(moved, other);
    const double oldLength = Distance(moved, other);
    const double rise = std::hypot(GetCentre().x - oldMiddle.x, GetCentre().y - oldMiddle.y);
    const double bulge = oldLength == 0 ? 0 : side * rise / oldLength;

    moved = target;
    const GeoDoublePoint middle = Midpoint(moved, other);
    const GeoDoublePoint chord = Difference(moved, other);
    const POINT centre = Truncated(middle.x + bulge * chord.y, middle.y - bulge * chord.x);
    SetCircle(centre, Distance(centre, other));
}

bool TMetaArc::IsWithinAngle(POINT point) const {
    const POINT centre = GetCentre();
    const GeoDoublePoint end = Difference(m_end, centre);
    return AngleBetween(end, Difference(point, centre)) < AngleBetween(end, Difference(m_start, centre));
}

bool TMetaArc::HitTest(int x, int y, double tolerance) const {
    const POINT centre = GetCentre();
    return IsWithinAngle({x, y}) && std::abs(Distance(centre, {x, y}) - Distance(centre, m_start)) < tolerance;
}

bool TMetaChord::HitTest(int x, int y, double tolerance) const {
    return TMetaEllipse::HitTest(x, y, tolerance) && Cross(Difference({x, y}, m_start), Difference(m_end, m_start)) > 0;
}

POINT TMetaPie::GetControlPoint(int index) const {
    switch (index) {
    case 0: return GetCentre();
    case 1: return m_start;
    case 2: return m_end;
    default: return {};
    }
}

void TMetaPie::SetControlPoint(int index, int x, int y) {
    if (index == 0)
        MoveCentreTo({x, y});
    else if (index == 1)
        MoveRay(m_start, m_end, {x, y});
    else if (index == 2)
        MoveRay(m_end, m_start, {x, y});
}

void TMetaPie::MoveRay(POINT& moved, POINT& other, POINT target) {
    const POINT centre = GetCentre();
    const double radius = Distance(centre, target);
    moved = target;
    if (other != centre) {
        const GeoDoublePoint ray = Difference(other, centre);
        const double length = Distance(centre, other);
        other = Moved(centre, ray.x * radius / length, ray.y * radius / length);
    }
    SetCircle(centre, radius);
}

bool TMetaPie::HitTest(int x, int y, double tolerance) const {
    return TMetaEllipse::HitTest(x, y, tolerance) && IsWithinAngle({x, y});
}

} // namespace jqMap
