#include "directory/testing/DirectoryFixture.h"
#include "map/ui/info/MapInfoDefaultActionsCustomizer.h"
#include "map/ui/testing/MapInfoFixture.h"
#include "map/ui/testing/TownDump.h"

#include <regex>

// The links of the tab "Информация", followed to their end.

using namespace VeskCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class CalloutLinks : public MapInfoFixture {
protected:
    /// Each as its action, and the number in brackets if it has one: "show_org_in_dir:1 (2)". The links that
    /// set a route's ends, which every object has, are left out.
    std::vector<std::string> LinksOf(std::string_view layerTag, std::uint32_t mapObject) const {
        static const std::regex kLink(R"re(action_code="([^"]*)">[^<]*</text>(?:<text>&amp;nbsp;(\(\d+\)))?)re");
        const std::string list =
            WideToAnsi(Ask(Customizer(), &IMapInfoActionsCustomizer::MakeActions, Feature(layerTag, mapObject)));

        std::vector<std::string> links;
        for (std::sregex_iterator link(list.begin(), list.end(), kLink), end; link != end; ++link)
            if (!link->str(1).starts_with("find_direction:"))
                links.push_back(link->str(1).append(link->length(2) ? " " : "").append(link->str(2)));
        return links;
    }

    HRESULT Follow(const std::wstring& action) const {
        VARIANT_BOOL done = VARIANT_FALSE;
        return Customizer()->OnAction(Feature("UMLRHOUS", 1).Get(), Bstr(action).Get(), &done);
    }

    DirectoryCollection& Directories() const { return context->GetDirectoryCollection(); }

private:
    ComPtr<IMapInfoActionsCustomizer> Customizer() const { return CreateMapInfoDefaultActionsCustomizer(*context); }
};

TEST_F(CalloutLinks, ABuildingListsAsManyFirmsAsItsLinkSays) {
    EXPECT_THAT(LinksOf("UMLRHOUS", kHouseWithManyFirms), ElementsAre("show_org_in_dir:190 (100)"));
    // This page finds the building itself, so the search alone would stay on it.
    Directories().ActivatePage(Directories().GetDirectory(DirectoryCollection::kMapObjPageTag));
    EXPECT_EQ(Follow(L"show_org_in_dir:190"), S_OK);
    EXPECT_EQ(Directories().GetPane().GetActivePage()->GetCount(), 100);

    const VeskData::index_content firms = Testing::DumpedIndex("map_to_org");
    ASSERT_FALSE(firms.lists().contains(540));
    EXPECT_THAT(LinksOf("UMLRHOUS", 540), IsEmpty());
}

TEST_F(CalloutLinks, AStreetSelectsItsHouses) {
    Map().GetProject().SetParam(jqMap::kParamAnimatedNavigation, false);
    EXPECT_THAT(LinksOf("UMLRULIC", 3), ElementsAre("show_houses_by_street:3"));
    EXPECT_EQ(Follow(L"show_houses_by_street:3"), S_OK);
    EXPECT_EQ(View().GetSelectionCount(), 5);

    EXPECT_THAT(LinksOf("UMLRULIC", 106), IsEmpty()) << "a bridge";
}

TEST_F(CalloutLinks, AStopListsItsRoutesOnThePageOfTransport) {
    const auto transport = Directories().GetDirectory(DirectoryCollection::kTransportPageTag);
    EXPECT_THAT(LinksOf("UMLROSTP", 1), ElementsAre("show_tr_by_st:1 (2)"));
    EXPECT_THAT(LinksOf("UMLRJDST", 1), ElementsAre("show_tr_by_st:2 (1)"));

    EXPECT_EQ(Follow(L"show_tr_by_st:2"), S_OK);
    EXPECT_EQ(Directories().GetSearchCaption(), L"Станция: Берёзовая");
    EXPECT_EQ(Ask(Directories().GetCOMObject(), &IDirectoryCollection::get_ActiveDirectory).As<IUnknown>(),
              transport.As<IUnknown>());
    EXPECT_EQ(Follow(L"show_tr_by_stop_hash:40"), S_OK);
    EXPECT_EQ(Directories().GetSearchCaption(), L"Остановка: Базарная улица");
    EXPECT_EQ(Directories().GetPane().GetActivePage()->GetCount(), 2);
}

TEST_F(CalloutLinks, AStopThatOnlySomeRoutesServeOffersThoseToo) {
    const std::uint32_t busy = Map().GetNamedLayerObjectId("UMLROSTP", 1);
    const std::uint32_t quiet = Map().GetNamedLayerObjectId("UMLROSTP", 2);
    VeskData::table_set_content tables;
    for (const char* name : {"map_layer", "station_type", "ctr_station", "ctr_st_stop", "ctr_route"})
        tables.table(name) = Testing::DumpedTable(name);
    tables.index("maphash_to_st_stop") = Testing::DumpedIndex("maphash_to_st_stop");
    for (const auto& [mapHash, route] : {std::pair{busy, 1}, {busy, 2}, {quiet, 2}})
        tables.index("maphash_to_route").add(mapHash, route);
    OpenTownMapWith(std::move(tables));

    EXPECT_THAT(LinksOf("UMLROSTP", 1), ElementsAre("show_tr_by_st:1 (2)"));
    EXPECT_THAT(LinksOf("UMLROSTP", 2), ElementsAre("show_tr_by_st:1 (2)", "show_tr_by_stop_hash:40 (1)"));
}

TEST_F(CalloutLinks, OtherActionsAreLeftAloneAndABadNumberFails) {
    EXPECT_EQ(Follow(L"plugin:190"), S_FALSE);
    EXPECT_EQ(Follow(L"show_org_in_dir:many"), E_FAIL);
    EXPECT_EQ(Follow(L"show_org_in_dir:4294967486"), E_FAIL);
    EXPECT_EQ(Follow(L""), E_INVALIDARG);
}

} // namespace
