#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class City;

/// The stations of public transport, and their stops on the map. A station is a row of "ctr_station", a "map hash" is
/// what NamedLayerList makes of a layer and an object. What the city lacks gives 0 or nothing.
class Stations {
public:
    /// A stop of a station, in a layer of City::GetNamedLayers.
    struct StopObject {
        std::uint32_t mapObject = 0;
        int layerNumber = 0; ///< from 1
    };

    explicit Stations(City& city) : m_city(city) {}

    std::vector<StopObject> GetStopObjectsOfStation(std::uint32_t stationId);
    /// The mean of its stops' points; both coordinates are kNoCoordinate when it has none.
    jqMap::tagGeoPoint GetStationCentre(std::uint32_t stationId);
    std::wstring GetStationName(std::uint32_t stationId);
    std::wstring GetStationTypeName(std::uint32_t stationId);

    std::uint32_t GetStationOfStopHash(std::uint32_t mapHash);
    std::uint32_t FindStationByMapKey(std::string_view layerTag, std::uint32_t mapObject);
    /// The nearest ones within the radius, in the order of their ids.
    std::vector<std::uint32_t> FindStationsNear(jqMap::tagGeoPoint point, double radiusInMetres, std::size_t maxCount);

    std::size_t CountRoutesOfStopHash(std::uint32_t mapHash);
    std::size_t CountRoutesOfStation(std::uint32_t stationId);

private:
    City& m_city;
};
