#include "tools/probe/check/RoadCheck.h"

#include "map/engine/data/JQDatabase.h"
#include "map/engine/geometry/Chains.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "routing/car/network/NetworkRecords.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"
#include "tools/probe/check/MapCheck.h"

#include <boost/graph/adjacency_list.hpp>
#include <boost/graph/strong_components.hpp>

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace Probe {
namespace {

using namespace jqMap;
using Numbers = CityTables::Numbers;

/// Finds the junctions on a line, whether or not it has a point there.
class JunctionGrid {
public:
    bool IsEmpty() const { return m_cells.empty(); }
    void Add(tagGeoPoint place, std::uint32_t junction) { m_cells[CellOf(place)].push_back({place, junction}); }

    /// Those at its ends don't count.
    std::optional<std::uint32_t> FindAlong(GeoChain line) const {
        for (std::size_t i = 1; i < line.size(); ++i) {
            const GeoRect bounds = Inflated(GeoRect(line[i - 1], line[i]), kTouch);
            const auto passed = FindIn(CellOf(bounds.GetMin()), CellOf(bounds.GetMax()), [&](tagGeoPoint place) {
                return DistanceToPolyline(line.subspan(i - 1, 2), place) <= kTouch &&
                       PointDistance(place, line.front()) > kTouch && PointDistance(place, line.back()) > kTouch;
            });
            if (passed)
                return passed;
        }
        return std::nullopt;
    }

private:
    using Cell = std::pair<std::int32_t, std::int32_t>;

    static constexpr int kTouch = 10, kCell = 20'000; // centimetres

    static Cell CellOf(tagGeoPoint place) {
        const auto index = [](double coordinate) { return static_cast<std::int32_t>(std::floor(coordinate / kCell)); };
        return {index(place.x), index(place.y)};
    }

    /// Goes from one cell that has junctions to the next, since a damaged line may span the earth.
    template <class Judge>
    std::optional<std::uint32_t> FindIn(Cell low, Cell high, Judge judge) const {
        for (auto cell = m_cells.lower_bound(low); cell != m_cells.end() && cell->first.first <= high.first;) {
            const auto [x, y] = cell->first;
            if (y < low.second || y > high.second) {
                cell = m_cells.lower_bound({y < low.second ? x : x + 1, low.second});
                continue;
            }
            for (const auto& [place, junction] : cell->second)
                if (judge(place))
                    return junction;
            ++cell;
        }
        return std::nullopt;
    }

    std::map<Cell, std::vector<std::pair<tagGeoPoint, std::uint32_t>>> m_cells;
};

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

    /// A turn leads from the end of a stretch to the beginning of another.
    bool AreJoined(std::uint32_t from, std::uint32_t to) const {
        return from == 0 || to == 0 || from > Count() || to > Count() || At(m_to, from) == m_from[to];
    }

    std::string JudgeLine(std::uint32_t row) {
        const GeoObject* road = FindShape(m_roads, At(m_object, row));
        if (!road)
            return {}; // The check of the references tells.
        if (road->GetPartCount() != 1 || At(m_part, row) != 0 || At(m_start, row) != 0 ||
            At(m_end, row) != VeskRouting::kEndOfLine)
            return "each stretch between two junctions needs a whole line of its own on the map: `component_idx` and "
                   "`start_geom` are 0, and `end_geom` is 32767";

        const jqMap::GeoComplex& line = road->GetPart(0);
        if (line.GetPointCount() < 2)
            return "its object on the map is no line";
        const double length = line.GetLength();
        if (std::abs(length - At(m_length, row)) > length / 5 + kSlack)
            return "`length` is " + std::to_string(At(m_length, row)) + ", but the line on the map has " +
                   std::to_string(std::llround(length)) + " centimetres there";
        tagGeoPoint first = line.GetPoints().front(), last = line.GetPoints().back();
        if (At(m_direct, row) == 0)
            std::swap(first, last);
        const std::string fault = JudgeJunction("from", m_from[row], first);
        return fault.empty() ? JudgeJunction("to", At(m_to, row), last) : fault;
    }

    /// To be asked when all lines have been judged, and so all junctions are known.
    std::string JudgePassing(std::uint32_t row) {
        const GeoObject* road = FindShape(m_roads, At(m_object, row));
        if (!road || road->IsEmpty())
            return {};
        if (m_grid.IsEmpty())
            for (const auto& [place, junction] : m_junctions)
                m_grid.Add({place.first, place.second}, junction);
        const auto passed = m_grid.FindAlong(road->GetPart(0).GetPoints());
        if (!passed)
            return {};
        return "its line passes junction " + std::to_string(*passed) +
               ", where nobody could turn: each stretch between two junctions is a row of its own";
    }

    tagGeoPoint PlaceOf(std::uint32_t junction) const {
        const auto known = m_places.find(junction);
        return known == m_places.end() ? tagGeoPoint{} : known->second;
    }

private:
    static constexpr double kSlack = 2000;

    std::string JudgeJunction(std::string_view column, std::uint32_t junction, tagGeoPoint place) {
        const std::string named = "its junction " + std::to_string(junction) + " (" + Quoted(column) + ") ";
        const auto [known, isNew] = m_places.try_emplace(junction, place);
        if (!isNew && PointDistance(known->second, place) > kSlack)
            return named + "lies elsewhere by another row: look at `from`, `to` and `direct`";
        const auto [first, isFirst] = m_junctions.try_emplace({place.x, place.y}, junction);
        if (!isFirst && first->second != junction)
            return named + "lies where junction " + std::to_string(first->second) +
                   " does: stretches that meet name the same one";
        return {};
    }

    CityTables& m_city;
    jqcmp::JQDBTable* m_roads;
    const Numbers& Of(std::string_view column) const { return m_city.Column("route_edge", column); }
    const Numbers &m_from = Of("from"), &m_to = Of("to"), &m_object = Of("map_oid"), &m_length = Of("length"),
                  &m_part = Of("component_idx"), &m_start = Of("start_geom"), &m_end = Of("end_geom"),
                  &m_direct = Of("direct"), &m_turnTo = Of("turn_to");
    std::map<std::uint32_t, tagGeoPoint> m_places;
    std::map<std::pair<std::int32_t, std::int32_t>, std::uint32_t> m_junctions;
    JunctionGrid m_grid;
};

struct Turn {
    std::string_view table, from, to;
};

constexpr Turn kTurns[] = {{"route_turn_restriction", "from", "to"},
                           {"route_maneuver_desc", "route_edge_from", "route_edge_to"}};

/// Some ways lead back, unless each was written once.
void CheckWaysBack(CityTables& city, std::string_view table, Findings& findings) {
    const Numbers &from = city.Column(table, "from"), &to = city.Column(table, "to");
    if (from.size() < 3)
        return;
    CityTables::Links ways;
    for (std::uint32_t row = 1; row < from.size(); ++row)
        ways.emplace_back(from[row], At(to, row));
    SortLinks(ways);
    if (std::ranges::none_of(
            ways, [&](const auto& way) { return std::ranges::binary_search(ways, std::pair(way.second, way.first)); }))
        findings.Add(table, "no way leads back: write a row for each direction");
}

/// By row, whether the road's type has that code.
std::vector<bool> FindRoadsOfType(CityTables& city, std::wstring_view wanted) {
    std::vector<bool> isWanted(1);
    city.ForEachText("route_edge_type", "code",
                     [&](std::uint32_t, const std::wstring& code) { isWanted.push_back(code == wanted); });
    std::vector<bool> found;
    for (const std::uint32_t type : city.Column("route_edge", "type"))
        found.push_back(type < isWanted.size() && isWanted[type]);
    return found;
}

/// By row, whether the road belongs to the largest part of the network that hangs together.
std::vector<bool> FindMainland(const Numbers& from, const Numbers& to) {
    std::map<std::uint32_t, std::uint32_t> leaders; // Of each junction, another that it hangs together with, or itself.
    const auto leaderOf = [&](std::uint32_t junction) {
        std::uint32_t leader = leaders.try_emplace(junction, junction).first->second;
        while (leaders[leader] != leader)
            leader = leaders[leader] = leaders[leaders[leader]];
        return leaders[junction] = leader;
    };
    for (std::uint32_t row = 1; row < from.size(); ++row)
        leaders[leaderOf(from[row])] = leaderOf(At(to, row));
    std::map<std::uint32_t, std::size_t> sizes;
    for (std::uint32_t row = 1; row < from.size(); ++row)
        ++sizes[leaderOf(from[row])];
    const auto largest = std::ranges::max_element(sizes, {}, [](const auto& island) { return island.second; });
    std::vector<bool> isMainland(from.size());
    for (std::uint32_t row = 1; row < from.size(); ++row)
        isMainland[row] = leaderOf(from[row]) == largest->first;
    return isMainland;
}

/// Streets that were not cut where they meet are islands all. Places beside any other island have no way, though a road
/// near by would do. Real islands lie farther out.
void CheckConnection(CityTables& city, jqcmp::JQDBTable* roads, Findings& findings) {
    constexpr double kNear = 20'000; // centimetres
    const Numbers &from = city.Column("route_edge", "from"), &objects = city.Column("route_edge", "map_oid");
    const std::vector<bool> isMainland = FindMainland(from, city.Column("route_edge", "to"));
    if (std::ranges::count(isMainland, true) * 2 < std::ssize(from) - 1)
        return findings.Add("route_edge", "most roads lead to no others: cut the streets where they meet, and let the "
                                          "stretches there name the same junction");

    std::map<std::uint32_t, bool> leadsOn; // By the road's object.
    for (std::uint32_t row = 1; row < from.size(); ++row)
        leadsOn[At(objects, row)] = isMainland[row];
    const Numbers &xs = city.Column("address_elem", "map_x"), &ys = city.Column("address_elem", "map_y");
    findings.TryRows("address_elem", roads ? xs.size() - 1 : 0, [&](std::uint32_t row) {
        const tagGeoPoint place{static_cast<std::int32_t>(xs[row]), static_cast<std::int32_t>(At(ys, row))};
        std::vector<jqcmp::JQRecord> near;
        roads->CollectInRect(Inflated(GeoRect(place, place), kNear), near);
        double toIsland = kNear, toMainland = kNear;
        for (const jqcmp::JQRecord& road : near)
            if (const auto known = leadsOn.find(road.shape->GetObjectId()); known != leadsOn.end()) {
                double& least = known->second ? toMainland : toIsland;
                least = std::min(least, road.shape->DistanceToPoint(place, kToOutline));
            }
        return toIsland < toMainland && toMainland < kNear
                   ? "no car gets there, since the road beside it leads to no others: join them, or leave it out of "
                     "route_edge"
                   : std::string();
    });
}

using RoadGraph = boost::adjacency_list<boost::vecS, boost::vecS, boost::bidirectionalS>;

struct Junction {
    tagGeoPoint place;
    double reach = 10'000; ///< As far as the longest stretch there, in centimetres.
};

/// Where a road with two carriageways leaves the map, the way back begins near the end of the way out: they may have
/// their last junctions at different places.
void JoinCarriageways(RoadGraph& roads, const std::vector<Junction>& junctions) {
    const auto isEnd = [&](std::size_t junction) { return out_degree(junction, roads) == 0; };
    std::multimap<double, std::size_t> loose; // By their x.
    for (std::size_t junction = 0; junction < junctions.size(); ++junction)
        if (isEnd(junction) || in_degree(junction, roads) == 0)
            loose.emplace(junctions[junction].place.x, junction);

    std::vector<std::pair<std::size_t, std::size_t>> ways;
    for (const auto& [x, junction] : loose) {
        const auto& [place, reach] = junctions[junction];
        for (const auto& [_, other] : std::ranges::subrange(loose.lower_bound(x - reach), loose.upper_bound(x + reach)))
            if (isEnd(junction) != isEnd(other) && PointDistance(place, junctions[other].place) <= reach)
                ways.push_back(isEnd(junction) ? std::pair(junction, other) : std::pair(other, junction));
    }
    for (const auto& [end, beginning] : ways)
        add_edge(end, beginning, roads);
}

/// Most one-way roads lie on some round trip. At the others, places begin that cars can't leave, or can't reach.
/// To be asked when all lines have been judged.
void CheckRoundTrips(CityTables& city, const EdgeCheck& check, Findings& findings) {
    const Numbers &from = city.Column("route_edge", "from"), &to = city.Column("route_edge", "to"),
                  &length = city.Column("route_edge", "length");
    std::map<std::uint32_t, std::size_t> indexes;
    std::vector<Junction> junctions;
    const auto indexOf = [&](std::uint32_t junction) {
        const auto [known, isNew] = indexes.try_emplace(junction, junctions.size());
        if (isNew)
            junctions.push_back({check.PlaceOf(junction)});
        return known->second;
    };
    RoadGraph roads;
    for (std::uint32_t row = 1; row < from.size(); ++row) {
        const std::size_t start = indexOf(from[row]), end = indexOf(At(to, row));
        add_edge(start, end, roads);
        for (const std::size_t junction : {start, end})
            junctions[junction].reach = std::max<double>(junctions[junction].reach, At(length, row));
    }
    JoinCarriageways(roads, junctions);
    std::vector<std::size_t> groups(junctions.size());
    strong_components(roads, boost::make_iterator_property_map(groups.begin(), get(boost::vertex_index, roads)));
    findings.TryRows("route_edge", check.Count(), [&](std::uint32_t row) {
        return groups[indexOf(from[row])] == groups[indexOf(At(to, row))]
                   ? std::string()
                   : "no way leads back from its end to its beginning: a road for both directions has a row for each";
    });
}

/// Directions name them: "прямо по …", "направо на …".
void CheckStreetNames(CityTables& city, Findings& findings) {
    const Numbers& streets = city.Column("route_edge", "street");
    std::vector<bool> isDriven(city.RowCount("street") + 1);
    for (const std::uint32_t street : streets)
        if (street != 0 && street < isDriven.size())
            isDriven[street] = true;
    if (streets.size() > 1 && std::ranges::count(isDriven, true) == 0)
        return findings.Add("route_edge", "no row names its `street`: directions can't tell where to turn");
    for (const std::string_view column : {"name_d", "name_v"}) {
        std::vector<bool> hasForm(isDriven.size());
        city.ForEachText("street", column, [&](std::uint32_t row, const std::wstring& text) {
            if (row < hasForm.size())
                hasForm[row] = !text.empty();
        });
        findings.TryRows("street", city.RowCount("street"), [&](std::uint32_t row) {
            return isDriven[row] && !hasForm[row] ? "it has no " + Quoted(column) + ", which directions need"
                                                  : std::string();
        });
    }
}

} // namespace

