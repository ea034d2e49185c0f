#pragma once

#include "tools/samplecity/geometry/Mesh.h"
#include "tools/samplecity/layout/Terrain.h"

namespace SampleCity {

enum class LandUse { Countryside, Valley, Centre, Estate, Cottages, Industry, Park, Square };

/// The land between main streets; its blocks are of one character.
struct Quarter {
    LandUse use = LandUse::Countryside;
    Vec centre;
    double remoteness = 0;
    std::vector<Index> blocks;
};

/// The land between neighbouring streets.
struct Block {
    LandUse use = LandUse::Countryside;
    /// Clockwise, along the middle of the streets.
    Path ring;
    /// For each side of the ring, how far from it buildings must keep.
    std::vector<double> margins;
    Vec centre;
    Index face = kNone;
    Index settlement = 0;
    Index district = 0;
};

/// A road from one node of the plan to the next.
struct PlannedRoad {
    Index from = 0;
    Index to = 0;
    Path path;
    RoadClass roadClass = RoadClass::Street;
    Index settlement = 0;
    bool embankment = false;
    bool bridge = false;
    bool divided = false;
    /// Has the old centre on both sides.
    bool central = false;
};

/// Where the streets, the blocks, the river and the railway lie on the map, in metres.
struct StreetPlan {
    Mesh mesh;
    std::vector<Quarter> quarters;
    /// Only those within a settlement.
    std::vector<Block> blocks;
    std::vector<PlannedRoad> roads;
    /// For each node of the mesh.
    std::vector<bool> onRailway;
    Path railway;
    Path riverAxis;
    Path riverOutline;
    /// Of the two settlements.
    std::array<Vec, 2> centres;
};

/// From the middle of a divided road to the middle of a carriageway.
constexpr double kCarriagewayOffset = 11;
constexpr double kRailwayMargin = 18;

/// How far from the middle of a road buildings must keep.
double MarginOf(RoadClass roadClass);

StreetPlan PlanStreets(const Profile& profile, const Terrain& terrain, Random& random);

/// The outlines around some blocks of the plan, without holes.
std::vector<Polygon> OutlineOf(const StreetPlan& plan, const Terrain& terrain, const std::vector<Index>& blocks);

} // namespace SampleCity
