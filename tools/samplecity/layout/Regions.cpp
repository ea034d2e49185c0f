#include "tools/samplecity/layout/Regions.h"

#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/words/PlaceWords.h"

namespace SampleCity {
namespace {

/// The middle of the city, then a spiral of evenly spread places around it.
Path DistrictSeats(const Terrain& terrain, const Profile& profile) {
    constexpr double kGoldenAngle = 2.39996;
    Path seats;
    for (std::uint32_t i = 0; i < profile.districts; ++i) {
        const double distance = 0.85 * profile.radius * std::sqrt(static_cast<double>(i) / profile.districts);
        seats.push_back(terrain.Bend(Heading(i * kGoldenAngle) * distance));
    }
    return seats;
}

/// A quarter goes whole to the nearest seat; the small town is a district of its own.
void AssignDistricts(StreetPlan& plan, const Path& seats) {
    const auto assign = [&](Block& block, Vec place) {
        const auto nearest = std::ranges::min_element(seats, {}, [&](Vec seat) { return Distance(seat, place); });
        block.district = block.settlement == 0 ? nearest - seats.begin() : seats.size();
    };
    for (Block& block : plan.blocks)
        assign(block, block.centre);
    for (const Quarter& quarter : plan.quarters) {
        for (const Index block : quarter.blocks)
            assign(plan.blocks[block], quarter.centre);
    }
}

std::vector<Index> BlocksWith(const StreetPlan& plan, Index Block::*field, Index value) {
    std::vector<Index> blocks;
    for (Index block = 0; block < plan.blocks.size(); ++block) {
        if (plan.blocks[block].*field == value)
            blocks.push_back(block);
    }
    return blocks;
}

void AddSettlements(City& city, const StreetPlan& plan, const Terrain& terrain, const Profile& profile) {
    for (const std::wstring_view name : {profile.name, kSatelliteName}) {
        const Index index = city.settlements.size();
        city.settlements.push_back({std::wstring(name),
                                    {},
                                    index,
                                    OutlineOf(plan, terrain, BlocksWith(plan, &Block::settlement, index)),
                                    ToPoint(plan.centres[index])});
    }
}

void AddDistricts(City& city, StreetPlan& plan, const Terrain& terrain, const Profile& profile) {
    const Path seats = DistrictSeats(terrain, profile);
    AssignDistricts(plan, seats);
    for (Index i = 0; i < seats.size(); ++i) {
        city.districts.push_back({Concat({kDistrictAdjectives[i], L" район"}),
                                  {},
                                  0,
                                  OutlineOf(plan, terrain, BlocksWith(plan, &Block::district, i)),
                                  ToPoint(seats[i])});
    }
    city.districts[0].aliases = {L"Центр", L"Старый город"};
    city.districts[1].aliases = {L"Заречье"};
    city.districts.push_back(city.settlements[1]);

    const std::vector<Index> moved = SortByName(city.districts);
    for (Block& block : plan.blocks)
        block.district = moved[block.district];
}

void AddMicrodistricts(City& city, const StreetPlan& plan, const Terrain& terrain, Random& random) {
    NameBook names;
    unsigned numbered = 0;
    for (const Quarter& quarter : plan.quarters) {
        if (quarter.use != LandUse::Estate)
            continue;
        std::wstring alias;
        std::wstring name = names.Unique([&](unsigned attempt) {
            const std::wstring_view adjective = random.Pick(attempt < 2 ? kPleasantAdjectives : kStreetAdjectives);
            const std::wstring word = attempt < 4 ? std::wstring(adjective) : std::to_wstring(++numbered) + L"-й";
            alias = Concat({L"мкр ", word});
            return word + L" микрорайон";
        });
        city.microdistricts.push_back(
            {std::move(name), {alias}, 0, OutlineOf(plan, terrain, quarter.blocks), ToPoint(quarter.centre)});
    }
    SortByName(city.microdistricts);
}

} // namespace

void AddRegions(City& city, StreetPlan& plan, const Terrain& terrain, const Profile& profile, Random& random) {
    AddSettlements(city, plan, terrain, profile);
    AddDistricts(city, plan, terrain, profile);
    AddMicrodistricts(city, plan, terrain, random);
}

} // namespace SampleCity
