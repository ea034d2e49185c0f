#include "api/idl/Criteria.h"
#include "api/idl/Directory.h"
#include "api/util/values/Geometry.h"
#include "app/view/actions/VeskActionContainer.h"
#include "app/view/actions/ViewMarks.h"
#include "city/City.h"
#include "city/Stations.h"
#include "directory/DirectoryCollection.h"
#include "directory/DirectorySearches.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/testing/MapInfoFixture.h"
#include "map/ui/testing/TownDump.h"

#include <set>

using namespace jqMap;
using namespace VeskCore;
using namespace VeskData;
using Testing::DumpedIndex;
using Testing::DumpedTable;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Ids = std::set<std::uint32_t>;

class Actions : public MapInfoFixture {
protected:
    Actions() { Map().GetProject().SetParam(kParamAnimatedNavigation, false); }

    Ids SelectedOn(std::string_view layerTag) const {
        Ids objects;
        for (const auto& [key, shape] : Map().GetProject().GetSelectionSet().GetLayerSelection(nullptr)->GetObjects())
            if (key.first == Map().GetLayerId(layerTag))
                objects.insert(key.second);
        return objects;
    }

    tagGeoPoint PointOf(std::string_view layerTag, std::uint32_t mapObject) const {
        return ObjectRepresentativePoint(*Layer(layerTag).GetObject(mapObject));
    }

    DirectoryCollection& Directories() const { return context->GetDirectoryCollection(); }

    std::wstring Criterion(const wchar_t* name) const {
        return Ask(Directories().GetCurrentCriteria(), &ICriteriaSet::get_Criterion, name).AsText();
    }

    MapObjectInfoActions& actions = context->GetMapObjectInfoActions();
};

TEST_F(Actions, ShowsEachKindOfRowOnItsLayer) {
    const struct {
        const char* table;
        std::uint32_t row;
        const char* layer;
        std::uint32_t object;
        bool zooms;
    } cases[] = {
        {"district", 2, "UMLRADM0", 2, false},       {"city", 2, "UMLRCITY", 2, false},
        {"larial", 3, "UMLRLREG", 3, false},         {"territory", 5, "UMLRPLCS", 5, true},
        {"address_elem", 48, "UMLRHOUS", 190, true}, {"sight", 5, "UMLRPOIS", 5, true},
        {"sight", 6, "UMLRHOUS", 130, true},         {"street", 3, "UMLRULIC", 3, true},
        {"road_name", 1, "UMLRULIC", 106, true},
    };
    for (const auto& [table, row, layer, object, zooms] : cases) {
        Map().ShowWholeMap();
        const int scale = View().GetCurrentScale();
        for (const std::uint32_t each : {row, 0U, 1'000'000U})
            actions.ShowPlace({&GetPlaceKind(table), each}, false, false);

        EXPECT_THAT(SelectedOn(layer), ElementsAre(object)) << layer;
        EXPECT_EQ(View().GetCurrentScale() < scale, zooms) << layer;
    }
}

TEST_F(Actions, ShowsAllHousesOfAStreetWithoutZoomingIn) {
    const table_content addresses = DumpedTable("address_elem");
    Ids houses;
    for (std::uint32_t row = 1; row <= addresses.row_count(); ++row)
        if (addresses.number(row, "street") == 88 && addresses.number(row, "map_oid") != 0)
            houses.insert(addresses.number(row, "map_oid"));

    const int scale = View().GetCurrentScale();
    SetFocus(Frame().Handle());
    actions.ShowHousesOfStreet(88, true);
    EXPECT_EQ(SelectedOn("UMLRHOUS"), houses);
    EXPECT_EQ(View().GetCurrentScale(), scale);
    EXPECT_EQ(GetFocus(), Map().Handle());

    EXPECT_TRUE(actions.StreetHasHouses(88));
    EXPECT_FALSE(actions.StreetHasHouses(100)) << "its houses are not on the map";
    EXPECT_FALSE(actions.StreetHasHouses(0));
}

TEST_F(Actions, KnowsAreasAndSights) {
    const auto holds = [](const ComPtr<ISpatialFilter>& area, tagGeoPoint point) {
        return Ask(area, &ISpatialFilter::Check, VeskUtil::MakeMapPoint(point)) != VARIANT_FALSE;
    };
    const auto area = [&](const char* table, std::uint32_t row) {
        return actions.GetPlaceSpatialFilter({&GetPlaceKind(table), row});
    };
    EXPECT_TRUE(holds(area("larial", 2), PointOf("UMLRLREG", 2)));
    EXPECT_FALSE(holds(area("larial", 2), PointOf("UMLRLREG", 3)));
    EXPECT_TRUE(holds(area("territory", 7), PointOf("UMLRPLCS", 7)));
    EXPECT_TRUE(holds(area("city", 2), PointOf("UMLRHOUS", kHouseWithSights)));
    EXPECT_FALSE(area("city", 3));
}

