#include "directory/transport/search/TripRules.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "city/Stations.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"

using namespace CityTransport::Routing;
using namespace jqMap;
using Handles = CityTransport::Network::Jqdat::HandleTranslatorShell;

namespace {

constexpr double kMetresToFarthestStation = 1000;
constexpr std::size_t kMostStations = 10;
constexpr double kMetresOfLongestWalk = 1000;
constexpr double kCentimetresPerMetre = 100;

double ReadWalkingSpeed(City& city) {
    const std::uint32_t speed = city.GetDataFile().get_options().ctrws;
    return speed != 0 ? speed : VeskData::data_file_options().ctrws;
}

} // namespace

double GetMetresPerMapUnit(City& city) {
    const double factor = city.GetMapProject().GetUnitFactor();
    return factor != 0 ? factor : 1;
}

TripRules::TripRules(City& city, double straightDistance)
    : m_city(city), m_straightDistance(straightDistance), m_metresPerUnit(GetMetresPerMapUnit(city)),
      m_walkingSpeed(ReadWalkingSpeed(city)) {}

std::optional<StopList> TripRules::MakeTerminal(tagGeoPoint position, std::uint32_t station) const {
    if (station != 0)
        return StopList{{Handles::StationHandle(station), 0}};

    const std::vector<std::uint32_t> stations =
        m_city.GetStations().FindStationsNear(position, kMetresToFarthestStation, kMostStations);
    if (stations.empty())
        return std::nullopt;

    // The stations ascend, and so do their runs of stop points.
    StopList stops;
    for (const std::uint32_t nearby : stations) {
        const VeskData::row_range rows = m_city.GetQueryCache().ctr_st_stop_query()->rows_of(nearby);
        for (std::uint32_t stop = rows.first; stop < rows.first + rows.count; ++stop)
            if (const std::optional<double> distance = GetDistanceToStop(position, stop))
                stops.emplace_back(Handles::StopHandle(stop), GetWalkingTime(*distance));
    }
    return stops;
}

std::optional<double> TripRules::GetDistanceToStop(tagGeoPoint position, std::uint32_t stop) const {
    auto& stops = *m_city.GetQueryCache().ctr_st_stop_query();
    IJQMapLayer* layer = m_city.GetNamedLayers().GetLayer(static_cast<int>(stops.layer(stop)));
    const GeoObject* object = layer ? layer->GetObject(stops.oid(stop)) : nullptr;
    const double distance = object ? object->DistanceToPoint(position, kToArea) : kNoDistance;
    return distance != kNoDistance ? std::optional(distance) : std::nullopt;
}

std::uint32_t TripRules::GetWalkingTime(double mapUnits) const {
    const double seconds = std::floor(m_metresPerUnit * mapUnits * kCentimetresPerMetre / m_walkingSpeed + 0.5);
    return seconds >= 0 && seconds < INT32_MAX ? static_cast<std::uint32_t>(seconds) : INT32_MAX;
}

bool TripRules::IsKept(const RoutePath& path) const {
    return path.weight.rides != 0 && path.weight.total < GetWalkingLimit();
}

RouteResult TripRules::GetResult(std::size_t foundPaths, std::size_t keptPaths) const {
    if (keptPaths != 0)
        return RouteResult::Found;
    const bool isNear = kMetresOfLongestWalk / m_metresPerUnit >= m_straightDistance;
    return foundPaths != 0 && isNear ? RouteResult::WalkIsBetter : RouteResult::NotFound;
}
