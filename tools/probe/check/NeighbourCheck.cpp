#include "tools/probe/check/NeighbourCheck.h"

#include "map/engine/data/JQDatabase.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"
#include "tools/probe/check/MapCheck.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <vector>

namespace Probe {
namespace {

using namespace jqMap;
using Numbers = CityTables::Numbers;

/// The lines on the map that streets have.
class StreetLines {
public:
    StreetLines(CityTables& city, const jqcmp::JQDatabase& map)
        : m_table(map.FindTable("UMLRULIC")), m_lines(city.RowCount("street") + 1) {
        for (const auto& [street, object] : city.Index("street_to_map"))
            if (const GeoObject* line = FindShape(m_table, object); line && street < m_lines.size()) {
                m_lines[street].push_back(line);
                m_streets[object] = street;
            }
    }

    /// Also when the street has no line.
    bool IsNear(std::uint32_t street, tagGeoPoint place) const {
        constexpr int kNear = 5000;
        const GeoRect around = Inflated(GeoRect(place, place), kNear);
        return street >= m_lines.size() || m_lines[street].empty() ||
               std::ranges::any_of(m_lines[street], [&](const GeoObject* line) {
                   return line->BoundsMeet(around) && line->DistanceToPoint(place, kToOutline) <= kNear;
               });
    }

