#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <string>
#include <string_view>

class City;
class LocationResolver;
class MapGeography;

// The places in reports on the map and on routes.

namespace Feedback {

/// Longitude and latitude. Throws when the city does not say where on the earth it lies.
std::wstring MakePositionXml(const MapGeography& geography, jqMap::tagGeoPoint point);
/// A place, with the map object that is drawn there. Empty in a city that does not say where it lies.
std::wstring MakePlaceXml(City& city, LocationResolver& resolver, std::wstring_view name, jqMap::tagGeoPoint point);

} // namespace Feedback