void CheckRoundabouts(CityTables& city, const jqcmp::JQDatabase& map, VeskData::traffic_side side, Findings& findings) {
    const std::vector<bool> isCircle = FindRoadsOfType(city, L"circle");
    jqcmp::JQDBTable* roads = map.FindTable("UMLRROAD");
    const Numbers &objects = city.Column("route_edge", "map_oid"), &direct = city.Column("route_edge", "direct"),
                  &from = city.Column("route_edge", "from"), &to = city.Column("route_edge", "to");
    std::map<std::uint32_t, int> open; // By junction, the stretches that begin there less those that end.
    double area = 0;                   // Twice that of all roundabouts: positive when driven clockwise.
    std::set<std::uint32_t> driven;
    for (std::uint32_t row = 1; roads && row < isCircle.size(); ++row) {
        const GeoObject* road = isCircle[row] ? FindShape(roads, At(objects, row)) : nullptr;
        if (!road || road->IsEmpty())
            continue;
        if (!driven.insert(objects[row]).second)
            return findings.Add("route_edge", "row " + std::to_string(row) +
                                                  ": its `type` is a roundabout, but it is " +
                                                  "driven both ways: a common road has 0");
        const auto& points = road->GetPart(0).GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
            area += PointCross(points[i - 1], points[i]) * (At(direct, row) != 0 ? 1 : -1);
        ++open[At(from, row)];
        --open[At(to, row)];
    }
    const bool areClosed = std::ranges::all_of(open, [](const auto& junction) { return junction.second == 0; });
    if (areClosed && area != 0 && (area > 0) != (side == VeskData::traffic_side::left))
        findings.Add("route_edge", "roundabouts are driven the wrong way round: look at `from`, `to` and `direct` of "
                                   "one-way roads, and at the option \"rotr\"");
}

