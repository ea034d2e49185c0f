#include "tools/samplecity/tables/Tables.h"

#include "tools/samplecity/pictures/Artwork.h"
#include "tools/samplecity/words/Grammar.h"

#include <map>
#include <set>

namespace SampleCity {
namespace {

constexpr std::pair<RouteType, std::wstring_view> kRouteTypeNames[] = {
    {RouteType::Bus, L"Автобус"},  {RouteType::Trolleybus, L"Троллейбус"},
    {RouteType::Tram, L"Трамвай"}, {RouteType::Minibus, L"Маршрутное такси"},
    {RouteType::Metro, L"Метро"},  {RouteType::Train, L"Электричка"}};

/// In "brd_flags" no boarding, in "lnd_flags" no alighting.
constexpr int kForbidden = 1;

/// For each platform, the routes that stop there.
std::vector<std::set<Index>> RoutesAtPlatforms(const Transit& transit) {
    std::vector<std::set<Index>> routes(transit.platforms.size());
    for (Index route = 0; route < transit.routes.size(); ++route) {
        for (const Trip& trip : transit.routes[route].trips) {
            for (const TripStop& stop : trip)
                routes[stop.platform].insert(route);
        }
    }
    return routes;
}

void FillTypes(Tables& tables) {
    constexpr int kIconSize = 16;
    constexpr int kPaperIconSize = 100;
    tables.table("station_type").add_row({{"type", StationType::Stop}, {"name", L"Остановка"}});
    tables.table("station_type").add_row({{"type", StationType::Railway}, {"name", L"Станция"}});
    tables.table("station_type").add_row({{"type", StationType::Metro}, {"name", L"Станция метро"}});
    for (const auto& [type, name] : kRouteTypeNames)
        tables.table("tr_type_info")
            .add_row({{"type", type}, {"name", name}, {"dict_pict", DrawIcons(name, {kIconSize, kPaperIconSize})}});
}

/// A station weighs the mean wait for its routes, in seconds. Stations of one name in one settlement form a group.
void FillStations(Tables& tables, const Transit& transit, const std::vector<std::set<Index>>& routesAtPlatforms) {
    std::vector<std::set<Index>> routesAt(transit.stations.size());
    for (Index platform = 0; platform < transit.platforms.size(); ++platform)
        routesAt[transit.platforms[platform].station].merge(std::set(routesAtPlatforms[platform]));

    std::map<std::pair<Index, std::wstring>, std::size_t> groups;
    for (Index index = 0; index < transit.stations.size(); ++index) {
        const Station& station = transit.stations[index];
        std::uint32_t waits = 0;
        for (const Index route : routesAt[index])
            waits += transit.routes[route].headwaySeconds / 2;
        const auto [group, isNew] = groups.try_emplace({station.settlement, station.name}, groups.size() + 1);
        if (isNew)
            tables.table("station_name").add_row({{"name", station.name}});
        tables.table("ctr_station")
            .add_row({{"name", station.name},
                      {"av_weight", waits / routesAt[index].size()},
                      {"importance", routesAt[index].size()},
                      {"type", station.type},
                      {"city", RowOf(station.settlement)},
                      {"ctr_cluster", station.cluster},
                      {"ctr_priority", station.type == StationType::Railway ? 0 : 1},
                      {"ctr_unigroup", group->second}});
    }
    FillAliases(tables, "ctr_station_alias", "station", transit.stations);
}

void FillPlatforms(Tables& tables, const Transit& transit, const std::vector<std::set<Index>>& routesAtPlatforms) {
    for (Index index = 0; index < transit.platforms.size(); ++index) {
        const Platform& platform = transit.platforms[index];
        const std::uint32_t hash = MapHash(platform.layer, platform.oid);
        tables.table("ctr_st_stop")
            .add_row({{"station", RowOf(platform.station)}, {"layer", platform.layer}, {"oid", platform.oid}});
        tables.index("maphash_to_st_stop").add(hash, RowOf(index));
        for (const Index route : routesAtPlatforms[index])
            tables.index("maphash_to_route").add(hash, RowOf(route));
        if (platform.layer == Layer::RailwayStations)
            tables.table("jdstan").add_row(
                {{"name", transit.stations[platform.station].name}, {"map_oid", platform.oid}});
    }
    for (const Crossing& crossing : transit.crossings)
        tables.table("ctr_crossing")
            .add_row({{"from", RowOf(crossing.from)}, {"to", RowOf(crossing.to)}, {"weight", crossing.seconds}});
}

void FillTripStops(Tables& tables, std::uint32_t tripRow, const Trip& trip, const Route& route,
                   const Transit& transit) {
    const bool hasEnds = route.tripType != TripType::EndlessRing;
    for (const TripStop& stop : trip) {
        const bool boards = !stop.setsDownOnly && !(hasEnds && &stop == &trip.back());
        const bool alights = !(hasEnds && &stop == &trip.front());
        const std::uint32_t row = tables.table("ctr_rt_stop")
                                      .add_row({{"rt_trip", tripRow},
                                                {"st_stop", RowOf(stop.platform)},
                                                {"weight", stop.seconds},
                                                {"brd_weight", route.headwaySeconds / 2},
                                                {"brd_flags", boards ? 0 : kForbidden},
                                                {"lnd_flags", alights ? 0 : kForbidden}});
        tables.index("st_stop_to_rt_stop").add(RowOf(stop.platform), row);
        if (stop.ride != kNone)
            tables.table("ctr_segment")
                .add_row({{"rt_stop", row}, {"layer", Layer::Rides}, {"oid", transit.rides[stop.ride].oid}});
    }
}

/// The trips of minibuses and of rings have no names. The key stops are the ends and the middle.
void FillRoute(Tables& tables, const Route& route, const Transit& transit) {
    const auto stationOf = [&](const TripStop& stop) { return transit.platforms[stop.platform].station; };
    const std::uint32_t row =
        tables.table("ctr_route")
            .add_row({{"city", RowOf(route.settlement)}, {"type", route.type}, {"name", route.name}});
    const bool isNamed = route.type != RouteType::Minibus && route.tripType == TripType::Ordinary;
    for (const Trip& trip : route.trips) {
        const std::wstring name = Concat(
            {transit.stations[stationOf(trip.front())].name, L" – ", transit.stations[stationOf(trip.back())].name});
        const std::uint32_t tripRow =
            tables.table("ctr_route_trip")
                .add_row({{"route", row}, {"type", route.tripType}, {"name", isNamed ? name : L""}});
        FillTripStops(tables, tripRow, trip, route, transit);
    }
    const Trip& there = route.trips.front();
    for (const std::size_t stop : std::set<std::size_t>{0, there.size() / 2, there.size() - 1})
        tables.table("ctr_keystop").add_row({{"route", row}, {"station", RowOf(stationOf(there[stop]))}});
}

} // namespace

void FillTransitTables(Tables& tables, const City& city) {
    const std::vector<std::set<Index>> routesAtPlatforms = RoutesAtPlatforms(city.transit);
    FillTypes(tables);
    FillStations(tables, city.transit, routesAtPlatforms);
    FillPlatforms(tables, city.transit, routesAtPlatforms);
    for (const Route& route : city.transit.routes)
        FillRoute(tables, route, city.transit);
}

} // namespace SampleCity
