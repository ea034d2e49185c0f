#include "tools/samplecity/layout/Landscape.h"

#include "tools/samplecity/words/PlaceWords.h"

#include <stdexcept>

namespace SampleCity {
namespace {

constexpr double kLakeRadius = 330;
constexpr double kShoreGap = 20;
/// A smaller park is a mere garden.
constexpr double kLeastParkArea = 40'000;

Cover CoverOf(LandUse use) {
    switch (use) {
    case LandUse::Centre: return Cover::Centre;
    case LandUse::Estate: return Cover::Estate;
    case LandUse::Cottages: return Cover::Cottages;
    case LandUse::Industry: return Cover::Industry;
    case LandUse::Park: return Cover::Park;
    case LandUse::Square: return Cover::Square;
    default: return Cover::Lawn;
    }
}

bool IsOpenLand(const StreetPlan& plan, const Quarter& quarter) {
    return quarter.use == LandUse::Countryside && !Contains(plan.riverOutline, quarter.centre);
}

class Landscaper {
public:
    Landscaper(City& city, const StreetPlan& plan, Obstacles& obstacles, Random& random)
        : m_city(city), m_plan(plan), m_obstacles(obstacles), m_random(random) {}

    void AddArea(Cover cover, Polygon shape) { m_city.areas.push_back({cover, std::move(shape)}); }

    void AddTrack(TrackKind kind, const Path& path, std::wstring_view name = {}) {
        m_city.tracks.push_back({kind, std::wstring(name), ToLine(path)});
    }

    void AddLake(const Path& shore, const std::vector<Path>& islands, std::wstring_view noun) {
        AddArea(Cover::Water, ToPolygon(shore, islands));
        AddTerritory(InventName(noun, kPleasantAdjectives), ToPolygon(shore, islands),
                     islands.empty() ? Centroid(shore) : Mix(shore.front(), islands.front().front(), 0.5));
        m_obstacles.Add(Closed(shore), 5);
        m_lakes.push_back(shore);
    }

    void AddBlock(const Block& block) {
        if (block.face != kNone)
            AddArea(CoverOf(block.use), ToPolygon(block.ring));
        if (block.use == LandUse::Square)
            AddTerritory(InventName(L"площадь", kSquareAdjectives), ToPolygon(block.ring), block.centre);
        if (block.use == LandUse::Park)
            AddPark(block);
    }

    void AddIndustrialZone(const Quarter& quarter, const std::vector<Polygon>& outline) {
        AddTerritory(InventName(L"промзона", kIndustryAdjectives), outline.front(), quarter.centre);
    }

    void AddCountryside(const Profile& profile) {
        const double size = profile.quarterSize;
        const double farthest = 1.25 + 2 * size / profile.radius;
        std::vector<Vec> sites;
        for (const Quarter& quarter : m_plan.quarters) {
            const bool isNear = quarter.remoteness < farthest || Distance(quarter.centre, m_plan.centres[1]) < 3 * size;
            if (isNear && IsOpenLand(m_plan, quarter))
                sites.push_back(quarter.centre);
        }
        for (const Vec site : sites) {
            const double radius = size * m_random.Uniform(0.25, 0.7);
            if (m_random.Chance(0.04) && IsDry(site, radius))
                AddLake(m_obstacles.GrowPatch(site, radius, kShoreGap, m_random), {}, L"озеро");
        }
        const Wave eastward(7 * size, m_random);
        const Wave southward(8 * size, m_random);
        for (const Vec site : sites) {
            const double density = eastward.At(site.x) + southward.At(site.y) + m_random.Uniform(-0.4, 0.4);
            if (density > 0 && IsDry(site, 4 * kShoreGap))
                AddArea(Cover::Wood,
                        ToPolygon(m_obstacles.GrowPatch(site, size * (0.6 + density / 3), kShoreGap, m_random)));
        }
    }

private:
    bool IsDry(Vec place, double radius) const {
        return m_obstacles.IsFree(place, radius) &&
               std::ranges::none_of(m_lakes, [&](const Path& shore) { return Contains(shore, place); });
    }

