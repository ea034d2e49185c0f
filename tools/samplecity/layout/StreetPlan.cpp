#include "tools/samplecity/layout/StreetPlan.h"

#include <algorithm>
#include <numeric>

namespace SampleCity {
namespace {

/// What a line of the sheet is. The first ones are the road classes.
enum Label : Index {
    kHighway,
    kAvenue,
    kMainStreet,
    kStreet,
    kLane,
    kDriveway,
    kTrunk,
    kEmbankment,
    kRailway,
    kBoundary
};

/// Parallel streets across a quarter.
struct Ruling {
    double narrowest;
    double widest;
    Label usual;
    Label other;
    /// The share of its links that are never built.
    double gaps;
};

struct Pattern {
    LandUse use;
    Ruling lengthwise;
    Ruling crosswise;
};

constexpr Pattern kPatterns[] = {
    {LandUse::Centre, {85, 125, kStreet, kLane, 0}, {95, 150, kLane, kStreet, 0.14}},
    {LandUse::Estate, {140, 200, kStreet, kDriveway, 0}, {150, 230, kDriveway, kStreet, 0.15}},
    {LandUse::Cottages, {72, 88, kLane, kStreet, 0}, {140, 230, kLane, kStreet, 0.3}},
    {LandUse::Industry, {150, 220, kStreet, kDriveway, 0}, {200, 320, kDriveway, kLane, 0.2}},
};

constexpr double kStreetSnap = 36;
constexpr double kNarrowestBlock = 52;

Vec LongestSideOf(const Path& ring) {
    // The sum counts a straight side that junctions have broken up as one.
    Vec best;
    double bestLength = 0;
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const Vec direction = Unit(ring[(i + 1) % ring.size()] - ring[i]);
        double length = 0;
        for (std::size_t j = 0; j < ring.size(); ++j) {
            const Vec side = ring[(j + 1) % ring.size()] - ring[j];
            length += Dot(Unit(side), direction) > 0.999 ? Length(side) : 0;
        }
        if (length > bestLength) {
            best = direction;
            bestLength = length;
        }
    }
    return best;
}

std::pair<double, double> ExtentAlong(const Path& ring, Vec direction) {
    const auto [low, high] = std::ranges::minmax(ring, {}, [&](Vec corner) { return Dot(corner, direction); });
    return {Dot(low, direction), Dot(high, direction)};
}

Path BendSides(const Mesh& mesh, const Terrain& terrain, const std::vector<Index>& sides) {
    Path ring;
    for (const Index side : sides)
        Continue(ring, terrain.Bend(mesh.Start(side), mesh.End(side)));
    ring.pop_back();
    return ring;
}

class Planner {
public:
    Planner(const Profile& profile, const Terrain& terrain, Random& random)
        : m_profile(profile), m_terrain(terrain), m_random(random),
          m_mesh(terrain.SheetLow(), terrain.SheetHigh()), m_railwayFrom{0.3 * profile.radius + 150, 0},
          m_railwayDirection(Unit(terrain.Satellite() + Vec{0.6 * profile.satelliteRadius + 120, 0} - m_railwayFrom)) {}

    StreetPlan Plan() {
        CutLifelines();
        CutAvenues();
        CutMainStreets();
        ZoneQuarters();
        for (Index quarter = 0; quarter < m_quarters.size(); ++quarter)
            CutStreets(quarter);
        return Result();
    }

private:
    Vec CentreOf(Index face) const { return Centroid(m_mesh.Corners(face)); }

    bool IsValley(Index face) const { return std::abs(CentreOf(face).y - m_terrain.RiverY()) < m_profile.valleyWidth; }

    /// A line across the whole sheet; `overRiver` is what it is between the embankments.
    void CutAcross(Vec through, Vec direction, Label label, Label overRiver, double snap) {
        for (Index face = 0, count = m_mesh.FaceCount(); face < count; ++face) {
            const Label own = IsValley(face) ? overRiver : label;
            m_mesh.Split(face, {through, direction, own, snap, std::max(snap, kNarrowestBlock)});
        }
    }

    void CutLifelines() {
        // Just enough for a face to find the node that its neighbour's cut has made.
        constexpr double kSnap = 0.5;
        for (const double bank : {-m_profile.valleyWidth, m_profile.valleyWidth})
            CutAcross({0, m_terrain.RiverY() + bank}, {1, 0}, kEmbankment, kEmbankment, kSnap);
        CutAcross({}, {0, 1}, kTrunk, kTrunk, kSnap);
        CutAcross(m_railwayFrom, m_railwayDirection, kRailway, kRailway, kSnap);
        CutAcross(m_terrain.Satellite(), {1, 0}, kMainStreet, kBoundary, kSnap);
    }

