#pragma once

#include "tools/samplecity/layout/Obstacles.h"

namespace SampleCity {

/// The lake outside the city; on its island are a few houses and roads, and no bridge leads there.
struct IslandLake {
    Path shore;
    Path island;
};

/// Finds room for the lake and adds the island's block and roads.
IslandLake PlanIslandLake(StreetPlan& plan, RoadGraph& graph, Random& random);

/// Adds the areas and tracks: the ground of the blocks, parks with their ponds and paths, woods, lakes, the river and
/// the railway; and the territories, unsorted. What takes up ground becomes an obstacle.
void AddLandscape(City& city, const StreetPlan& plan, const Terrain& terrain, const IslandLake& lake,
                  Obstacles& obstacles, const Profile& profile, Random& random);

} // namespace SampleCity
