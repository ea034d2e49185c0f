#include "tools/samplecity/model/City.h"

#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/directory/Adverts.h"
#include "tools/samplecity/directory/Branches.h"
#include "tools/samplecity/directory/Months.h"
#include "tools/samplecity/layout/Addresses.h"
#include "tools/samplecity/layout/Buildings.h"
#include "tools/samplecity/layout/Demolition.h"
#include "tools/samplecity/layout/Landscape.h"
#include "tools/samplecity/layout/RealNames.h"
#include "tools/samplecity/layout/Regions.h"
#include "tools/samplecity/layout/Sights.h"
#include "tools/samplecity/layout/Streets.h"
#include "tools/samplecity/networks/Networks.h"
#include "tools/samplecity/transport/PublicTransport.h"
#include "tools/samplecity/transport/TrafficRules.h"

#include <map>

namespace SampleCity {
namespace {

void LayOut(City& city, const Profile& profile, bool realNames, Random& random) {
    const Terrain terrain(profile, random);
    StreetPlan plan = PlanStreets(profile, terrain, random);
    RoadGraph graph = ConnectRoads(plan, random);
    const IslandLake lake = PlanIslandLake(plan, graph, random);
    AddRegions(city, plan, terrain, profile, random);
    AddStreets(city, graph, plan, random);
    EngineerRoads(graph, random);
    AddRoads(city, graph);
    NameBridges(city);

    Obstacles obstacles(graph, plan);
    AddLandscape(city, plan, terrain, lake, obstacles, profile, random);
    AddBuildings(city, plan, obstacles, random);
    SortByName(city.territories);
    std::ranges::stable_sort(city.areas, {}, &Area::cover);
    AddAddresses(city, random);
    AddSights(city, plan, graph, random);
    if (realNames)
        GiveRealNames(city, plan, terrain, random);

    city.traffic = MakeTraffic(city, random);
    AddPublicTransport(city, plan, profile, random);
}

void Populate(City& city, const Profile& profile, bool realNames, Random& random) {
    const TradeList trades = AddRubrics(city.directory);
    AddOrganisations(city.directory, trades, profile, random);
    if (realNames)
        GiveRealNames(city.directory.organisations, random);
    AddBranches(city, trades, random);
    AddAdverts(city, trades, random);
    CrowdOneBuilding(city);
}

void NumberMapObjects(City& city) {
    std::map<Layer, ObjectId> counts;
    const auto number = [&](auto& objects, Layer layer) {
        for (auto& object : objects)
            object.oid = ++counts[layer];
    };
    number(city.settlements, Layer::Settlements);
    number(city.districts, Layer::Districts);
    number(city.microdistricts, Layer::Microdistricts);
    number(city.territories, Layer::Territories);
    number(city.sights, Layer::Sights);
    number(city.buildings, Layer::Buildings);
    number(city.roads, Layer::Roads);
    number(city.transit.rides, Layer::Rides);
    for (Street& street : city.streets)
        number(street.lines, Layer::Streets);
    for (Bridge& bridge : city.bridges)
        bridge.span.oid = ++counts[Layer::Streets];
    for (Platform& platform : city.transit.platforms)
        platform.oid = ++counts[platform.layer];
    for (Logo& logo : city.directory.logos)
        logo.oid = ++counts[logo.layer];
}

} // namespace

City MakeCity(Size size, std::uint32_t seed, std::uint32_t months, std::wstring_view name, bool realNames) {
    // Until then the issues differ little, as the sample updates need it.
    constexpr std::uint32_t kFirstDemolition = 3;
    Random random(seed);
    Profile profile = ProfileOf(size);
    const std::wstring ownName = realNames && name.empty() ? InventRealTown(random) : std::wstring(name);
    if (!ownName.empty())
        profile.name = ownName;
    City city;
    LayOut(city, profile, realNames, random);
    Populate(city, profile, realNames, random);
    city.networks = MakeNetworks(city, profile, random);
    if (months >= kFirstDemolition)
        Demolish(city, FindQuietHouse(city));
    NumberMapObjects(city);
    PassMonths(city.directory, months, seed);
    return city;
}

} // namespace SampleCity