    std::wstring InventName(std::wstring_view noun, const WordList& adjectives) {
        const Gender gender = noun == L"площадь" ? Gender::Feminine : GenderOf(noun);
        return m_names.Unique([&](unsigned attempt) {
            if (attempt > 4 && gender != Gender::Neuter && noun != L"промзона" && m_random.Chance(0.5))
                return Concat({noun, L" ", m_random.Pick(kSurnames), L"а"});
            const WordList& choice = attempt > 8 ? kStreetAdjectives : adjectives;
            const std::wstring modifier = attempt > 12 ? Inflect(m_random.Pick(kStreetModifiers), gender) + L' ' : L"";
            return Concat({modifier, Inflect(m_random.Pick(choice), gender), L" ", noun});
        });
    }

    void AddTerritory(std::wstring name, Polygon shape, Vec centre) {
        Region territory{std::move(name), {}, 0, {std::move(shape)}, ToPoint(centre)};
        if (territory.name.ends_with(L"парк"))
            territory.aliases.push_back(Concat({territory.name, L" культуры и отдыха"}));
        m_city.territories.push_back(std::move(territory));
    }

    /// A walk goes round the pond, or round the middle, and paths lead to it from the streets.
    void AddPark(const Block& block) {
        const double area = SignedArea(block.ring);
        const bool isLarge = area > kLeastParkArea;
        AddTerritory(InventName(isLarge ? L"парк" : L"сквер", kPleasantAdjectives), ToPolygon(block.ring),
                     block.centre);
        const Path walk = m_obstacles.GrowPatch(block.centre, std::sqrt(area) * (isLarge ? 0.3 : 0.15), 8, m_random);
        AddTrack(TrackKind::Footpath, Closed(walk));
        const std::size_t gates = isLarge ? 6 : 4;
        for (std::size_t gate = 0; gate < gates; ++gate) {
            const Vec from = block.ring[gate * block.ring.size() / gates];
            AddTrack(TrackKind::Footpath,
                     {from, std::ranges::min(walk, {}, [&](Vec to) { return Distance(from, to); })});
        }
        if (!isLarge || (std::exchange(m_hasPond, true) && m_random.Chance(0.4)))
            return;
        Path shore;
        for (const Vec point : walk)
            shore.push_back(Mix(block.centre, point, 0.72));
        AddLake(shore, {}, L"пруд");
    }

    City& m_city;
    const StreetPlan& m_plan;
    Obstacles& m_obstacles;
    Random& m_random;
    NameBook m_names;
    std::vector<Path> m_lakes;
    bool m_hasPond = false;
};

} // namespace

IslandLake PlanIslandLake(StreetPlan& plan, RoadGraph& graph, Random& random) {
    const Obstacles obstacles(graph, plan);
    const Quarter* site = nullptr;
    for (const Quarter& quarter : plan.quarters) {
        const bool isNearer =
            !site || Distance(quarter.centre, plan.centres[0]) < Distance(site->centre, plan.centres[0]);
        if (isNearer && IsOpenLand(plan, quarter) && obstacles.IsFree(quarter.centre, kLakeRadius))
            site = &quarter;
    }
    if (!site)
        throw std::logic_error("no room for the lake");

    const Vec centre = site->centre;
    const Vec axis = Heading(random.Uniform(0, kFullTurn));
    const Path road = Ellipse(centre, axis * 85, 45, 24);
    AddIslandRoads(graph, road);
    plan.blocks.push_back({LandUse::Cottages, road, std::vector(road.size(), MarginOf(RoadClass::Lane)), centre});
    return {obstacles.GrowPatch(centre, kLakeRadius, kShoreGap, random), Ellipse(centre, axis * 125, 92, 36)};
}

void AddLandscape(City& city, const StreetPlan& plan, const Terrain& terrain, const IslandLake& lake,
                  Obstacles& obstacles, const Profile& profile, Random& random) {
    Landscaper landscaper(city, plan, obstacles, random);
    landscaper.AddTrack(TrackKind::Railway, plan.railway);
    landscaper.AddTrack(TrackKind::RiverAxis, plan.riverAxis, kRiverName);
    landscaper.AddArea(Cover::Water, ToPolygon(plan.riverOutline));
    landscaper.AddLake(lake.shore, {lake.island}, L"озеро");
    landscaper.AddArea(Cover::Cottages, ToPolygon(lake.island));
    landscaper.AddCountryside(profile);
    for (const Block& block : plan.blocks)
        landscaper.AddBlock(block);
    for (const Quarter& quarter : plan.quarters) {
        if (quarter.use == LandUse::Industry)
            landscaper.AddIndustrialZone(quarter, OutlineOf(plan, terrain, quarter.blocks));
    }
}

} // namespace SampleCity
