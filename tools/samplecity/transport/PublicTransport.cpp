#include "tools/samplecity/transport/PublicTransport.h"

#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/geometry/Grid.h"
#include "tools/samplecity/transport/TrafficRules.h"
#include "tools/samplecity/words/PlaceWords.h"

#include <map>
#include <queue>

namespace SampleCity {
namespace {

constexpr double kStopSpacing = 300;
constexpr double kClusterRadius = 250;
constexpr double kLongestWalk = 400;
constexpr double kWalkingSpeed = 1.2;
constexpr double kDwellSeconds = 20;

struct Service {
    RouteType type;
    /// Metres a second.
    double speed;
    std::uint32_t headwayMinutes;
};

/// The routes take these in turn.
constexpr Service kRoadServices[] = {{RouteType::Bus, 7, 10},
                                     {RouteType::Trolleybus, 6, 8},
                                     {RouteType::Minibus, 9, 5},
                                     {RouteType::Bus, 7, 14},
                                     {RouteType::Tram, 5.5, 9}};
constexpr Service kMetroService = {RouteType::Metro, 12, 4};
constexpr Service kTrainService = {RouteType::Train, 16, 40};

std::uint32_t SecondsFor(const Path& ride, const Service& service) {
    return static_cast<std::uint32_t>(Length(ride) / service.speed + kDwellSeconds);
}

Index SettlementAt(const StreetPlan& plan, const Profile& profile, Vec place) {
    return Distance(place, plan.centres[1]) < 2 * profile.satelliteRadius ? 1 : 0;
}

/// Runs routes over the roads. A stop lies in the middle of a road, and comes to be when a route first passes it.
class RoadRoutes {
public:
    RoadRoutes(City& city, const StreetPlan& plan, const Profile& profile, Random& random)
        : m_city(city), m_transit(city.transit), m_edges(city.traffic.edges), m_plan(plan), m_profile(profile),
          m_random(random), m_firstEdges(FirstEdges(m_edges)), m_siteOfRoad(city.roads.size(), kNone),
          m_routesOnRoad(city.roads.size()), m_platformOfEdge(m_edges.size(), kNone) {
        ChooseSites();
    }

    void AddRoutes() {
        // The first goes to the small town.
        AddRoute(StopRoadNear(m_plan.centres[0]), StopRoadNear(m_plan.centres[1]), kRoadServices[0], L"101", 1);
        for (std::uint32_t number = 1; number < m_profile.routes; ++number) {
            const Index from = ChooseTerminus(nullptr);
            const Index to = ChooseTerminus(&m_sites[m_siteOfRoad[from]].place);
            AddRoute(from, to, kRoadServices[number % std::size(kRoadServices)],
                     std::to_wstring(number < 101 ? number : number + 1) + (m_random.Chance(0.08) ? L"к" : L""), 0);
        }
        AddRing(L"А", TripType::ClosedRing, 0.7);
        AddRing(L"Б", TripType::EndlessRing, -0.5);

        Trip& toSmallTown = m_transit.routes.front().trips.front();
        toSmallTown[toSmallTown.size() / 2].setsDownOnly = true;
    }

private:
    struct StopSite {
        Index road;
        Vec place;
        Index station = kNone;
    };

    void ChooseSites() {
        constexpr double kShortestRoad = 50;
        Grid<Vec> taken(kStopSpacing);
        for (Index index = 0; index < m_city.roads.size(); ++index) {
            const Road& road = m_city.roads[index];
            if (road.roadClass > RoadClass::MainStreet || road.kind != RoadKind::Plain || road.bridge)
                continue;
            const Ruler ruler(ToPath(road.line));
            const Vec place = ruler.At(ruler.Length() / 2);
            bool hasRoom = ruler.Length() > kShortestRoad;
            taken.Visit(place, kStopSpacing, [&](Vec other) { hasRoom &= Distance(place, other) > kStopSpacing; });
            if (!hasRoom)
                continue;
            taken.Add(place, place);
            m_siteOfRoad[index] = m_sites.size();
            if (road.opposite != kNone)
                m_siteOfRoad[road.opposite] = m_sites.size();
            m_sites.push_back({index, place});
        }
    }

