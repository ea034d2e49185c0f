#include "tools/probe/check/TransportCheck.h"

#include "core/text/Conversion.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/geometry/GeoPoint.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"
#include "tools/probe/check/MapCheck.h"

#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace Probe {
namespace {

using namespace jqMap;
using Numbers = CityTables::Numbers;

/// The types of trips.
constexpr std::uint32_t kEndToEnd = 0, kClosedRing = 1, kEndlessRing = 2;

/// The values of one column at the ends of each trip, by the trip's row.
struct TripEnds {
    TripEnds(CityTables& city, std::string_view column)
        : first(city.RowCount("ctr_route_trip") + 1), last(first.size()) {
        const Numbers &trips = city.Column("ctr_rt_stop", "rt_trip"), &values = city.Column("ctr_rt_stop", column);
        for (std::uint32_t row = 1; row < trips.size(); ++row) {
            if (trips[row] >= first.size())
                continue;
            if (trips[row] != trips[row - 1])
                first[trips[row]] = At(values, row);
            last[trips[row]] = At(values, row);
        }
    }

    Numbers first, last;
};

void CheckEnds(CityTables& city, Findings& findings) {
    constexpr std::uint32_t kForbidden = 1;
    const Numbers& types = city.Column("ctr_route_trip", "type");
    const TripEnds stops(city, "st_stop"), boarding(city, "brd_flags"), leaving(city, "lnd_flags");
    findings.TryRows("ctr_route_trip", types.size() - 1, [&](std::uint32_t row) -> std::string {
        if (types[row] == kClosedRing && At(stops.first, row) != At(stops.last, row))
            return "`type` is 1, but the last of its rows in ctr_rt_stop isn't its first stop again";
        if (types[row] == kEndToEnd && (At(boarding.first, row) & kForbidden))
            return "`brd_flags` lets nobody get on at its first stop";
        if (types[row] == kEndToEnd && (At(leaving.last, row) & kForbidden))
            return "`lnd_flags` lets nobody get off at its last stop";
        return {};
    });
}

void CheckKeyStops(CityTables& city, Findings& findings) {
    const Numbers &routes = city.Column("ctr_route_trip", "route"), &trips = city.Column("ctr_rt_stop", "rt_trip"),
                  &stops = city.Column("ctr_rt_stop", "st_stop"), &stations = city.Column("ctr_st_stop", "station");
    std::set<std::pair<std::uint32_t, std::uint32_t>> served;
    for (std::uint32_t row = 1; row < trips.size(); ++row)
        served.emplace(At(routes, trips[row]), At(stations, At(stops, row)));
    const Numbers &keyRoutes = city.Column("ctr_keystop", "route"),
                  &keyStations = city.Column("ctr_keystop", "station");
    findings.TryRows("ctr_keystop", keyRoutes.size() - 1, [&](std::uint32_t row) {
        return served.contains({keyRoutes[row], At(keyStations, row)})
                   ? std::string()
                   : WithValue("station", At(keyStations, row)) + ", where no trip of its route stops";
    });
}

/// One trip leads there, another back.
void CheckWaysOfRoutes(CityTables& city, Findings& findings) {
    const Numbers &routes = city.Column("ctr_route_trip", "route"), &trips = city.Column("ctr_rt_stop", "rt_trip"),
                  &stops = city.Column("ctr_rt_stop", "st_stop"), &stations = city.Column("ctr_st_stop", "station");
    std::vector<Numbers> ways(routes.size());
    for (std::uint32_t row = 1; row < trips.size(); ++row)
        if (trips[row] < ways.size())
            ways[trips[row]].push_back(At(stations, At(stops, row)));
    std::map<std::pair<std::uint32_t, Numbers>, std::uint32_t> known;
    findings.TryRows("ctr_route_trip", routes.size() - 1, [&](std::uint32_t row) {
        const std::uint32_t first = known.try_emplace({routes[row], ways[row]}, row).first->second;
        return first == row || ways[row].empty()
                   ? std::string()
                   : "it has the stops of row " + std::to_string(first) +
                         " in the same order: a route's ways there and back have them the other way round";
    });
}

/// Times that grow from stop to stop on every trip are no chance.
void CheckSums(CityTables& city, Findings& findings) {
    constexpr int kEnough = 6;
    const Numbers &trips = city.Column("ctr_rt_stop", "rt_trip"), &seconds = city.Column("ctr_rt_stop", "weight");
    int growing = 0;
    for (std::uint32_t row = 3; row < trips.size(); ++row) {
        if (trips[row - 2] != trips[row])
            continue;
        if (At(seconds, row) <= At(seconds, row - 1))
            return;
        ++growing;
    }
    if (growing >= kEnough)
        findings.Add("ctr_rt_stop", "`weight` grows along every trip: it counts from the stop before, not the first");
}

using Layers = std::vector<jqcmp::JQDBTable*>;

/// By row of "map_layer".
Layers LayersOf(CityTables& city, const jqcmp::JQDatabase& map) {
    Layers layers(1);
    city.ForEachText("map_layer", "code", [&](std::uint32_t, const std::wstring& code) {
        layers.push_back(map.FindTable(WideToAnsi(code)));
    });
    return layers;
}

/// Null for one that is missing or empty.
const GeoObject* ShapeOf(const Layers& layers, std::uint32_t layer, std::uint32_t object) {
    jqcmp::JQDBTable* table = layer < layers.size() ? layers[layer] : nullptr;
    const GeoObject* shape = FindShape(table, object);
    return shape && !shape->IsEmpty() && !shape->GetPart(0).IsEmpty() ? shape : nullptr;
}

/// Where the rows of "ctr_st_stop" lie.
class Platforms {
public:
    Platforms(CityTables& city, const jqcmp::JQDatabase& map)
        : m_layers(LayersOf(city, map)), m_layerOf(city.Column("ctr_st_stop", "layer")),
          m_objects(city.Column("ctr_st_stop", "oid")) {}