TEST_F(Actions, AStationIsItsStops) {
    const tagGeoPoint first = PointOf("UMLROSTP", 1), second = PointOf("UMLROSTP", 2);
    actions.ShowStation(1, false);
    EXPECT_THAT(SelectedOn("UMLROSTP"), ElementsAre(1, 2));
    EXPECT_EQ(context->GetCity().GetStations().GetStationCentre(1),
              (tagGeoPoint{(first.x + second.x + 1) / 2, (first.y + second.y + 1) / 2}));
    EXPECT_EQ(context->GetCity().GetStations().GetStationCentre(0), (tagGeoPoint{kNoCoordinate, kNoCoordinate}));
    EXPECT_EQ(context->GetCity().GetStations().GetStationTypeName(0), L"");

    const index_content routesOfStops = DumpedIndex("maphash_to_route");
    Ids routes;
    for (const int stop : {1, 2}) {
        const std::uint32_t hash = Map().GetNamedLayerObjectId("UMLROSTP", stop);
        const std::vector<std::uint32_t>& ofStop = routesOfStops.lists().at(hash);
        EXPECT_EQ(context->GetCity().GetStations().CountRoutesOfStopHash(hash), ofStop.size());
        routes.insert(ofStop.begin(), ofStop.end());
    }
    EXPECT_EQ(context->GetCity().GetStations().CountRoutesOfStation(1), routes.size());
}

TEST_F(Actions, FindsTheNearestStationsAndListsThemById) {
    const tagGeoPoint point = PointOf("UMLROSTP", 20);
    const table_content stops = DumpedTable("ctr_st_stop"), layers = DumpedTable("map_layer");
    std::multimap<double, std::uint32_t> byDistance;
    for (std::uint32_t stop = 1; stop <= stops.row_count(); ++stop) {
        const tagGeoPoint place =
            PointOf(WideToAnsi(layers.text(stops.number(stop, "layer"), "code")), stops.number(stop, "oid"));
        byDistance.emplace(std::hypot(place.x - point.x, place.y - point.y), stops.number(stop, "station"));
    }
    Ids nearest;
    for (auto stop = byDistance.begin(); nearest.size() < 3; ++stop)
        nearest.insert(stop->second);

    EXPECT_THAT(context->GetCity().GetStations().FindStationsNear(point, 1500, 3), testing::ElementsAreArray(nearest));
    EXPECT_THAT(context->GetCity().GetStations().FindStationsNear(point, 1, 3),
                ElementsAre(byDistance.begin()->second));
    EXPECT_THAT(context->GetCity().GetStations().FindStationsNear(Map().GetFullExtent().GetMin(), 100, 3), IsEmpty());
}

TEST_F(Actions, SearchesEscapeANameInTheDescriptionOnly) {
    constexpr std::uint32_t kAwkwardFirm = 224;
    const table_content filials = DumpedTable("fil");
    std::uint32_t filial = 1;
    while (filials.number(filial, "org") != kAwkwardFirm)
        ++filial;

    DirectorySearches(*context).ShowOrgOfFilial(filial, L"<description>Клик</description>");
    EXPECT_EQ(Criterion(L"vesk_org_idx"), std::to_wstring(kAwkwardFirm));
    EXPECT_EQ(Directories().GetSearchCaption(), L"Логотип");
    EXPECT_THAT(Directories().MakeSearchDescriptionText(false), testing::HasSubstr(L"\"Рога & \"Копыта\" <Люкс>"));

    DirectorySearches(*context).ShowOrgsInBuilding(kHouseWithManyFirms);
    EXPECT_EQ(Criterion(L"vesk_addr:mapidx"), L"190");
    EXPECT_EQ(Directories().GetSearchCaption(), L"Адрес: Брусничный проезд, 7");

    DirectorySearches(*context).ShowRoutesOfStopByMapKey("UMLROSTP", 2);
    EXPECT_EQ(Criterion(L"vesk_station:bay_hash"), L"40");
    EXPECT_EQ(Criterion(L"vesk_station:name"), L"Базарная улица");
    EXPECT_EQ(Directories().GetSearchCaption(), L"Остановка: Базарная улица");

    DirectorySearches(*context).ShowInitialOrgDirectory();
    EXPECT_EQ(Criterion(L"vesk_initial"), L"-1");
    EXPECT_EQ(Directories().GetSearchCaption(), L"Остановка: Базарная улица");
}

TEST_F(Actions, MarksAreTruthValuesOfTheExecutionContext) {
    const auto put = [&](const wchar_t* key, const Variant& value) {
        Tell(context->GetActionContainer().GetContext(), &IContextBase::put_CustomInfo, key, value);
    };
    put(L"Vesk.DirOrg.HHLightMark", LONG{1});
    put(L"Vesk.DirOrg.StatOpenCounterBlockMark", true);
    put(L"Vesk.CalloutCreation.MaxScale", L"2500");
    put(L"Vesk.CalloutCreation.MinScale", L"near");
    EXPECT_FALSE(ViewMarks(*context).IsHighlightMark());
    EXPECT_FALSE(ViewMarks(*context).IsStatOpenCounterAllowed());
    EXPECT_EQ(ViewMarks(*context).GetCalloutMaxScale(), 2500);
    EXPECT_EQ(ViewMarks(*context).GetCalloutMinScale(), 0);

    const auto failWhileForced = [&] {
        const ScopedViewMark forced(*context, &ViewMarks::SetAdArticleForceOpenMark);
        EXPECT_TRUE(ViewMarks(*context).IsAdArticleAutoOpen());
        throw std::runtime_error("search failed");
    };
    EXPECT_ANY_THROW(failWhileForced());
    EXPECT_FALSE(ViewMarks(*context).IsAdArticleAutoOpen());
}

} // namespace
