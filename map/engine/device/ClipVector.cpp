#include "map/engine/device/ClipVector.h"

#include <algorithm>
#include <cmath>

namespace jqMap {

namespace {

constexpr int kBelowX = 1;
constexpr int kAboveX = 2;
constexpr int kBelowY = 4;
constexpr int kAboveY = 8;
constexpr int kXBits = kBelowX | kAboveX;
constexpr int kYBits = kBelowY | kAboveY;

bool IsCorner(int code) {
    return (code & kXBits) && (code & kYBits);
}

/// The value between two others that is as far along as `at` is between `from` and `to`.
int Interpolate(double first, double second, double from, double to, double at) {
    return ToCoordinate(first + std::round((second - first) * (at - from) / (to - from)));
}

} // namespace

void ClipVector::SetClipRect(const GeoRect& rect) {
    m_least = rect.GetMin();
    m_greatest = {rect.x2 > rect.x1 ? rect.x2 - 1 : rect.x1, rect.y2 > rect.y1 ? rect.y2 - 1 : rect.y1};
    Reset();
}

bool ClipVector::LeavesUnchanged(GeoChain points, bool closed) const {
    const tagGeoPoint* previous = nullptr;
    for (const tagGeoPoint& point : points) {
        if (point.x <= m_least.x || point.x >= m_greatest.x || point.y <= m_least.y || point.y >= m_greatest.y ||
            (previous && point == *previous))
            return false;
        previous = &point;
    }
    return !closed || points.empty() || points.front() == points.back();
}

void ClipVector::Reset() {
    m_output.clear();
    m_previous.code = 0;
}

int ClipVector::Outcode(const tagGeoPoint& point) const {
    return (point.x < m_least.x ? kBelowX : 0) | (point.x > m_greatest.x ? kAboveX : 0) |
           (point.y < m_least.y ? kBelowY : 0) | (point.y > m_greatest.y ? kAboveY : 0);
}

int ClipVector::BorderCode(const End& end) const {
    if (end.code != 0)
        return end.code;
    return (end.point.x == m_least.x ? kBelowX : 0) | (end.point.x == m_greatest.x ? kAboveX : 0) |
           (end.point.y == m_least.y ? kBelowY : 0) | (end.point.y == m_greatest.y ? kAboveY : 0);
}

void ClipVector::AddPoints(const tagGeoPoint* points, std::size_t count) {
    for (const tagGeoPoint& point : GeoChain(points, count))
        AddInputPoint(point);
}

void ClipVector::AddInputPoint(const tagGeoPoint& point) {
    const End next{point, Outcode(point)};
    if (m_output.empty() && m_previous.code == 0) {
        m_first = point;
        if (next.code == 0)
            m_output.push_back(point);
    } else if ((next.code | m_previous.code) == 0) {
        AddOutputPoint(point);
    } else if (point != m_previous.point) {
        AddCutSegment(next);
    }
    m_previous = next;
}

void ClipVector::AddCutSegment(const End& next) {
    End a = m_previous;
    End b = next;
    // Each move shortens the segment and settles one side for good.
    while ((a.code | b.code) != 0 && (a.code & b.code) == 0) {
        End& outside = a.code != 0 ? a : b;
        outside = MoveOntoBorder(outside.code, a.point, b.point);
    }

    RouteCorners(m_previous.code, BorderCode(a));
    if (a.code & b.code) {
        RouteCorners(a.code, b.code);
    } else {
        AddOutputPoint(a.point);
        AddOutputPoint(b.point);
    }
    RouteCorners(BorderCode(b), next.code);
}

ClipVector::End ClipVector::MoveOntoBorder(int code, const tagGeoPoint& a, const tagGeoPoint& b) const {
    tagGeoPoint point;
    if (code & kXBits) {
        point.x = code & kBelowX ? m_least.x : m_greatest.x;
        point.y = Interpolate(a.y, b.y, a.x, b.x, point.x);
    } else {
        point.y = code & kBelowY ? m_least.y : m_greatest.y;
        point.x = Interpolate(a.x, b.x, a.y, b.y, point.y);
    }
    return {point, Outcode(point)};
}

void ClipVector::RouteCorners(int from, int to) {
    if (from == 0 || to == 0)
        return;
    if (IsCorner(from)) {
        AddCorner(from);
        if (const int further = to & ~from)
            AddCorner(further | (from & (further & kXBits ? kYBits : kXBits)));
    } else if (IsCorner(to)) {
        if (from & ~to)
            AddCorner(from | (to & (from & kXBits ? kYBits : kXBits)));
        AddCorner(to);
    } else if (from != to) {
        AddCorner(from | to);
    }
}

void ClipVector::AddCorner(int code) {
    AddOutputPoint({code & kBelowX ? m_least.x : m_greatest.x, code & kBelowY ? m_least.y : m_greatest.y});
}

bool ClipVector::RunAlongBorder(const tagGeoPoint& a, const tagGeoPoint& b, const tagGeoPoint& c) const {
    return ((c.x == m_least.x || c.x == m_greatest.x) && a.x == c.x && b.x == c.x) ||
           ((c.y == m_least.y || c.y == m_greatest.y) && a.y == c.y && b.y == c.y);
}

void ClipVector::AddOutputPoint(tagGeoPoint point) {
    const std::size_t size = m_output.size();
    if (size > 0 && m_output.back() == point)
        return;
    if (size < 2 || !RunAlongBorder(m_output[size - 2], m_output.back(), point))
        m_output.push_back(point);
    else if (point == m_output[size - 2])
        m_output.pop_back();
    else
        m_output.back() = point;
}

void ClipVector::Close() {
    AddInputPoint(m_first);
    AddOutputPoint(m_output.front());
}

int ClipVector::Flush(bool closed) {
    if (m_output.empty())
        return 0;
    if (closed)
        Close();
    return m_receiver.OnClippedData(m_output.data(), m_output.size());
}

} // namespace jqMap