    /// 0 for none.
    std::uint32_t StreetAt(tagGeoPoint place) const {
        constexpr int kOnIt = 500;
        std::vector<jqcmp::JQRecord> records;
        m_table->CollectInRect(Inflated(GeoRect(place, place), kOnIt), records);
        for (const jqcmp::JQRecord& record : records)
            if (const auto street = m_streets.find(record.shape->GetObjectId());
                street != m_streets.end() && record.shape->DistanceToPoint(place, kToOutline) <= kOnIt)
                return street->second;
        return 0;
    }

private:
    jqcmp::JQDBTable* m_table;
    std::vector<std::vector<const GeoObject*>> m_lines;
    std::map<std::uint32_t, std::uint32_t> m_streets;
};

/// A point of the line that is none of its ends.
tagGeoPoint MiddleOf(GeoChain points) {
    const tagGeoPoint a = points[points.size() / 2 - 1], b = points[points.size() / 2];
    return {std::midpoint(a.x, b.x), std::midpoint(a.y, b.y)};
}

void CheckStreetsOfRoads(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    const StreetLines lines(city, map);
    jqcmp::JQDBTable* roads = map.FindTable("UMLRROAD");
    const Numbers &streets = city.Column("route_edge", "street"), &objects = city.Column("route_edge", "map_oid");
    std::uint32_t beside = 0, apart = 0;
    findings.TryRows("route_edge", streets.size() - 1, [&](std::uint32_t row) -> std::string {
        const GeoObject* road = FindShape(roads, At(objects, row));
        if (streets[row] == 0 || !road || road->IsEmpty() || road->GetPart(0).GetPointCount() < 2)
            return {};
        const tagGeoPoint middle = MiddleOf(road->GetPart(0).GetPoints());
        const bool isNear = lines.IsNear(streets[row], middle);
        ++(isNear ? beside : apart);
        if (isNear)
            return {};
        const std::uint32_t other = lines.StreetAt(middle);
        return other == 0 || other == streets[row]
                   ? std::string()
                   : WithValue("street", streets[row]) + ", but on the map its line is part of street " +
                         std::to_string(other);
    });
    if (apart > beside)
        findings.Add("UMLRROAD", "most roads lie far from their streets in UMLRULIC");
}

/// Houses tell where a street is: it may begin or end elsewhere.
void CheckSettlements(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    jqcmp::JQDBTable* settlements = map.FindTable("UMLRCITY");
    const Numbers &areas = city.Column("city", "map_oid"), &cities = city.Column("street", "city");
    std::vector<const GeoObject*> shapes(areas.size());
    for (std::uint32_t row = 1; settlements && row < areas.size(); ++row)
        shapes[row] = FindShape(settlements, areas[row]);
    const auto isIn = [&](std::uint32_t row, tagGeoPoint place) {
        return row < shapes.size() && shapes[row] && shapes[row]->ContainsPoint(place) &&
               shapes[row]->IsPointInArea(place);
    };

    const Numbers &streetOf = city.Column("address_elem", "street"), &xs = city.Column("address_elem", "map_x"),
                  &ys = city.Column("address_elem", "map_y");
    Numbers strangers(cities.size()); // The settlement in which a street's houses lie, or 0 if one lies in its own.
    std::vector<bool> isSettled(cities.size());
    for (std::uint32_t row = 1; row < xs.size(); ++row) {
        const std::uint32_t street = At(streetOf, row), own = At(cities, street);
        const tagGeoPoint place{static_cast<std::int32_t>(xs[row]), static_cast<std::int32_t>(At(ys, row))};
        if (own >= shapes.size() || !shapes[own] || isSettled[street] || xs[row] == 0)
            continue;
        isSettled[street] = isIn(own, place);
        for (std::uint32_t other = 1; other < shapes.size() && !isSettled[street] && strangers[street] == 0; ++other)
            if (isIn(other, place))
                strangers[street] = other;
    }
    findings.TryRows("street", cities.size() - 1, [&](std::uint32_t row) {
        return isSettled[row] || strangers[row] == 0
                   ? std::string()
                   : WithValue("city", cities[row]) + ", but its houses lie in that of row " +
                         std::to_string(strangers[row]);
    });
}

/// Houses side by side mostly have the same postal code, unless the index leads to other houses' rows.
void CheckPostalCodes(CityTables& city, const jqcmp::JQDatabase&, Findings& findings) {
    constexpr int kFewest = 20;
    std::vector<std::wstring> codes(city.RowCount("building") + 1);
    city.ForEachText("building", "post_index", [&](std::uint32_t row, const std::wstring& code) {
        if (row < codes.size())
            codes[row] = code;
    });
    std::map<std::uint32_t, std::wstring> codeOf;
    for (const auto& [house, building] : city.Index("map_to_building"))
        if (building < codes.size() && !codes[building].empty())
            codeOf[house] = codes[building];

    const Numbers &houses = city.Column("address_elem", "map_oid"), &streets = city.Column("address_elem", "street");
    std::map<std::wstring, double> counts;
    int pairs = 0, same = 0;
    for (std::uint32_t row = 2; row < houses.size(); ++row) {
        const auto code = codeOf.find(houses[row]), before = codeOf.find(houses[row - 1]);
        if (At(streets, row) != At(streets, row - 1) || code == codeOf.end() || before == codeOf.end())
            continue;
        ++pairs;
        same += code->second == before->second;
        ++counts[code->second];
    }
    double byChance = 0;
    for (const auto& [code, count] : counts)
        byChance += count / pairs * (count / pairs);
    if (pairs >= kFewest && same < pairs * (byChance + (1 - byChance) / 4) && byChance < 0.9)
        findings.Add("map_to_building", "houses side by side have other postal codes: it leads to the rows of other "
                                        "houses");
}

/// Where the map has heights, houses of more floors are higher.
void CheckFloors(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr double kFewest = 20, kUnrelated = 0.2;
    jqcmp::JQDBTable* houses = map.FindTable("UMLRHOUS");
    const Numbers &objects = city.Column("bld_info", "map_oid"), &least = city.Column("bld_info", "elev_min"),
                  &more = city.Column("bld_info", "elev_add");
    findings.TryRows("bld_info", objects.size() - 1, [&](std::uint32_t row) {
        return At(least, row) == 0 && At(more, row) != 0
                   ? "`elev_min` is 0, but `elev_add` counts the floors that the highest part has more"
                   : std::string();
    });
    double count = 0, x = 0, y = 0, xx = 0, yy = 0, xy = 0;
    for (std::uint32_t row = 1; houses && row < objects.size(); ++row) {
        const GeoObject* house = FindShape(houses, objects[row]);
        if (!house || house->IsEmpty())
            continue;
        const double floors = double(At(least, row)) + At(more, row);
        const double height = std::ranges::max(house->GetParts(), {}, &GeoComplex::GetHeight).GetHeight();
        if (floors == 0 || height <= 0)
            continue;
        ++count, x += floors, y += height, xx += floors * floors, yy += height * height, xy += floors * height;
    }
    const double spread = (xx * count - x * x) * (yy * count - y * y);
    if (count >= kFewest && spread > 0 && (xy * count - x * y) / std::sqrt(spread) < kUnrelated)
        findings.Add("bld_info",
                     "the houses with more floors are not the higher ones on the map: `map_oid` names others");
}

} // namespace

void CheckNeighbours(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    for (const auto check : {CheckStreetsOfRoads, CheckSettlements, CheckPostalCodes, CheckFloors})
        findings.Try("map", [&] { check(city, map, findings); });
}

} // namespace Probe
