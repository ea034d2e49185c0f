#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "map/engine/geometry/GeoRect.h"
#include "platform/Types.h"

/// Converts between the map, its place on the page and its place in the preview's window. What cannot be converted
/// gives (-1, -1).
class IMapCoordinateConverter {
public:
    virtual ~IMapCoordinateConverter() = default;

    virtual POINT GeoToWindow(jqMap::tagGeoPoint point) const = 0;
    virtual jqMap::tagGeoPoint WindowToGeo(POINT point) const = 0;
    virtual jqMap::tagGeoPoint PageToGeo(POINT point) const = 0;
    virtual POINT GeoToPage(jqMap::tagGeoPoint point) const = 0;

    virtual SIZE WindowSizeToPage(SIZE size) const = 0;
    virtual POINT WindowPointToPage(POINT point) const = 0;
    virtual SIZE PageSizeToWindow(SIZE size) const = 0;
    virtual POINT PagePointToWindow(POINT point) const = 0;

    virtual RECT GetWindowRect() const = 0;
    virtual RECT GetPageRect() const = 0;
    virtual jqMap::GeoRect GetGeoRect() const = 0;
};