void CheckRoads(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    jqcmp::JQDBTable* roads = map.FindTable("UMLRROAD");
    EdgeCheck check(city, roads);
    for (const std::string_view table : {"route_edge", "ctr_crossing"})
        CheckWaysBack(city, table, findings);
    CheckConnection(city, roads, findings);
    if (const auto isLink = FindRoadsOfType(city, L"link"); std::ranges::count(isLink, true) * 2 > std::ssize(isLink))
        findings.Add("route_edge",
                     "most roads are parts of junctions by their `type`, and no way begins or ends there: a "
                     "common road has 0");
    CheckStreetNames(city, findings);
    findings.TryRows("route_edge", check.Count(), [&](std::uint32_t row) { return check.JudgeReverse(row); });
    findings.TryRows("route_edge", check.Count(), [&](std::uint32_t row) { return check.JudgeLine(row); });
    findings.TryRows("route_edge", check.Count(), [&](std::uint32_t row) { return check.JudgePassing(row); });
    CheckRoundTrips(city, check, findings);
    for (const auto& [table, from, to] : kTurns) {
        const Numbers &begins = city.Column(table, from), &ends = city.Column(table, to);
        findings.TryRows(table, begins.size() - 1, [&](std::uint32_t row) {
            return check.AreJoined(begins[row], At(ends, row))
                       ? std::string()
                       : Quoted(to) + " doesn't begin where " + Quoted(from) + " ends";
        });
    }
}

} // namespace Probe
