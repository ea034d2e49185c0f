#include "print/map/CoordConverterManager.h"

#include "platform/MulDiv.h"
#include "platform/Rect.h"

using jqMap::tagGeoPoint;

namespace {

SIZE ScaleSize(SIZE size, const RECT& from, const RECT& to) {
    if (IsRectEmpty(&from) || IsRectEmpty(&to))
        return {-1, -1};
    return {MulDiv(size.cx, Width(to), Width(from)), MulDiv(size.cy, Height(to), Height(from))};
}

POINT MovePoint(POINT point, const RECT& from, const RECT& to) {
    if (IsRectEmpty(&from) || IsRectEmpty(&to))
        return {-1, -1};
    const SIZE inside = ScaleSize({point.x - from.left, point.y - from.top}, from, to);
    return {to.left + inside.cx, to.top + inside.cy};
}

/// How much of a length lies before the value, counted from its low or its high end.
long double Share(long double value, long double low, long double high, bool fromLow) {
    return (fromLow ? value - low : high - value) / (high - low);
}

} // namespace

POINT MapPrintElement::CoordConverterManager::FromGeo(tagGeoPoint point, const RECT& target) const {
    if (IsRectEmpty(&target) || m_geoRect.SpanX() == 0 || m_geoRect.SpanY() == 0 || !m_geoRect.ContainsPoint(point))
        return {-1, -1};
    const long double across = Share(point.x, m_geoRect.x1, m_geoRect.x2, m_xGoesRight);
    const long double down = Share(point.y, m_geoRect.y1, m_geoRect.y2, !m_yGoesUp);
    return {static_cast<LONG>(target.left + Width(target) * across),
            static_cast<LONG>(target.top + Height(target) * down)};
}

tagGeoPoint MapPrintElement::CoordConverterManager::ToGeo(POINT point, const RECT& source) const {
    if (m_geoRect.IsEmpty() || !PtInRect(&source, point))
        return {-1, -1};
    const auto place = [](long double share, std::int32_t low, std::int32_t high, bool fromLow) {
        const long double length = (static_cast<long double>(high) - low) * share;
        return static_cast<std::int32_t>(fromLow ? low + length : high - length);
    };
    return {place(Share(point.x, source.left, source.right, true), m_geoRect.x1, m_geoRect.x2, m_xGoesRight),
            place(Share(point.y, source.top, source.bottom, true), m_geoRect.y1, m_geoRect.y2, !m_yGoesUp)};
}

SIZE MapPrintElement::CoordConverterManager::WindowSizeToPage(SIZE size) const {
    return ScaleSize(size, m_windowRect, m_pageRect);
}

SIZE MapPrintElement::CoordConverterManager::PageSizeToWindow(SIZE size) const {
    return ScaleSize(size, m_pageRect, m_windowRect);
}

POINT MapPrintElement::CoordConverterManager::WindowPointToPage(POINT point) const {
    return MovePoint(point, m_windowRect, m_pageRect);
}

POINT MapPrintElement::CoordConverterManager::PagePointToWindow(POINT point) const {
    return MovePoint(point, m_pageRect, m_windowRect);
}