    Index StopRoadNear(Vec place) const {
        return std::ranges::min(m_sites, {}, [&](const StopSite& site) { return Distance(site.place, place); }).road;
    }

    /// Prefers a place without a route so far, and a good ride away from the other end.
    Index ChooseTerminus(const Vec* otherEnd) {
        constexpr int kCandidates = 12;
        const double goodRide = std::min(1.6 * m_profile.radius, 12'000.0);
        const auto drawback = [&](const StopSite& site) {
            return (SettlementAt(m_plan, m_profile, site.place) != 0 ? 10 : 0) + (site.station != kNone ? 0.2 : 0) +
                   (otherEnd ? std::abs(Distance(site.place, *otherEnd) / goodRide - 1) : 0);
        };
        const StopSite* best = &m_random.Pick(m_sites);
        for (int i = 1; i < kCandidates; ++i) {
            if (const StopSite& site = m_random.Pick(m_sites); drawback(site) < drawback(*best))
                best = &site;
        }
        return best->road;
    }

    /// Routes keep to the major roads, and rather to those that have few routes.
    double CostOf(const Edge& edge) const {
        const bool isMajor = m_city.roads[edge.road].roadClass <= RoadClass::MainStreet;
        return edge.length * (isMajor ? 1 + 0.15 * std::min(m_routesOnRoad[edge.road], 4u) : 8);
    }

    /// The edges from one road to another, both included. An edge that is given fixes the direction on its road.
    std::vector<Index> FindWay(Index fromRoad, Index toRoad, Index firstEdge = kNone, Index lastEdge = kNone) const {
        using Entry = std::tuple<double, Index, Index>;
        std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
        const auto isOn = [&](Index edge, Index road) {
            return m_edges[edge].road == road || m_edges[edge].road == m_city.roads[road].opposite;
        };
        for (Index edge = 0; edge < m_edges.size(); ++edge) {
            if (firstEdge == kNone ? isOn(edge, fromRoad) : edge == firstEdge)
                open.emplace(0, edge, edge);
        }
        std::vector<Index> previous(m_edges.size(), kNone);
        std::vector<bool> passed(m_firstEdges.size());
        while (!open.empty()) {
            const auto [cost, edge, before] = open.top();
            open.pop();
            previous[edge] = before;
            if (lastEdge == kNone ? isOn(edge, toRoad) : edge == lastEdge)
                return WayTo(edge, previous);
            const Index junction = m_edges[edge].to;
            if (passed[junction])
                continue;
            passed[junction] = true;
            for (Index next = m_firstEdges[junction]; next < m_firstEdges[junction + 1]; ++next) {
                if (!isOn(next, fromRoad) && (!passed[m_edges[next].to] || isOn(next, toRoad)))
                    open.emplace(cost + CostOf(m_edges[next]), next, edge);
            }
        }
        return {};
    }

    static std::vector<Index> WayTo(Index edge, const std::vector<Index>& previous) {
        std::vector<Index> way{edge};
        while (previous[way.back()] != way.back())
            way.push_back(previous[way.back()]);
        std::ranges::reverse(way);
        return way;
    }

    /// A stop is named after a street that it is about to cross, or else after its own.
    Index NamesakeOf(Index road) const {
        const Road& own = m_city.roads[road];
        for (const Index junction : {own.to, own.from}) {
            for (Index edge = m_firstEdges[junction]; edge < m_firstEdges[junction + 1]; ++edge) {
                const Index street = m_city.roads[m_edges[edge].road].street;
                if (street != kNone && street != own.street)
                    return street;
            }
        }
        return own.street;
    }

    Index PlatformOn(Index edge, const Ruler& ruler) {
        constexpr double kKerb = 2;
        if (m_platformOfEdge[edge] != kNone)
            return m_platformOfEdge[edge];
        StopSite& site = m_sites[m_siteOfRoad[m_edges[edge].road]];
        if (site.station == kNone) {
            site.station = m_transit.stations.size();
            Station& station = m_transit.stations.emplace_back();
            station.name = Capitalised(m_city.streets[NamesakeOf(site.road)].name);
            station.settlement = SettlementAt(m_plan, m_profile, site.place);
        }
        const double middle = ruler.Length() / 2;
        const double aside = RoadWidth(m_city.roads[site.road].roadClass) / kCentimetresPerMetre / 2 + kKerb;
        const Vec place = ruler.At(middle) + Right(ruler.DirectionAt(middle)) * aside;
        m_transit.platforms.push_back({Layer::Stops, site.station, ToPoint(place)});
        return m_platformOfEdge[edge] = m_transit.platforms.size() - 1;
    }

    /// Routes that go the same way between two stops share the ride.
    Index RideAlong(const std::vector<Index>& edges, const Path& path) {
        const auto [ride, isNew] = m_rides.try_emplace(edges, m_transit.rides.size());
        if (isNew)
            m_transit.rides.push_back({ToLine(path)});
        return ride->second;
    }

    Trip MakeTrip(const std::vector<Index>& way, const Service& service) {
        Trip trip;
        Path ride;
        std::vector<Index> rideEdges;
        for (const Index edge : way) {
            const Path line = ToPath(m_city.roads[m_edges[edge].road].line);
            const Ruler ruler(m_edges[edge].direct ? line : Reversed(line));
            const bool hasStop = m_siteOfRoad[m_edges[edge].road] != kNone;
            Continue(ride, ruler.Between(0, hasStop ? ruler.Length() / 2 : ruler.Length()));
            rideEdges.push_back(edge);
            if (!hasStop)
                continue;
            if (!trip.empty())
                trip.back().ride = RideAlong(rideEdges, ride);
            trip.push_back({PlatformOn(edge, ruler), trip.empty() ? 0 : SecondsFor(ride, service)});
            ride = ruler.Between(ruler.Length() / 2, ruler.Length());
            rideEdges = {edge};
        }
        return trip;
    }

    void AddRoute(Index from, Index to, const Service& service, std::wstring name, Index settlement) {
        const std::vector<Index> there = FindWay(from, to);
        const std::vector<Index> back = FindWay(to, from);
        if (there.size() < 2 || back.size() < 2)
            return;
        m_transit.routes.push_back({std::move(name),
                                    service.type,
                                    settlement,
                                    service.headwayMinutes * 60,
                                    {MakeTrip(there, service), MakeTrip(back, service)}});
        for (const Index edge : there)
            ++m_routesOnRoad[m_edges[edge].road];
    }

    /// Through four stops around the centre, that share of the city's radius away; clockwise when it is negative.
    std::vector<Index> FindWayRound(double share) const {
        const double reach = share * m_profile.radius;
        std::vector<Index> roads;
        for (const Vec offset : {Vec{reach, 0}, Vec{0, std::abs(reach)}, Vec{-reach, 0}, Vec{0, -std::abs(reach)}}) {
            if (const Index road = StopRoadNear(m_plan.centres[0] + offset); std::ranges::count(roads, road) == 0)
                roads.push_back(road);
        }

        std::vector<Index> way;
        for (std::size_t i = 0; roads.size() > 2 && i < roads.size(); ++i) {
            const std::size_t next = (i + 1) % roads.size();
            const auto leg =
                FindWay(roads[i], roads[next], i == 0 ? kNone : way.back(), next == 0 ? way.front() : kNone);
            if (leg.size() < 2)
                return {};
            way.insert(way.end(), leg.begin() + (i != 0), leg.end());
        }
        return way;
    }

    void AddRing(std::wstring name, TripType type, double share) {
        const Service& service = kRoadServices[0];
        // The few stops of a town do not always make a ring.
        std::vector<Index> way;
        for (double tried = share; way.empty() && std::abs(tried) < 2; tried *= 1.1)
            way = FindWayRound(tried);
        Trip trip = MakeTrip(way, service);
        if (trip.empty())
            return;
        if (type == TripType::EndlessRing) {
            trip.front().seconds = trip.back().seconds;
            trip.pop_back();
        }
        m_transit.routes.push_back({std::move(name), service.type, 0, service.headwayMinutes * 60, {trip}, type});
    }

    City& m_city;
    Transit& m_transit;
    const std::vector<Edge>& m_edges;
    const StreetPlan& m_plan;
    const Profile& m_profile;
    Random& m_random;
    std::vector<Index> m_firstEdges;
    std::vector<StopSite> m_sites;
    std::vector<Index> m_siteOfRoad;
    std::vector<unsigned> m_routesOnRoad;
    std::vector<Index> m_platformOfEdge;
    std::map<std::vector<Index>, Index> m_rides;
};

/// How far along the railway it comes nearest to a place.
double NearestOnRailway(const Ruler& railway, Vec place) {
    constexpr double kStep = 20;
    double best = 0;
    for (double along = 0; along < railway.Length(); along += kStep) {
        if (Distance(railway.At(along), place) < Distance(railway.At(best), place))
            best = along;
    }
    return best;
}

/// Adds the stations from north to south and returns how far along the railway they lie.
std::vector<double> AddRailwayStations(City& city, const Ruler& railway, const StreetPlan& plan,
                                       const Profile& profile) {
    const double spacing = std::min(0.8 * profile.radius, 2500.0);
    const double main = NearestOnRailway(railway, plan.centres[0]);
    const double last = NearestOnRailway(railway, plan.centres[1]);
    std::vector<double> places;
    const auto add = [&](double along, std::wstring name, std::vector<std::wstring> aliases, Index settlement) {
        const Index station = city.transit.stations.size();
        city.transit.stations.push_back({std::move(name), std::move(aliases), StationType::Railway, settlement});
        city.transit.platforms.push_back({Layer::RailwayStations, station, ToPoint(railway.At(along))});
        places.push_back(along);
    };
    const int each = static_cast<int>(profile.radius / spacing);
    for (int i = -each; i <= each; ++i) {
        const double along = main + i * spacing;
        if (i == 0)
            add(along, Concat({profile.name, L"-Главный"}), {L"Вокзал", L"Железнодорожный вокзал"}, 0);
        else if (along > 0 && along < last - spacing / 2)
            add(along, Inflect(kPleasantAdjectives[places.size() * 3], Gender::Feminine), {}, 0);
    }
    add(last, std::wstring(kSatelliteName), {}, 1);
    return places;
}

/// Over platforms that follow each other from the first, and the ways between them.
std::vector<Trip> ThereAndBack(Transit& transit, Index first, const std::vector<Path>& ways, const Service& service) {
    const Index count = ways.size();
    std::vector<Trip> trips;
    for (const bool there : {true, false}) {
        Trip& trip = trips.emplace_back(Trip{{there ? first : first + count}});
        for (Index step = 0; step < count; ++step) {
            const Path ride = there ? ways[step] : Reversed(ways[count - 1 - step]);
            trip.back().ride = transit.rides.size();
            transit.rides.push_back({ToLine(ride)});
            trip.push_back({there ? first + step + 1 : first + count - 1 - step, SecondsFor(ride, service)});
        }
    }
    return trips;
}

/// Each station lies beside the stop that is nearest to its place on a straight line through the centre.
void AddMetroLine(Transit& transit, std::wstring name, Vec centre, Vec towardsEnd, const std::vector<Vec>& stops) {
    constexpr double kSpacing = 1300, kBesideStop = 45;
    const double reach = Distance({}, towardsEnd);
    const int each = static_cast<int>(reach / kSpacing);
    const Index first = transit.platforms.size();

    Path places;
    std::vector<Path> ways;
    for (int i = -each; i <= each; ++i) {
        const Vec wanted = centre + towardsEnd * (i * kSpacing / reach);
        const Vec place = std::ranges::min(stops, {}, [&](Vec stop) { return Distance(stop, wanted); }) +
                          towardsEnd * (kBesideStop / reach);
        if (!places.empty() && Distance(places.back(), place) < kLongestWalk)
            continue;
        if (!places.empty())
            ways.push_back({places.back(), place});
        places.push_back(place);

        const auto number = std::ranges::count(transit.stations, StationType::Metro, &Station::type);
        const auto adjective = kStreetAdjectives[(2 + 3 * number) % kStreetAdjectives.size()];
        transit.platforms.push_back({Layer::Stops, static_cast<Index>(transit.stations.size()), ToPoint(place)});
        const std::wstring title = Inflect(adjective, Gender::Feminine);
        transit.stations.push_back({title, {L"метро " + title}, StationType::Metro});
    }
    transit.routes.push_back({std::move(name), kMetroService.type, 0, kMetroService.headwayMinutes * 60,
                              ThereAndBack(transit, first, ways, kMetroService)});
}

/// Two lines that cross at the centre. A town has none.
void AddMetro(Transit& transit, const StreetPlan& plan, const Profile& profile) {
    constexpr double kLeastRadius = 3000;
    if (profile.radius < kLeastRadius)
        return;

    std::vector<Vec> stops;
    for (const Platform& platform : transit.platforms)
        stops.push_back(ToVec(platform.position));
    AddMetroLine(transit, L"Красная линия", plan.centres[0], Vec{0.25, 0.8} * profile.radius, stops);
    AddMetroLine(transit, L"Синяя линия", plan.centres[0], Vec{0.8, -0.25} * profile.radius, stops);
}

void AddTrain(City& city, const StreetPlan& plan, const Profile& profile) {
    Transit& transit = city.transit;
    const Ruler railway(plan.railway);
    const Index first = transit.platforms.size();
    const std::vector<double> places = AddRailwayStations(city, railway, plan, profile);
    const std::wstring name =
        Concat({transit.stations[transit.platforms[first].station].name, L" – ", transit.stations.back().name});
    std::vector<Path> ways;
    for (std::size_t stop = 1; stop < places.size(); ++stop)
        ways.push_back(railway.Between(places[stop - 1], places[stop]));
    transit.routes.push_back({name, kTrainService.type, 0, kTrainService.headwayMinutes * 60,
                              ThereAndBack(transit, first, ways, kTrainService)});
}

/// Orders the stations by name, but each railway station with the stops beside it, and the platforms by station.
void ArrangeStations(Transit& transit) {
    const auto renumber = [&](const std::vector<Index>& moved) {
        for (Platform& platform : transit.platforms)
            platform.station = moved[platform.station];
    };
    renumber(SortByName(transit.stations));
    for (Index station = 0; station < transit.stations.size(); ++station)
        transit.stations[station].cluster = RowOf(station);
    for (const Platform& rail : transit.platforms) {
        if (rail.layer != Layer::RailwayStations)
            continue;
        for (const Platform& stop : transit.platforms) {
            if (Distance(ToVec(rail.position), ToVec(stop.position)) < kClusterRadius)
                transit.stations[stop.station].cluster = transit.stations[rail.station].cluster;
        }
    }
    renumber(SortTracked(transit.stations, [](const Station& a, const Station& b) { return a.cluster < b.cluster; }));

    const auto moved =
        SortTracked(transit.platforms, [](const Platform& a, const Platform& b) { return a.station < b.station; });
    for (Route& route : transit.routes) {
        for (Trip& trip : route.trips) {
            for (TripStop& stop : trip)
                stop.platform = moved[stop.platform];
        }
    }
}

void AddCrossings(Transit& transit) {
    const auto placeOf = [&](Index platform) { return ToVec(transit.platforms[platform].position); };
    Grid<Index> platforms(kLongestWalk);
    for (Index platform = 0; platform < transit.platforms.size(); ++platform)
        platforms.Add(platform, placeOf(platform));
    for (Index from = 0; from < transit.platforms.size(); ++from) {
        platforms.Visit(placeOf(from), kLongestWalk, [&](Index to) {
            const double distance = Distance(placeOf(from), placeOf(to));
            if (to != from && distance < kLongestWalk)
                transit.crossings.push_back(
                    {from, to, static_cast<std::uint32_t>(std::ceil(distance / kWalkingSpeed))});
        });
    }
}

} // namespace

void AddPublicTransport(City& city, const StreetPlan& plan, const Profile& profile, Random& random) {
    RoadRoutes(city, plan, profile, random).AddRoutes();
    AddMetro(city.transit, plan, profile);
    AddTrain(city, plan, profile);
    std::ranges::stable_sort(city.transit.routes, {}, &Route::type);
    ArrangeStations(city.transit);
    AddCrossings(city.transit);
}

} // namespace SampleCity
