#include "tools/probe/check/RoadCheck.h"

#include "core/text/Conversion.h"
#include "map/engine/data/JQDatabase.h"
#include "routing/car/geometry/DirectionGeometry.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"

#include <cmath>
#include <map>
#include <optional>

namespace Probe {
namespace {

using namespace jqMap;
using Numbers = CityTables::Numbers;

constexpr std::uint32_t kEndOfLine = 32767;

double DistanceOf(tagGeoPoint a, tagGeoPoint b) {
    return std::hypot(double(a.x) - b.x, double(a.y) - b.y);
}

class EdgeCheck {
public:
    EdgeCheck(CityTables& city, jqcmp::JQDBTable* roads) : m_city(city), m_roads(roads) {}

    std::uint32_t Count() const { return static_cast<std::uint32_t>(m_from.size() - 1); }

    std::string JudgeReverse(std::uint32_t row) const {
        const std::uint32_t reverse = At(m_turnTo, row);
        if (reverse == 0 || reverse > Count() || (m_from[reverse] == At(m_to, row) && At(m_to, reverse) == m_from[row]))
            return {};
        return "`turn_to` is row " + std::to_string(reverse) + ", which doesn't lead back";
    }

    std::string JudgeLine(std::uint32_t row) {
        const GeoObject* road = m_roads ? m_roads->GetShape(At(m_object, row)) : nullptr;
        if (!road)
            return {}; // The check of the references tells.
        const std::uint32_t part = At(m_part, row), start = At(m_start, row), end = At(m_end, row);
        if (part >= static_cast<std::uint32_t>(road->GetPartCount()))
            return "`component_idx` is " + std::to_string(part) + ", but the line has " +
                   std::to_string(road->GetPartCount()) + " parts, counted from 0";
        if (start >= end)
            return "`start_geom` must lie before `end_geom`, also where `direct` is false";

        const auto& line = road->GetPart(part);
        if (line.GetPointCount() < 2)
            return "its object on the map is no line";
        const double whole = line.GetLength(), length = whole * (end - start) / kEndOfLine;
        if (std::abs(length - At(m_length, row)) > length / 5 + kSlack)
            return "`length` is " + std::to_string(At(m_length, row)) + ", but the line on the map has " +
                   std::to_string(std::llround(length)) + " centimetres there";
        const tagGeoPoint first = PointAt(line.GetPoints(), start, whole), last = PointAt(line.GetPoints(), end, whole);
        const bool isDirect = At(m_direct, row) != 0;
        const std::string fault = JudgeJunction("from", m_from[row], isDirect ? first : last);
        return fault.empty() ? JudgeJunction("to", At(m_to, row), isDirect ? last : first) : fault;
    }

private:
    static constexpr double kSlack = 2000;

    static tagGeoPoint PointAt(GeoChain points, std::uint32_t place, double length) {
        return place == 0            ? points.front()
               : place == kEndOfLine ? points.back()
                                     : VeskRouting::PointAtFraction(points, double(place) / kEndOfLine, length).point;
    }

    std::string JudgeJunction(std::string_view column, std::uint32_t junction, tagGeoPoint place) {
        const auto [known, isNew] = m_places.try_emplace(junction, place);
        if (isNew || DistanceOf(known->second, place) <= kSlack)
            return {};
        return "its junction " + std::to_string(junction) + " (" + Quoted(column) +
               ") lies elsewhere by another row: look at `from`, `to`, `direct`, `start_geom` and `end_geom`";
    }

    CityTables& m_city;
    jqcmp::JQDBTable* m_roads;
    const Numbers& Of(std::string_view column) const { return m_city.Column("route_edge", column); }
    const Numbers &m_from = Of("from"), &m_to = Of("to"), &m_object = Of("map_oid"), &m_length = Of("length"),
                  &m_part = Of("component_idx"), &m_start = Of("start_geom"), &m_end = Of("end_geom"),
                  &m_direct = Of("direct"), &m_turnTo = Of("turn_to");
    std::map<std::uint32_t, tagGeoPoint> m_places;
};

void CheckDirections(CityTables& city, Findings& findings) {
    const Numbers &from = city.Column("route_edge", "from"), &to = city.Column("route_edge", "to");
    if (from.size() < 3)
        return;
    CityTables::Links ways;
    for (std::uint32_t row = 1; row < from.size(); ++row)
        ways.emplace_back(from[row], At(to, row));
    SortLinks(ways);
    if (std::ranges::none_of(
            ways, [&](const auto& way) { return std::ranges::binary_search(ways, std::pair(way.second, way.first)); }))
        findings.Add("route_edge", "no road can be driven both ways: write a row for each direction");
}

std::optional<tagGeoPoint> PlaceOfStop(const std::vector<jqcmp::JQDBTable*>& layers, std::uint32_t layer,
                                       std::uint32_t object) {
    jqcmp::JQDBTable* table = layer < layers.size() ? layers[layer] : nullptr;
    const GeoObject* shape = table ? table->GetShape(object) : nullptr;
    if (!shape || shape->IsEmpty() || shape->GetPart(0).IsEmpty())
        return std::nullopt;
    return shape->GetPart(0).GetPoints().front();
}

} // namespace

void CheckRoads(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    EdgeCheck check(city, map.FindTable("UMLRROAD"));
    CheckDirections(city, findings);
    findings.TryRows("route_edge", check.Count(), [&](std::uint32_t row) { return check.JudgeReverse(row); });
    findings.TryRows("route_edge", check.Count(), [&](std::uint32_t row) { return check.JudgeLine(row); });
}

void CheckTrips(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    std::vector<jqcmp::JQDBTable*> layers(1);
    city.ForEachText("map_layer", "code", [&](std::uint32_t, const std::wstring& code) {
        layers.push_back(map.FindTable(WideToAnsi(code)));
    });
    const Numbers &trips = city.Column("ctr_rt_stop", "rt_trip"), &stops = city.Column("ctr_rt_stop", "st_stop"),
                  &seconds = city.Column("ctr_rt_stop", "weight");
    const Numbers &layerOf = city.Column("ctr_st_stop", "layer"), &objectOf = city.Column("ctr_st_stop", "oid");
    const auto placeOf = [&](std::uint32_t row) {
        return PlaceOfStop(layers, At(layerOf, At(stops, row)), At(objectOf, At(stops, row)));
    };
    findings.TryRows("ctr_rt_stop", trips.size() - 1, [&](std::uint32_t row) -> std::string {
        constexpr double kFastest = 100 * 100, kSlowest = 5, kFar = 20'000; // centimetres, and those in a second
        const auto here = placeOf(row),
                   before = row > 1 && trips[row - 1] == trips[row] ? placeOf(row - 1) : std::nullopt;
        const double distance = here && before ? DistanceOf(*here, *before) : 0;
        if (distance < kFar || (distance <= kFastest * seconds[row] && distance >= kSlowest * seconds[row]))
            return {};
        return "`weight` is " + std::to_string(seconds[row]) + " seconds from the stop before, which is " +
               std::to_string(std::llround(distance / 100)) + " metres away";
    });
}

} // namespace Probe