    std::optional<tagGeoPoint> PlaceOf(std::uint32_t platform) const {
        const GeoObject* shape = ShapeOf(m_layers, At(m_layerOf, platform), At(m_objects, platform));
        return shape ? std::optional(shape->GetPart(0).GetPoints().front()) : std::nullopt;
    }

    /// In centimetres; 0 when one of them isn't there.
    double DistanceBetween(std::uint32_t a, std::uint32_t b) const {
        const auto from = PlaceOf(a), to = PlaceOf(b);
        return from && to ? PointDistance(*from, *to) : 0;
    }

private:
    const Layers m_layers;
    const Numbers &m_layerOf, &m_objects;
};

std::string SecondsFor(std::uint32_t seconds, const std::string& way, double distance) {
    return "`weight` is " + std::to_string(seconds) + " seconds " + way + ", which is " +
           std::to_string(std::llround(distance / 100)) + " metres away";
}

void CheckTimes(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr double kFastest = 100 * 100, kSlowest = 30, kFar = 20'000; // centimetres, and those in a second
    const Platforms platforms(city, map);
    const Numbers &trips = city.Column("ctr_rt_stop", "rt_trip"), &stops = city.Column("ctr_rt_stop", "st_stop"),
                  &seconds = city.Column("ctr_rt_stop", "weight");
    findings.TryRows("ctr_rt_stop", trips.size() - 1, [&](std::uint32_t row) -> std::string {
        if (row == 1 || trips[row - 1] != trips[row])
            return {};
        if (At(stops, row - 1) == At(stops, row))
            return "`st_stop` is that of the row before: the trip stops there twice running";
        const double distance = platforms.DistanceBetween(At(stops, row - 1), At(stops, row));
        const std::uint32_t weight = At(seconds, row);
        if (distance < kFar || (distance <= kFastest * weight && distance >= kSlowest * weight))
            return {};
        return SecondsFor(weight, "from the stop before", distance);
    });
}

void CheckWalks(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr double kFastest = 500, kFar = 5000;
    const Platforms platforms(city, map);
    const Numbers &from = city.Column("ctr_crossing", "from"), &to = city.Column("ctr_crossing", "to"),
                  &seconds = city.Column("ctr_crossing", "weight");
    findings.TryRows("ctr_crossing", from.size() - 1, [&](std::uint32_t row) {
        const double distance = platforms.DistanceBetween(from[row], At(to, row));
        return distance < kFar || distance <= kFastest * At(seconds, row)
                   ? std::string()
                   : SecondsFor(At(seconds, row), "on foot to the other platform", distance);
    });
}

/// Stops of one name in two places are two rows.
void CheckStations(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr double kFar = 150'000;
    const Platforms platforms(city, map);
    const Numbers& stations = city.Column("ctr_st_stop", "station");
    std::map<std::uint32_t, std::uint32_t> firsts;
    RowFaults faults;
    for (std::uint32_t row = 1; row < stations.size(); ++row) {
        const double distance = platforms.DistanceBetween(firsts.try_emplace(stations[row], row).first->second, row);
        if (distance > kFar)
            faults.Add(stations[row], "its platforms lie " + std::to_string(std::llround(distance / 100)) +
                                          " metres apart: stops that only have the same name are rows of their own");
    }
    faults.Report("ctr_station", findings);
}

/// A stop is one row, and has a platform for each direction. In a large city a few neighbours do have the same name.
void CheckTwins(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr double kNear = 30'000;
    constexpr std::size_t kFew = 50; // one of so many
    const Platforms platforms(city, map);
    std::vector<std::wstring> names(city.RowCount("ctr_station") + 1);
    city.ForEachText("ctr_station", "name", [&](std::uint32_t row, const std::wstring& name) {
        if (row < names.size())
            names[row] = name;
    });
    const Numbers &types = city.Column("ctr_station", "type"), &stations = city.Column("ctr_st_stop", "station");
    std::map<std::pair<std::uint32_t, std::wstring_view>, std::pair<std::uint32_t, tagGeoPoint>> known;
    RowFaults faults;
    std::set<std::uint32_t> twins;
    for (std::uint32_t row = 1; row < stations.size(); ++row) {
        const std::uint32_t station = stations[row];
        const auto place = platforms.PlaceOf(row);
        if (!place || station >= names.size() || names[station].empty())
            continue;
        const auto& [first, firstPlace] =
            known.try_emplace({At(types, station), names[station]}, station, *place).first->second;
        if (first != station && PointDistance(firstPlace, *place) < kNear && twins.insert(station).second)
            faults.Add(station, "it is the stop of row " + std::to_string(first) +
                                    " again: a stop is one row, and has a row in ctr_st_stop for each platform");
    }
    if (twins.size() * kFew > names.size())
        faults.Report("ctr_station", findings);
}

/// The lines that a trip follows from one stop to the next.
using Ride = std::vector<const GeoObject*>;

bool Touches(const Ride& ride, tagGeoPoint platform) {
    constexpr double kBeside = 10'000;
    return std::ranges::any_of(
        ride, [&](const GeoObject* line) { return line->DistanceToPoint(platform, kToOutline) <= kBeside; });
}

void CheckRides(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    const auto layers = LayersOf(city, map);
    const Numbers &objects = city.Column("ctr_segment", "oid"), &layerOf = city.Column("ctr_segment", "layer"),
                  &owners = city.Column("ctr_segment", "rt_stop");
    std::map<std::uint32_t, Ride> rides;
    findings.TryRows("ctr_segment", objects.size() - 1, [&](std::uint32_t row) -> std::string {
        const GeoObject* shape = ShapeOf(layers, At(layerOf, row), objects[row]);
        if (shape && shape->GetPart(0).GetType() != kPartPolyline)
            return "its object on the map is no line: `layer` and `oid` name one that the trip follows";
        if (shape)
            rides[At(owners, row)].push_back(shape);
        return {};
    });

    const Platforms platforms(city, map);
    const Numbers &trips = city.Column("ctr_rt_stop", "rt_trip"), &stops = city.Column("ctr_rt_stop", "st_stop");
    const Numbers& types = city.Column("ctr_route_trip", "type");
    const TripEnds ends(city, "st_stop");
    std::size_t astray = 0;
    for (const auto& [row, ride] : rides) {
        const bool isLast = At(trips, row + 1) != At(trips, row),
                   isEnd = isLast && At(types, At(trips, row)) != kEndlessRing;
        const auto here = platforms.PlaceOf(At(stops, row)),
                   next = platforms.PlaceOf(isLast ? At(ends.first, At(trips, row)) : At(stops, row + 1));
        astray += isEnd || (here && !Touches(ride, *here)) || (next && !Touches(ride, *next));
    }
    if (astray * 2 > rides.size())
        findings.Add("ctr_segment", "most lines don't lead from their stop to the next of its trip: `rt_stop` is the "
                                    "one where they begin, and both lie beside them");
}

} // namespace

void CheckTransport(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    for (const auto check : {CheckEnds, CheckKeyStops, CheckWaysOfRoutes, CheckSums})
        findings.Try("ctr_route", [&] { check(city, findings); });
    for (const auto check : {CheckTimes, CheckWalks, CheckStations, CheckTwins, CheckRides})
        findings.Try("ctr_rt_stop", [&] { check(city, map, findings); });
}

} // namespace Probe