    void CutAvenues() {
        const double spacing = m_profile.avenueSpacing;
        const double snap = spacing / 7;
        const double skew = std::min(0.16, 0.6 * spacing / m_profile.radius);
        const auto step = [&] { return spacing * m_random.Uniform(0.75, 1.3); };
        const auto tilted = [&](double angle) { return Heading(angle + m_random.Uniform(-skew, skew)); };

        for (const double sign : {1, -1}) {
            double y = m_terrain.RiverY() + sign * (m_profile.valleyWidth + 0.7 * spacing);
            for (; std::abs(y) < m_terrain.SheetHigh().x - spacing; y += sign * step())
                CutAcross({0, y}, tilted(0), kAvenue, kBoundary, snap);
        }
        for (const double sign : {1, -1}) {
            bool bridged = sign < 0;
            for (double x = sign * 0.7 * step(); std::abs(x) < m_terrain.SheetHigh().x; x += sign * step()) {
                CutAcross({x, 0}, tilted(kFullTurn / 4), kAvenue, bridged ? kAvenue : kBoundary, snap);
                bridged = !bridged;
            }
        }
        for (std::uint32_t i = 0; i < m_profile.diagonals; ++i) {
            const Vec through = Heading(i) * (m_profile.radius * (0.1 + 0.22 * (i / 2)));
            CutAcross(through, tilted(kFullTurn * (i % 2 == 0 ? 0.125 : 0.375)), kAvenue, kBoundary, 2 * snap);
        }
    }

    void CutMainStreets() {
        constexpr int kAttempts = 6;
        for (Index face = 0; face < m_mesh.FaceCount(); ++face) {
            for (int failures = 0; failures < kAttempts && IsTooLarge(face);)
                failures += Halve(face) ? 0 : 1;
        }
    }

    bool IsTooLarge(Index face) const {
        const double side = m_profile.quarterSize;
        return SignedArea(m_mesh.Corners(face)) > side * (IsValley(face) ? m_profile.valleyWidth : side);
    }

    bool Halve(Index face) {
        const Path corners = m_mesh.Corners(face);
        const auto width = [&](Vec direction) {
            const auto [low, high] = ExtentAlong(corners, direction);
            return high - low;
        };
        Vec along = LongestSideOf(corners);
        if (width(along) < width(Right(along)))
            along = Right(along);
        const Vec through = Centroid(corners) + along * (width(along) * m_random.Uniform(-0.12, 0.12));
        const Vec direction = Heading(Angle(Right(along)) + m_random.Uniform(-0.1, 0.1));
        const double snap = m_profile.quarterSize / (IsValley(face) ? 8 : 4.5);
        return m_mesh.Split(face, {through, direction, IsValley(face) ? kBoundary : kMainStreet, snap, snap}) != kNone;
    }

    double DistanceToRailway(Vec point) const { return std::abs(Cross(m_railwayDirection, point - m_railwayFrom)); }

    LandUse ChooseUse(Index face) {
        const Vec centre = CentreOf(face);
        const double remoteness = m_terrain.Remoteness(centre);
        if (IsValley(face))
            return remoteness < 1 ? LandUse::Valley : LandUse::Countryside;
        if (remoteness > 0.95 || m_terrain.SettlementAt(centre) != 0) {
            const auto isInside = [&](Vec corner) { return m_terrain.Remoteness(corner) < 1; };
            return std::ranges::any_of(m_mesh.Corners(face), isInside) ? LandUse::Cottages : LandUse::Countryside;
        }
        const double character = remoteness + 0.3 * m_terrain.Patchiness(centre) + m_random.Uniform(-0.08, 0.08);
        if (m_random.Chance(0.085))
            return LandUse::Park;
        if (remoteness < 0.22 || character < 0.3)
            return LandUse::Centre;
        if (m_random.Chance(DistanceToRailway(centre) < 0.7 * m_profile.quarterSize ? 0.55 : 0.05))
            return LandUse::Industry;
        return character < 0.8 ? LandUse::Estate : LandUse::Cottages;
    }

    void ZoneQuarters() {
        for (Index face = 0; face < m_mesh.FaceCount(); ++face) {
            const Vec centre = CentreOf(face);
            m_quarters.push_back({ChooseUse(face), m_terrain.Bend(centre), m_terrain.Remoteness(centre), {}});
            m_quarterOf.push_back(face);
        }
        EnsureEveryUse();
    }

