#pragma once

#include "tools/samplecity/layout/StreetPlan.h"

namespace SampleCity {

/// A road while the network is being shaped.
struct Link : PlannedRoad {
    RoadKind kind = RoadKind::Plain;
    Index street = kNone;
    bool oneWay = false;
    Index opposite = kNone;

    void Reverse();
    Index OtherEnd(Index node) const { return node == from ? to : from; }
    /// The direction in which it leaves one of its ends.
    Vec Leaving(Index node) const;
};

struct RoadGraph {
    std::vector<Link> links;
    Index nodeCount = 0;
    std::vector<Vec> roundabouts;

    Index NewNode() { return nodeCount++; }
    /// For each node, the links that end there.
    std::vector<std::vector<Index>> LinksAtNodes() const;
    /// For each node, whether it can be reached from `start`; with `backwards`, whether `start` can be reached from it.
    std::vector<bool> Reach(Index start, bool backwards) const;
};

constexpr double kRoundaboutRadius = 24;

/// The plan's roads as one connected network, with a link from junction to junction and with dead ends.
RoadGraph ConnectRoads(const StreetPlan& plan, Random& random);

/// Adds a ring road with a spur, joined to nothing else.
void AddIslandRoads(RoadGraph& graph, const Path& ring);

/// Builds the two carriageways of the divided road, the roundabouts and the one-way streets. The links must have their
/// streets and run along them.
void EngineerRoads(RoadGraph& graph, Random& random);

/// Gives the city its roads, in the order of the links.
void AddRoads(City& city, const RoadGraph& graph);

} // namespace SampleCity
