#include "tools/samplecity/model/City.h"

#include "testing/Damage.h"
#include "tools/samplecity/geometry/Grid.h"
#include "tools/samplecity/transport/TrafficRules.h"

#include <gtest/gtest.h>
#include <map>
#include <set>

namespace SampleCity {
namespace {

/// Checks a few towns, or as many as VESK_DAMAGE_ROUNDS asks for, one with real names, and one city.
void ForCities(void (*check)(const City&)) {
    for (std::uint32_t seed = 1; seed <= static_cast<std::uint32_t>(Testing::DamageRounds(4)); ++seed) {
        SCOPED_TRACE("town " + std::to_string(seed));
        check(MakeCity(Size::Town, seed));
    }
    check(MakeCity(Size::Town, 1, 0, {}, true));
    static const City city = MakeCity(Size::City, 1);
    check(city);
}

struct Segment {
    Vec from;
    Vec to;
    ObjectId owner;
    /// Half of a road's width.
    double margin;
};

bool Crosses(const Segment& a, const Segment& b) {
    const auto straddles = [](const Segment& line, const Segment& other) {
        const Vec along = line.to - line.from;
        return Cross(along, other.from - line.from) * Cross(along, other.to - line.from) < 0;
    };
    return straddles(a, b) && straddles(b, a);
}

double Gap(const Segment& a, const Segment& b) {
    const auto to = [](Vec point, const Segment& line) { return Distance(point, Nearest(point, line.from, line.to)); };
    return Crosses(a, b) ? 0 : std::min({to(a.from, b), to(a.to, b), to(b.from, a), to(b.to, a)});
}

class Segments {
public:
    /// Counts the segments of others that `clashes` with the path's, then adds the path.
    int Add(const Path& path, ObjectId owner, double margin, auto&& clashes) {
        int count = 0;
        for (std::size_t i = 1; i < path.size(); ++i) {
            const Segment segment{path[i - 1], path[i], owner, margin};
            m_grid.Visit(Mix(segment.from, segment.to, 0.5), Distance(segment.from, segment.to) / 2,
                         [&](const Segment& other) { count += other.owner != owner && clashes(segment, other); });
            m_grid.Add(segment, segment.from, segment.to, margin);
        }
        return count;
    }

private:
    Grid<Segment> m_grid{40};
};

bool IsIn(const Polygon& polygon, Point point) {
    const auto holds = [&](const Line& ring) { return Contains(ToPath(ring), ToVec(point)); };
    return holds(polygon.outer) && std::ranges::none_of(polygon.holes, holds);
}

/// The junctions that can be reached from one.
std::set<Index> Reach(const std::vector<Edge>& edges, Index start) {
    const std::vector<Index> firstEdges = FirstEdges(edges);
    std::set<Index> reached{start};
    for (std::vector<Index> open{start}; !open.empty();) {
        const Index junction = open.back();
        open.pop_back();
        for (Index edge = firstEdges[junction]; edge < firstEdges[junction + 1]; ++edge) {
            if (reached.insert(edges[edge].to).second)
                open.push_back(edges[edge].to);
        }
    }
    return reached;
}

TEST(CityTest, RoadsMeetOnlyAtJunctions) {
    ForCities([](const City& city) {
        Segments segments;
        std::map<Index, Point> junctions;
        for (const Road& road : city.roads) {
            EXPECT_EQ(segments.Add(ToPath(road.line), road.oid, 0, Crosses), 0) << road.oid;
            EXPECT_EQ(junctions.emplace(road.from, road.line.front()).first->second, road.line.front());
            EXPECT_EQ(junctions.emplace(road.to, road.line.back()).first->second, road.line.back());
            EXPECT_EQ(std::ranges::adjacent_find(road.line), road.line.end());
            EXPECT_NE(road.from, road.to);
        }
    });
}

TEST(CityTest, BuildingsKeepClearOfEachOtherOfRoadsAndOfWater) {
    ForCities([](const City& city) {
        Segments segments;
        const auto never = [](const Segment&, const Segment&) { return false; };
        for (const Road& road : city.roads)
            segments.Add(ToPath(road.line), road.oid, RoadWidth(road.roadClass) / 2 / kCentimetresPerMetre + 2.9,
                         never);
        const auto touches = [](const Segment& wall, const Segment& other) { return Gap(wall, other) <= other.margin; };
        Grid<const Building*> buildings(100);
        for (const Building& building : city.buildings) {
            EXPECT_EQ(segments.Add(Closed(ToPath(building.shape.outer)), city.roads.size() + building.oid, 0, touches),
                      0)
                << building.oid;
            EXPECT_TRUE(IsIn(building.shape, building.centre)) << building.oid;
            buildings.Add(&building, ToVec(building.centre));
        }
        for (const Area& area : city.areas) {
            if (area.cover != Cover::Water)
                continue;
            const Path shore = Closed(ToPath(area.shape.outer));
            const Ruler ruler(shore);
            for (double along = 0; along < ruler.Length(); along += 100) {
                buildings.Visit(ruler.At(along), 100, [&](const Building* building) {
                    EXPECT_FALSE(IsIn(area.shape, building->centre)) << building->oid;
                });
            }
        }
    });
}

TEST(CityTest, OneCanDriveEverywhereAndBackButToTheIsland) {
    ForCities([](const City& city) {
        std::vector<Edge> edges = city.traffic.edges;
        ASSERT_TRUE(std::ranges::is_sorted(edges, {}, &Edge::from));
        const std::set<Index> there = Reach(edges, city.roads.front().from);
        const std::size_t islandJunctions = 3;
        EXPECT_EQ(there.size() + islandJunctions, FirstEdges(edges).size() - 1);

        for (Edge& edge : edges)
            std::swap(edge.from, edge.to);
        std::ranges::sort(edges, {}, &Edge::from);
        EXPECT_EQ(Reach(edges, city.roads.front().from), there);
    });
}

TEST(CityTest, EdgesFollowTheirRoads) {
    ForCities([](const City& city) {
        const std::vector<Edge>& edges = city.traffic.edges;
        for (Index index = 0; index < edges.size(); ++index) {
            const Edge& edge = edges[index];
            const Road& road = city.roads[edge.road];
            EXPECT_EQ(edge.from, edge.direct ? road.from : road.to);
            EXPECT_NEAR(edge.length, Length(ToPath(road.line)) * kCentimetresPerMetre + 0.5, 0.501);
            EXPECT_TRUE(road.oneWay ? edge.direct && edge.reverse == kNone : edges[edge.reverse].reverse == index);
        }
        for (const TurnBan& ban : city.traffic.bans)
            EXPECT_EQ(edges[ban.from].to, edges[ban.to].from);
    });
}

TEST(CityTest, HasEveryKindOfRoadAndGround) {
    ForCities([](const City& city) {
        const auto has = [&](auto&& test) { return std::ranges::any_of(city.roads, test); };
        EXPECT_TRUE(has([](const Road& road) { return road.kind == RoadKind::Roundabout; }));
        EXPECT_TRUE(has([](const Road& road) { return road.kind == RoadKind::Link; }));
        EXPECT_TRUE(has([](const Road& road) { return road.opposite != kNone; }));
        EXPECT_TRUE(has([](const Road& road) { return road.bridge; }));
        EXPECT_TRUE(has(
            [](const Road& road) { return road.oneWay && road.kind == RoadKind::Plain && road.opposite == kNone; }));
        EXPECT_TRUE(has([](const Road& road) { return road.roadClass == RoadClass::Highway; }));
        for (const Cover cover :
             {Cover::Centre, Cover::Estate, Cover::Cottages, Cover::Industry, Cover::Park, Cover::Square})
            EXPECT_NE(std::ranges::count(city.areas, cover, &Area::cover), 0) << static_cast<int>(cover);
    });
}

TEST(CityTest, RoundaboutsAreDrivenAnticlockwise) {
    for (const Road& road : MakeCity(Size::Town, 1).roads) {
        const Path arc = ToPath(road.line);
        if (road.kind == RoadKind::Roundabout && arc.size() > 2) {
            EXPECT_LT(Cross(arc[1] - arc[0], arc[2] - arc[1]), 0);
        }
    }
}

TEST(CityTest, AddressesAreDistinct) {
    ForCities([](const City& city) {
        std::set<std::pair<Index, std::wstring>> seen;
        for (const Address& address : city.addresses)
            EXPECT_TRUE(seen.emplace(address.street, address.number).second);
    });
}

TEST(CityTest, HasARingOfEachKind) {
    for (const Size size : {Size::Town, Size::City}) {
        const std::vector<Route> routes = MakeCity(size, 1).transit.routes;
        const auto closed = std::ranges::find(routes, TripType::ClosedRing, &Route::tripType);
        const auto endless = std::ranges::find(routes, TripType::EndlessRing, &Route::tripType);
        ASSERT_TRUE(closed != routes.end() && endless != routes.end());
        EXPECT_EQ(closed->trips[0].front().platform, closed->trips[0].back().platform);
        EXPECT_NE(endless->trips[0].back().ride, kNone);
        EXPECT_NE(endless->trips[0].front().seconds, 0u);
        EXPECT_EQ(std::ranges::count(routes, RouteType::Metro, &Route::type), size == Size::Town ? 0 : 2);
    }
}

TEST(CityTest, RidesLeadFromStopToStop) {
    ForCities([](const City& city) {
        const Transit& transit = city.transit;
        const auto isBeside = [&](Point point, const TripStop& stop) {
            return Distance(ToVec(point), ToVec(transit.platforms[stop.platform].position)) < 15;
        };
        for (const Route& route : transit.routes) {
            for (const Trip& trip : route.trips) {
                ASSERT_GE(trip.size(), 2u);
                for (std::size_t i = 1; i < trip.size(); ++i) {
                    const Line& ride = transit.rides[trip[i - 1].ride].line;
                    EXPECT_TRUE(isBeside(ride.front(), trip[i - 1]) && isBeside(ride.back(), trip[i]));
                }
            }
        }
    });
}

} // namespace
} // namespace SampleCity