    /// Chance alone may leave a small town without a park or an estate.
    void EnsureEveryUse() {
        constexpr LandUse kInnermost[] = {LandUse::Centre, LandUse::Centre, LandUse::Centre,
                                          LandUse::Park,   LandUse::Estate, LandUse::Estate};
        const double leastArea = m_profile.quarterSize * m_profile.quarterSize / 3;
        std::vector<Index> faces;
        for (Index face = 0; face < m_mesh.FaceCount(); ++face) {
            if (!IsValley(face) && m_terrain.SettlementAt(CentreOf(face)) == 0 &&
                SignedArea(m_mesh.Corners(face)) > leastArea)
                faces.push_back(face);
        }
        std::ranges::stable_sort(faces, {}, [&](Index face) { return m_quarters[face].remoteness; });
        for (std::size_t i = 0; i < std::size(kInnermost); ++i)
            m_quarters[faces[i]].use = kInnermost[i];

        const auto next = faces.begin() + std::size(kInnermost);
        const auto byRailway = [&](Index face) { return DistanceToRailway(CentreOf(face)); };
        m_quarters[*std::ranges::min_element(next, next + std::size(kInnermost), {}, byRailway)].use =
            LandUse::Industry;
    }

    void CutStreets(Index quarter) {
        const auto pattern = std::ranges::find(kPatterns, m_quarters[quarter].use, &Pattern::use);
        if (pattern == std::end(kPatterns))
            return;

        const Path corners = m_mesh.Corners(quarter);
        const double twist = m_random.Chance(0.12) ? m_random.Uniform(0.2, 0.45) : 0;
        const Vec along = Heading(Angle(LongestSideOf(corners)) + twist);
        std::vector<Index> faces{quarter};
        Rule(faces, corners, along, pattern->lengthwise);
        Rule(faces, corners, Right(along), pattern->crosswise);
        m_quarterOf.resize(m_mesh.FaceCount(), quarter);
    }

    void Rule(std::vector<Index>& faces, const Path& corners, Vec direction, const Ruling& ruling) {
        const Vec across = Right(direction);
        const auto [low, high] = ExtentAlong(corners, across);
        const double lines = std::round((high - low) / m_random.Uniform(ruling.narrowest, ruling.widest));
        for (int line = 1; line < lines; ++line) {
            const double offset = low + (high - low) * (line + m_random.Uniform(-0.1, 0.1)) / lines;
            const Label label = m_random.Chance(0.7) ? ruling.usual : ruling.other;
            const Mesh::Cut cut{across * offset, direction, label, kStreetSnap, kNarrowestBlock};
            for (std::size_t i = 0, count = faces.size(); i < count; ++i) {
                const Index added = m_random.Chance(ruling.gaps) ? kNone : m_mesh.Split(faces[i], cut);
                if (added != kNone)
                    faces.push_back(added);
            }
        }
    }

    LandUse UseOfBlock(Index face) {
        const LandUse use = m_quarters[m_quarterOf[face]].use;
        const Vec centre = CentreOf(face);
        if (use == LandUse::Cottages && m_terrain.Remoteness(centre) > 1)
            return LandUse::Countryside;
        if (use == LandUse::Cottages && m_terrain.SettlementAt(centre) != 0 && m_terrain.Remoteness(centre) < 0.5)
            return LandUse::Centre;
        if (use != LandUse::Centre)
            return use;
        if (!std::exchange(m_hasSquare, true) || m_random.Chance(0.015))
            return LandUse::Square;
        return m_random.Chance(SignedArea(m_mesh.Corners(face)) < 5000 ? 0.4 : 0.035) ? LandUse::Park : use;
    }

    bool IsDivided(Index side) const {
        const Vec middle = Mix(m_mesh.Start(side), m_mesh.End(side), 0.5);
        return m_mesh.Sides()[side].label == kTrunk && middle.y > m_terrain.RiverY() + m_profile.valleyWidth &&
               m_terrain.SettlementAt(middle) == 0 && m_terrain.Remoteness(middle) < 0.9;
    }

    double MarginAt(Index side) const {
        const Index label = m_mesh.Sides()[side].label;
        if (label == kTrunk)
            return MarginOf(RoadClass::Avenue) + (IsDivided(side) ? kCarriagewayOffset : 0);
        if (label == kEmbankment)
            return MarginOf(RoadClass::MainStreet);
        return label <= kDriveway ? MarginOf(static_cast<RoadClass>(label)) : kRailwayMargin;
    }

    Block MakeBlock(Index face) const {
        Block block{
            m_uses[face], {}, {}, m_terrain.Bend(CentreOf(face)), face, m_terrain.SettlementAt(CentreOf(face)), 0};
        for (const Index side : m_mesh.SidesOf(face)) {
            Continue(block.ring, m_terrain.Bend(m_mesh.Start(side), m_mesh.End(side)));
            block.margins.resize(block.ring.size() - 1, MarginAt(side));
        }
        block.ring.pop_back();
        return block;
    }

