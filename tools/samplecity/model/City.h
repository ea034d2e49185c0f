#pragma once

#include "tools/samplecity/model/Directory.h"
#include "tools/samplecity/model/Networks.h"
#include "tools/samplecity/model/Places.h"
#include "tools/samplecity/model/Roads.h"
#include "tools/samplecity/model/Transit.h"

namespace SampleCity {

enum class Size { Town, City, Metropolis };

/// The one model from which the tables, the road network and the map are written. Each list is in the order of its
/// table's rows.
struct City {
    /// The city itself, then the small town down the highway.
    std::vector<Region> settlements;
    /// These, the streets, the sights and the bridges are sorted by name.
    std::vector<Region> districts;
    std::vector<Region> microdistricts;
    /// Parks, squares, lakes and industrial zones. The ground under them is among the areas.
    std::vector<Region> territories;
    std::vector<Street> streets;
    std::vector<Sight> sights;
    std::vector<Bridge> bridges;
    /// Ascending by street, then by number.
    std::vector<Address> addresses;
    /// Block after block.
    std::vector<Building> buildings;
    /// In drawing order.
    std::vector<Area> areas;
    std::vector<Track> tracks;
    std::vector<Road> roads;
    Traffic traffic;
    Transit transit;
    Directory directory;
    std::vector<Network> networks;
};

/// Makes up a city, as it is that many months after its first issue. The same arguments give the same city; an empty
/// name stands for one that it gets by itself. With real names, places and firms are called as in life, which is harder
/// to tell apart.
City MakeCity(Size size, std::uint32_t seed, std::uint32_t months = 0, std::wstring_view name = {},
              bool realNames = false);

} // namespace SampleCity
