#pragma once

#include "directory/transport/search/RouteResult.h"
#include "map/engine/geometry/GeoPoint.h"
#include "routing/transport/Router.h"

#include <optional>

class City;

/// What the router of public transport leaves to its caller: where a trip may begin and end, and which of the ways are
/// better than walking. It needs no window.
class TripRules {
public:
    /// For a trip between points that lie so many map units apart.
    TripRules(City& city, double straightDistance);

    /// A station that is not 0 stands for itself. Otherwise the stop points of the nearest stations, ascending, with
    /// the walk to each; nothing when there is no station near.
    std::optional<CityTransport::Routing::StopList> MakeTerminal(jqMap::tagGeoPoint position,
                                                                 std::uint32_t station) const;

    /// The seconds that it takes to walk straight from start to end.
    std::uint32_t GetWalkingLimit() const { return GetWalkingTime(m_straightDistance); }
    /// Whether the path has a ride and is quicker than that.
    bool IsKept(const CityTransport::Routing::RoutePath& path) const;
    RouteResult GetResult(std::size_t foundPaths, std::size_t keptPaths) const;

private:
    std::uint32_t GetWalkingTime(double mapUnits) const;
    /// Nothing for a stop point that is not on the map.
    std::optional<double> GetDistanceToStop(jqMap::tagGeoPoint position, std::uint32_t stop) const;

    City& m_city;
    double m_straightDistance;
    double m_metresPerUnit;
    /// Centimetres a second.
    double m_walkingSpeed;
};

/// 1 for a map that does not tell.
double GetMetresPerMapUnit(City& city);
