#pragma once

#include "print/map/IMapCoordinateConverter.h"
#include "print/map/MapPrintElement.h"

/// Knows the printed part of the map by its three rectangles, which all show the same. They are empty at first.
class MapPrintElement::CoordConverterManager final : public IMapCoordinateConverter {
public:
    /// The axes have the project's codes.
    CoordConverterManager(int xAxis, int yAxis) : m_xGoesRight(xAxis == kRight), m_yGoesUp(yAxis == kUp) {}

    void SetWindowRect(const RECT& rect) { m_windowRect = rect; }
    void SetPageRect(const RECT& rect) { m_pageRect = rect; }
    void SetGeoRect(const jqMap::GeoRect& rect) { m_geoRect = rect; }

    POINT GeoToWindow(jqMap::tagGeoPoint point) const override { return FromGeo(point, m_windowRect); }
    jqMap::tagGeoPoint WindowToGeo(POINT point) const override { return ToGeo(point, m_windowRect); }
    jqMap::tagGeoPoint PageToGeo(POINT point) const override { return ToGeo(point, m_pageRect); }
    POINT GeoToPage(jqMap::tagGeoPoint point) const override { return FromGeo(point, m_pageRect); }

    SIZE WindowSizeToPage(SIZE size) const override;
    POINT WindowPointToPage(POINT point) const override;
    SIZE PageSizeToWindow(SIZE size) const override;
    POINT PagePointToWindow(POINT point) const override;

    RECT GetWindowRect() const override { return m_windowRect; }
    RECT GetPageRect() const override { return m_pageRect; }
    jqMap::GeoRect GetGeoRect() const override { return m_geoRect; }

private:
    static constexpr int kUp = 1;
    static constexpr int kRight = 2;

    POINT FromGeo(jqMap::tagGeoPoint point, const RECT& target) const;
    jqMap::tagGeoPoint ToGeo(POINT point, const RECT& source) const;

    RECT m_windowRect{};
    RECT m_pageRect{};
    jqMap::GeoRect m_geoRect;
    const bool m_xGoesRight;
    const bool m_yGoesUp;
};
