#include "tools/probe/check/TransportCheck.h"

#include "core/text/Conversion.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/geometry/GeoPoint.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"

#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace Probe {
namespace {

using namespace jqMap;
using Numbers = CityTables::Numbers;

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
    constexpr std::uint32_t kEndToEnd = 0, kClosedRing = 1, kForbidden = 1;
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
Layers LayersOf(const CityTables& city, const jqcmp::JQDatabase& map) {
    Layers layers(1);
    city.ForEachText("map_layer", "code", [&](std::uint32_t, const std::wstring& code) {
        layers.push_back(map.FindTable(WideToAnsi(code)));
    });
    return layers;
}

/// Null for one that is missing or empty.
const GeoObject* ShapeOf(const Layers& layers, std::uint32_t layer, std::uint32_t object) {
    jqcmp::JQDBTable* table = layer < layers.size() ? layers[layer] : nullptr;
    const GeoObject* shape = table ? table->GetShape(object) : nullptr;
    return shape && !shape->IsEmpty() && !shape->GetPart(0).IsEmpty() ? shape : nullptr;
}

void CheckTimes(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    const Layers layers = LayersOf(city, map);
    const Numbers &trips = city.Column("ctr_rt_stop", "rt_trip"), &stops = city.Column("ctr_rt_stop", "st_stop"),
                  &seconds = city.Column("ctr_rt_stop", "weight");
    const Numbers &layerOf = city.Column("ctr_st_stop", "layer"), &objectOf = city.Column("ctr_st_stop", "oid");
    const auto placeOf = [&](std::uint32_t row) -> std::optional<tagGeoPoint> {
        const GeoObject* shape = ShapeOf(layers, At(layerOf, At(stops, row)), At(objectOf, At(stops, row)));
        return shape ? std::optional(shape->GetPart(0).GetPoints().front()) : std::nullopt;
    };
    findings.TryRows("ctr_rt_stop", trips.size() - 1, [&](std::uint32_t row) -> std::string {
        if (row > 1 && trips[row - 1] == trips[row] && At(stops, row - 1) == At(stops, row))
            return "`st_stop` is that of the row before: the trip stops there twice running";
        constexpr double kFastest = 100 * 100, kSlowest = 30, kFar = 20'000; // centimetres, and those in a second
        const auto here = placeOf(row),
                   before = row > 1 && trips[row - 1] == trips[row] ? placeOf(row - 1) : std::nullopt;
        const double distance = here && before ? PointDistance(*here, *before) : 0;
        const std::uint32_t weight = At(seconds, row);
        if (distance < kFar || (distance <= kFastest * weight && distance >= kSlowest * weight))
            return {};
        return "`weight` is " + std::to_string(weight) + " seconds from the stop before, which is " +
               std::to_string(std::llround(distance / 100)) + " metres away";
    });
}

/// A stop is one row, and has a platform for each direction.
void CheckTwins(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr double kNear = 30'000;
    const Layers layers = LayersOf(city, map);
    std::vector<std::wstring> names(city.RowCount("ctr_station") + 1);
    city.ForEachText("ctr_station", "name", [&](std::uint32_t row, const std::wstring& name) {
        if (row < names.size())
            names[row] = name;
    });
    const Numbers &types = city.Column("ctr_station", "type"), &stations = city.Column("ctr_st_stop", "station"),
                  &layerOf = city.Column("ctr_st_stop", "layer"), &objects = city.Column("ctr_st_stop", "oid");
    std::map<std::pair<std::uint32_t, std::wstring_view>, std::pair<std::uint32_t, tagGeoPoint>> known;
    RowFaults faults;
    for (std::uint32_t row = 1; row < stations.size(); ++row) {
        const std::uint32_t station = stations[row];
        const GeoObject* shape = ShapeOf(layers, At(layerOf, row), At(objects, row));
        if (!shape || station >= names.size() || names[station].empty())
            continue;
        const tagGeoPoint place = shape->GetPart(0).GetPoints().front();
        const auto& [first, firstPlace] =
            known.try_emplace({At(types, station), names[station]}, station, place).first->second;
        if (first != station && PointDistance(firstPlace, place) < kNear)
            faults.Add(station, "it is the stop of row " + std::to_string(first) +
                                    " again: a stop is one row, and has a row in ctr_st_stop for each platform");
    }
    faults.Report("ctr_station", findings);
}

void CheckSegments(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    const auto layers = LayersOf(city, map);
    const Numbers &objects = city.Column("ctr_segment", "oid"), &layerOf = city.Column("ctr_segment", "layer");
    findings.TryRows("ctr_segment", objects.size() - 1, [&](std::uint32_t row) {
        const GeoObject* shape = ShapeOf(layers, At(layerOf, row), objects[row]);
        return !shape || shape->GetPart(0).GetType() == kPartPolyline
                   ? std::string()
                   : "its object on the map is no line: `layer` and `oid` name one that the trip follows";
    });
}

} // namespace

void CheckTransport(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    for (const auto check : {CheckEnds, CheckKeyStops, CheckSums})
        findings.Try("ctr_route", [&] { check(city, findings); });
    for (const auto check : {CheckTimes, CheckTwins, CheckSegments})
        findings.Try("ctr_rt_stop", [&] { check(city, map, findings); });
}

} // namespace Probe
