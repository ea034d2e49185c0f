#include "tools/samplecity/networks/Networks.h"

#include "core/text/Utf8.h"
#include "testing/TestFiles.h"
#include "tools/samplecity/layout/Demolition.h"
#include "tools/samplecity/networks/NetworkDocuments.h"

#include <gtest/gtest.h>
#include <set>

namespace SampleCity {
namespace {

/// The building with that address; kNone when there is none.
Index BuildingAt(const City& city, const HouseName& house) {
    const auto found = std::ranges::find_if(city.addresses, [&](const Address& address) {
        return address.street == house.street && address.number == house.number;
    });
    return found == city.addresses.end() ? kNone : found->building;
}

std::set<Index> Coverage(const City& city, const Network& network) {
    std::set<Index> buildings;
    for (const HouseName& house : network.houses)
        buildings.insert(BuildingAt(city, house));
    return buildings;
}

TEST(NetworksTest, TheFirstShowWhatACityHasToOffer) {
    for (std::uint32_t seed = 1; seed <= 5; ++seed) {
        const City city = MakeCity(Size::Town, seed);
        const std::vector<Network>& networks = city.networks;
        ASSERT_EQ(networks.size(), 7u);
        const auto office = [&](int network, int number) {
            return BuildingAt(city, networks[network].offices.at(number).house);
        };

        EXPECT_EQ(std::ranges::count(city.directory.organisations, networks[0].firm, &Organisation::name), 1);
        EXPECT_EQ(office(0, 0), office(0, 1));

        std::vector<int> coveredBy;
        for (int network = 0; network < 6; ++network) {
            if (Coverage(city, networks[network]).contains(office(1, 0)))
                coveredBy.push_back(network);
        }
        EXPECT_EQ(coveredBy.size(), 1u);
        EXPECT_NE(coveredBy, std::vector{1});

        EXPECT_EQ(office(2, 0), FindQuietHouse(city));
        EXPECT_EQ(city.streets[networks[3].offices[0].house.street].settlement, 1u);
        EXPECT_TRUE(Coverage(city, networks[4]).contains(kNone)) << "a house that does not exist";
        EXPECT_TRUE(networks[5].offices.empty());
    }
}

TEST(NetworksTest, OneCoversHousesWithLikeNumbers) {
    const City city = MakeCity(Size::Town, 1);
    std::map<Index, std::set<std::wstring>> numbers;
    for (const HouseName& house : city.networks[4].houses)
        numbers[house.street].insert(house.number);
    EXPECT_TRUE(std::ranges::any_of(numbers, [](const auto& street) {
        return street.second.contains(L"1") && street.second.contains(L"1а") && street.second.contains(L"10");
    }));
}

TEST(NetworksTest, AfterThreeMonthsAnOfficeHasLostItsHouse) {
    const City before = MakeCity(Size::Town, 1), after = MakeCity(Size::Town, 1, 3);
    const HouseName& office = after.networks[2].offices[0].house;
    const Index gone = BuildingAt(before, office);
    ASSERT_NE(gone, kNone);
    EXPECT_EQ(BuildingAt(after, office), kNone);
    EXPECT_EQ(after.buildings.size() + 1, before.buildings.size());

    ASSERT_EQ(after.addresses.size(), before.addresses.size());
    for (Index address = 0; address < after.addresses.size(); ++address) {
        const Index building = after.addresses[address].building, former = before.addresses[address].building;
        if (building != kNone)
            EXPECT_EQ(after.buildings[building].centre, before.buildings[former].centre);
        else
            EXPECT_TRUE(former == kNone || former == gone);
    }
}

TEST(NetworksTest, AreWrittenAsADirectoryAndASingleOne) {
    const City city = MakeCity(Size::Town, 1);
    WriteNetworks(city, L"Ям & Ко", {}, Testing::ScratchFolder() / "to", "town");
    const std::string directory = Testing::ReadBytes(Testing::ScratchFolder() / "to/town.jql");
    const std::string newest = Testing::ReadBytes(Testing::ScratchFolder() / "to/town-newest.xml");
    EXPECT_NE(directory.find("<VeskLans><MapName>Ям &amp; Ко</MapName>"), std::string::npos);
    for (const Network& network : city.networks) {
        const bool isNewest = &network == &city.networks.back();
        const std::string name = "<ProviderName>" + WideToUtf8(network.name) + "</ProviderName>";
        if (&network != &city.networks[4]) {
            EXPECT_EQ(directory.find(name) == std::string::npos, isNewest);
            EXPECT_EQ(newest.find(name) != std::string::npos, isNewest);
        }
    }
}

} // namespace
} // namespace SampleCity