    /// Roads are built where there is something beside them; only the trunk road goes on through the countryside.
    std::optional<PlannedRoad> MakeRoad(Index side) const {
        const Mesh::Side& own = m_mesh.Sides()[side];
        const Mesh::Side& twin = m_mesh.Sides()[Mesh::Twin(side)];
        if (own.label >= kRailway)
            return std::nullopt;
        const auto [least, most] = std::minmax(m_uses[own.face], m_uses[twin.face]);
        const bool bridge = IsValley(own.face) && IsValley(twin.face);
        const bool inTown = most > LandUse::Valley || (bridge && most == LandUse::Valley);
        if (!inTown && own.label != kTrunk)
            return std::nullopt;

        PlannedRoad road{own.from, twin.from, m_terrain.Bend(m_mesh.Start(side), m_mesh.End(side))};
        road.settlement = m_terrain.SettlementAt(m_mesh.Start(side));
        road.roadClass = own.label == kEmbankment ? RoadClass::MainStreet : static_cast<RoadClass>(own.label);
        road.embankment = own.label == kEmbankment;
        road.bridge = bridge;
        road.divided = IsDivided(side);
        road.central = least == LandUse::Centre && most == LandUse::Centre;
        if (own.label == kTrunk)
            road.roadClass = inTown || road.divided ? RoadClass::Avenue : RoadClass::Highway;
        return road;
    }

    void AddRailway(StreetPlan& plan) const {
        std::vector<Vec> nodes;
        plan.onRailway.resize(m_mesh.Nodes().size());
        for (const Mesh::Side& side : m_mesh.Sides()) {
            if (side.label == kRailway) {
                plan.onRailway[side.from] = true;
                nodes.push_back(m_mesh.Nodes()[side.from]);
            }
        }
        const auto [north, south] = std::ranges::minmax(nodes, {}, &Vec::y);
        plan.railway = m_terrain.Bend(north, south);
    }

    void AddRiver(StreetPlan& plan) {
        constexpr double kStep = 40;
        const double valley = m_profile.valleyWidth;
        const Wave northBank(9 * valley, m_random);
        const Wave southBank(11 * valley, m_random);
        Path south;
        for (double x = m_terrain.SheetLow().x; x < m_terrain.SheetHigh().x; x += kStep) {
            const auto at = [&](double share) { return m_terrain.Bend({x, m_terrain.RiverY() + share * valley}); };
            plan.riverAxis.push_back(at(0));
            plan.riverOutline.push_back(at(-0.58 + 0.15 * northBank.At(x)));
            south.push_back(at(0.58 + 0.15 * southBank.At(x)));
        }
        plan.riverOutline.insert(plan.riverOutline.end(), south.rbegin(), south.rend());
    }

    StreetPlan Result() {
        StreetPlan plan{
            m_mesh, m_quarters, {}, {}, {}, {}, {}, {}, {m_terrain.Bend({}), m_terrain.Bend(m_terrain.Satellite())}};
        for (Index face = 0; face < m_mesh.FaceCount(); ++face) {
            m_uses.push_back(UseOfBlock(face));
            if (m_uses.back() == LandUse::Countryside)
                continue;
            plan.quarters[m_quarterOf[face]].blocks.push_back(plan.blocks.size());
            plan.blocks.push_back(MakeBlock(face));
        }
        for (Index side = 0; side < m_mesh.Sides().size(); side += 2) {
            if (auto road = MakeRoad(side))
                plan.roads.push_back(std::move(*road));
        }
        AddRailway(plan);
        AddRiver(plan);
        return plan;
    }

    const Profile& m_profile;
    const Terrain& m_terrain;
    Random& m_random;
    Mesh m_mesh;
    Vec m_railwayFrom;
    Vec m_railwayDirection;
    /// A quarter has the number of the face that it was before its streets were cut.
    std::vector<Quarter> m_quarters;
    std::vector<Index> m_quarterOf;
    std::vector<LandUse> m_uses;
    bool m_hasSquare = false;
};

} // namespace

double MarginOf(RoadClass roadClass) {
    const double pavement = roadClass <= RoadClass::MainStreet ? 6 : 3.5;
    return RoadWidth(roadClass) / kCentimetresPerMetre / 2 + pavement;
}

StreetPlan PlanStreets(const Profile& profile, const Terrain& terrain, Random& random) {
    return Planner(profile, terrain, random).Plan();
}

std::vector<Polygon> OutlineOf(const StreetPlan& plan, const Terrain& terrain, const std::vector<Index>& blocks) {
    std::vector<Index> faces;
    std::vector<Polygon> outlines;
    for (const Index block : blocks) {
        if (plan.blocks[block].face == kNone)
            outlines.push_back(ToPolygon(plan.blocks[block].ring));
        else
            faces.push_back(plan.blocks[block].face);
    }
    std::vector<Polygon> result;
    for (const auto& sides : plan.mesh.Outline(faces)) {
        if (const Path ring = BendSides(plan.mesh, terrain, sides); SignedArea(ring) > 0)
            result.push_back(ToPolygon(ring));
    }
    result.insert(result.end(), outlines.begin(), outlines.end());
    return result;
}

} // namespace SampleCity
