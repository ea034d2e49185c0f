#pragma once

#include "data/testing/TestCity.h"
#include "map/engine/data/JQDatabase.h"
#include "routing/car/CarRoutingEngine.h"
#include "routing/car/NetworkManager.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace VeskRouting {

/// A town for tests, drawn in characters of 100 metres each. North is up.
///
///     A---B->-C      Capitals are junctions. - | / \ are streets (36 km/h, so 10 seconds for a character), and = ! are
///     |   !          avenues (72 km/h). An arrow makes a road one-way. All roads in line are one street.
///     D===E
///
/// An edge is named by its junctions: "AB". Change the town first; the first call of Router opens it.
class DrawnTown {
public:
    static constexpr int kCell = 10000;
    static constexpr int kCar = 1;
    static constexpr int kLorry = 2;

    /// With another axis code the map's y axis points south.
    explicit DrawnTown(std::string_view drawing, int yAxis = kYAxisUp);

    VeskData::table_content& Table(std::string_view name) { return m_city.Table(name); }
    VeskData::data_file_content& Content() { return m_city.content; }
    int Index(std::string_view edge) const;
    int Row(std::string_view edge) const { return Index(edge) + 1; }

    /// Sets a column for the roads, such as "AB BC", in both directions.
    void Set(std::string_view roads, const VeskData::named_cell& cell);
    void MakeRoundabout(std::string_view roads) { Set(roads, {"type", 1}); }
    void MakeLinks(std::string_view roads) { Set(roads, {"type", 2}); }
    /// Returns its row.
    int AddSchedule(std::wstring_view xml);
    /// Call it in the order of the edges.
    void Limit(std::string_view edge, int speed, int schedule = 0, int vehicle = 0);
    /// "ABC" forbids the turn from AB into BC.
    void Ban(std::string_view turn, int schedule = 0, int vehicle = 0);

    /// A point just right of the edge.
    tagGeoPoint At(std::string_view edge, double fraction = 0.5) const;

    std::vector<std::uint8_t> MapBytes() const;
    jqMap::jqcmp::JQDBTable* Layer();
    VeskData::vesk_data_file& File() { return m_city.File(); }
    /// Set to the fastest route on a Monday at noon. What it would show in a message box goes to `errors`.
    CarRoutingEngine& Router();
    NetworkSchema& Schema() { return *Router().GetNetworkManager().GetSchema(); }

    /// Sets the route points, with their numbers from 1 as tags.
    void SetPoints(const std::vector<tagGeoPoint>& points);
    /// The edges driven between the points, or "no route".
    std::string Drive(const std::vector<tagGeoPoint>& points);
    std::string Drive(std::string_view from, std::string_view to) { return Drive({At(from), At(to)}); }

    /// Of the router's route: "AB BC", and "stop, begin east, cross left, stop".
    std::string Driven();
    std::string Directions();
    int Seconds() { return Router().GetRoute()->GetTotal(kMetricTime); }
    std::string NameOf(int edge) const { return edge == kNoEdge ? "none" : m_edges.at(edge).name; }

    std::vector<std::wstring> errors;

private:
    struct Edge {
        std::string name;
        int road;
        bool isDirect;
        bool isAvenue;
        int street;
    };

    char CharacterAt(int column, int line) const;
    void FollowRoad(int column, int line, int right, int down);
    void FillEdges();
    void FillTypes();

    int m_yAxis;
    std::vector<std::string> m_lines;
    std::map<char, tagGeoPoint> m_junctions;
    std::map<std::tuple<int, int, int>, int> m_streets;
    std::vector<std::string> m_roads;
    std::vector<Edge> m_edges;
    VeskData::TestCity m_city;
    jqMap::jqcmp::JQDatabase m_map;
    std::unique_ptr<CarRoutingEngine> m_router;
};

/// From "2011-11-28 08:30".
std::tm LocalTime(const char* text);

} // namespace VeskRouting
