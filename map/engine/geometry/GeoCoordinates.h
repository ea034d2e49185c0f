#pragma once

#include "map/engine/geometry/GeoRect.h"

#include <functional>
#include <string>
#include <string_view>

namespace jqMap {

/// Degrees, positive to the north and east.
struct GeoBounds {
    double south;
    double north;
    double west;
    double east;
};

/// A place on the earth as users type and read it. Degrees, positive to the north and east.
struct GeoCoordinates {
    /// The two directions of the map's geographic transformation; they throw when they fail.
    using LocalToGeo = std::function<GeoCoordinates(tagGeoPoint)>;
    using GeoToLocal = std::function<tagGeoPoint(GeoCoordinates)>;

    /// Reads texts like 55°45'20.5''N 37°37'E or 55° 45′ с.ш.; 37° 37′ в.д. Throws tstd::umsgexception with the reason.
    static GeoCoordinates Parse(const std::wstring& text);
    /// 55°30'00.00''с; 37°37'00.00''в
    std::wstring Format() const;

    /// The bounds of a map with this extent, whichever way its axes run.
    static GeoBounds GetMapGeoBounds(const GeoRect& extent, const LocalToGeo& localToGeo);
    bool IsInsideMap(const GeoBounds& bounds) const;
    /// A place far from the map is first brought to within two degrees of it, where the projection still holds.
    /// Both coordinates are kNoCoordinate when the transformation is missing or fails.
    tagGeoPoint ToMapPoint(const GeoBounds& bounds, const GeoToLocal& geoToLocal) const;

    double latitude = 0;
    double longitude = 0;
};

/// Degrees, minutes and seconds with two decimals, then the suffix for the value's sign.
std::wstring FormatDMS(double degrees, std::wstring_view positiveSuffix, std::wstring_view negativeSuffix);

/// Whether the text has the form that GeoCoordinates::Parse reads; its numbers may still be out of range.
bool IsDMSText(const std::wstring& text);

} // namespace jqMap
