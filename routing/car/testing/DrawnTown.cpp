#include "routing/car/testing/DrawnTown.h"

#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "routing/car/directions/InstructionCode.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <sstream>

namespace VeskRouting {
namespace {

using namespace jqMap;

constexpr int kKerbDistance = 50;

void Append(std::string& list, const char* separator, const std::string& item) {
    list += (list.empty() ? "" : separator) + item;
}

std::string Reversed(std::string_view edge) {
    return {edge.rbegin(), edge.rend()};
}

} // namespace

std::tm LocalTime(const char* text) {
    std::tm time{};
    strptime(text, "%Y-%m-%d %H:%M", &time);
    return time;
}

DrawnTown::DrawnTown(std::string_view drawing, int yAxis) : m_yAxis(yAxis) {
    std::istringstream lines{std::string(drawing)};
    for (std::string line; std::getline(lines, line);)
        m_lines.push_back(line);
    for (int line = 0; line < std::ssize(m_lines); ++line) {
        for (int column = 0; column < std::ssize(m_lines[line]); ++column) {
            if (!std::isupper(CharacterAt(column, line)))
                continue;
            m_junctions[CharacterAt(column, line)] = {column * kCell, (yAxis == kYAxisUp ? -line : line) * kCell};
            for (const auto& [right, down] : {std::pair{1, 0}, {0, 1}, {1, 1}, {-1, 1}})
                FollowRoad(column, line, right, down);
        }
    }
    std::ranges::sort(m_edges, {}, &Edge::name);
    FillEdges();
    FillTypes();
}

char DrawnTown::CharacterAt(int column, int line) const {
    return line < std::ssize(m_lines) && column >= 0 && column < std::ssize(m_lines[line]) ? m_lines[line][column]
                                                                                           : ' ';
}

void DrawnTown::FollowRoad(int column, int line, int right, int down) {
    const std::string_view strokes = down == 0 ? "-=<>" : right == 0 ? "|!^v" : right > 0 ? "\\" : "/";
    const auto at = [&](int steps) { return CharacterAt(column + steps * right, line + steps * down); };
    std::string drawn;
    while (strokes.find(at(drawn.size() + 1)) != strokes.npos)
        drawn += at(drawn.size() + 1);
    if (drawn.empty() || !std::isupper(at(drawn.size() + 1)))
        return;

    const auto has = [&](const char* characters) { return drawn.find_first_of(characters) != drawn.npos; };
    const std::string name = m_roads.emplace_back(std::string{at(0), at(drawn.size() + 1)});
    const int road = static_cast<int>(m_roads.size());
    const int street = m_streets.try_emplace({right, down, column * down - line * right}, road).first->second;
    if (!has("<^"))
        m_edges.push_back({name, road, true, has("=!"), street});
    if (!has(">v"))
        m_edges.push_back({Reversed(name), road, false, has("=!"), street});
}

void DrawnTown::FillEdges() {
    for (const Edge& edge : m_edges) {
        const double length = PointDistance(m_junctions.at(edge.name[0]), m_junctions.at(edge.name[1]));
        Table("route_edge")
            .add_row({{"map_oid", edge.road},
                      {"from", edge.name[0]},
                      {"to", edge.name[1]},
                      {"street", edge.street},
                      {"length", static_cast<int>(std::ceil(length))},
                      {"class", edge.isAvenue ? 2 : 1},
                      {"end_geom", kEndOfLine},
                      {"direct", edge.isDirect},
                      {"turn_to", Row(Reversed(edge.name))}});
    }
}

void DrawnTown::FillTypes() {
    for (const wchar_t* code : {L"car", L"lorry"})
        Table("route_tr_type").add_row({{"code", code}});
    for (const wchar_t* code : {L"Circle", L"LINK"})
        Table("route_edge_type").add_row({{"code", code}});
    for (const int roadClass : {1, 2}) {
        Table("route_road_class").add_row({{"priority", roadClass}});
        for (const int vehicle : {kCar, kLorry})
            Table("route_def_speed").add_row({{"class", roadClass}, {"tr_type", vehicle}, {"speed", 36 * roadClass}});
    }
}

int DrawnTown::Index(std::string_view edge) const {
    const auto found = std::ranges::find(m_edges, edge, &Edge::name);
    return found == m_edges.end() ? kNoEdge : static_cast<int>(found - m_edges.begin());
}

void DrawnTown::Set(std::string_view roads, const VeskData::named_cell& cell) {
    for (const Edge& edge : m_edges) {
        if (roads.find(edge.name) != roads.npos || roads.find(Reversed(edge.name)) != roads.npos)
            Table("route_edge").set(Row(edge.name), cell);
    }
}

int DrawnTown::AddSchedule(std::wstring_view xml) {
    return static_cast<int>(Table("route_time_table").add_row({{"data", xml}}));
}

void DrawnTown::Limit(std::string_view edge, int speed, int schedule, int vehicle) {
    const auto row = Table("route_speed").add_row({{"speed", speed}, {"tr_type", vehicle}, {"time", schedule}});
    Table("route_edge_speed").add_row({{"edge", Row(edge)}, {"speed", row}});
}

void DrawnTown::Ban(std::string_view turn, int schedule, int vehicle) {
    Table("route_turn_restriction")
        .add_row(
            {{"from", Row(turn.substr(0, 2))}, {"to", Row(turn.substr(1))}, {"tr_type", vehicle}, {"time", schedule}});
}

tagGeoPoint DrawnTown::At(std::string_view edge, double fraction) const {
    const tagGeoPoint start = m_junctions.at(edge[0]);
    const tagGeoPoint along = PointSub(m_junctions.at(edge[1]), start);
    const double toTheRight = (m_yAxis == kYAxisUp ? kKerbDistance : -kKerbDistance) / PointLength(along);
    return PointAdd(PointAdd(start, PointScale(along, fraction)), PointScale(PointPerp(along), toTheRight));
}

std::vector<std::uint8_t> DrawnTown::MapBytes() const {
    jqcmp::JQTableWriter layer("UMLRROAD", {{"OID", jqcmp::kFieldOid}, {"SHAPE", jqcmp::kFieldShape}});
    int oid = 0;
    for (const std::string& road : m_roads)
        layer.AddRow({++oid, GeoObject({kPartPolyline, {m_junctions.at(road[0]), m_junctions.at(road[1])}})});
    jqcmp::JQDatabaseWriter map;
    map.AddTable(layer);
    return map.Finish();
}

jqcmp::JQDBTable* DrawnTown::Layer() {
    if (!m_map.IsOpen())
        m_map.OpenFromMemory(MapBytes());
    return m_map.FindTable("UMLRROAD");
}

CarRoutingEngine& DrawnTown::Router() {
    if (m_router)
        return *m_router;
    m_router = std::make_unique<CarRoutingEngine>(m_yAxis, File(), Layer());
    m_router->SetErrorHandler([this](const std::wstring& message) { errors.push_back(message); });
    m_router->SetMetric(kMetricTime);
    m_router->SetDepartureTime(LocalTime("2011-11-28 12:00"));
    return *m_router;
}

void DrawnTown::SetPoints(const std::vector<tagGeoPoint>& points) {
    const int count = static_cast<int>(points.size());
    Router().ResetRoutePoints();
    Router().SetStartPoint(points.front(), L"start", 1);
    for (int number = 2; number < count; ++number)
        Router().InsertRoutePoint(points[number - 1], L"stop", number);
    Router().SetFinishPoint(points.back(), L"finish", count);
    Router().SetPriorities(nullptr);
    Router().UpdatePriorityStops();
}

std::string DrawnTown::Drive(const std::vector<tagGeoPoint>& points) {
    SetPoints(points);
    return Router().Calculate() ? Driven() : "no route";
}

std::string DrawnTown::Driven() {
    std::string edges;
    Router().GetRoute()->ForEach([&](const DirectionItemPtr& item) {
        for (int index = 0; index < item->GetRouteItemCount(); ++index) {
            if (const auto segment = std::dynamic_pointer_cast<IRouteSegment>(item->GetRouteItem(index)))
                Append(edges, " ", NameOf(segment->GetEdgeIndex()));
        }
    });
    return edges;
}

std::string DrawnTown::Directions() {
    std::string directions;
    Router().GetRoute()->ForEach([&](const DirectionItemPtr& item) {
        Append(directions, ", ", item->GetInstruction() ? InstructionCode(*item->GetInstruction()) : "stop");
    });
    return directions;
}

} // namespace VeskRouting
