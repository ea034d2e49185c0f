#include "api/rows/Features.h"

#include "api/idl/Map.h"
#include "api/rows/testing/RowTesting.h"
#include "api/util/values/Geometry.h"
#include "city/City.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "platform/windows/TestDrive.h"

namespace {

using namespace RowTesting;
using namespace VeskCore;

struct FeaturesTest : TownFixture {
    Row Feature(std::string_view layerTag, std::uint32_t object) {
        const int layer = context.GetCity().GetMapProject().GetLayerByName(layerTag)->GetId();
        return CreateMapFeature(context.GetCOMDatabase(), layer, object).As<IDataRow>();
    }
};

TEST_F(FeaturesTest, EveryNamedPlaceHasItsNameAndItsCentreInsideItsBounds) {
    const std::pair<const char*, const char*> tablesOfLayers[] = {
        {"UMLRADM0", "district"}, {"UMLRLREG", "larial"}, {"UMLRPLCS", "territory"}, {"UMLRPOIS", "sight"}};
    for (const auto& [layer, name] : tablesOfLayers) {
        const VeskData::table_content table = Dumped(name);
        for (const auto& [object, rows] : Grouped(name, "map_oid")) {
            if (object == 0)
                continue;
            const Row row = Feature(layer, object);
            ASSERT_TRUE(row) << layer << ' ' << object;
            EXPECT_EQ(Text(row, L"name"), table.text(rows.front(), "name")) << layer;

            const auto feature = row.As<IFeature>();
            const jqMap::tagGeoPoint centre = VeskUtil::ReadMapPoint(Ask(feature, &IFeature::get_CenterPoint));
            const jqMap::GeoRect box = VeskUtil::ReadMapRect(Ask(feature, &IFeature::get_BoundRect));
            EXPECT_TRUE(centre.x >= box.x1 && centre.x <= box.x2 && centre.y >= box.y1 && centre.y <= box.y2) << layer;
        }
    }
    EXPECT_FALSE(Feature("UMLRROAD", 1));
}

TEST_F(FeaturesTest, ADistrictHasItsCityASightItsTextAndATerritoryItsAliases) {
    const VeskData::table_content districts = Dumped("district"), cities = Dumped("city"), sights = Dumped("sight");
    for (const auto& [object, rows] : DumpedIndex("map_to_district"))
        EXPECT_EQ(Text(Link(Feature("UMLRADM0", object), L"city"), L"name"),
                  cities.text(districts.number(rows.front(), "city"), "name"));
    for (const auto& [object, rows] : DumpedIndex("map_to_sight"))
        EXPECT_EQ(Text(Feature("UMLRPOIS", object), L"info"), sights.text(rows.front(), "info"));

    const VeskData::table_content aliases = Dumped("territory_alias");
    auto aliasesOfTerritory = Grouped("territory_alias", "territory");
    ASSERT_FALSE(aliasesOfTerritory.empty());
    for (const auto& [object, rows] : DumpedIndex("map_to_territory")) {
        const Row territory = Feature("UMLRPLCS", object);
        const Numbers& expected = aliasesOfTerritory[rows.front()];
        EXPECT_EQ(Value(territory, L"alias_count").vt, VT_INT);
        EXPECT_EQ(Value(territory, L"alias_count").intVal, static_cast<int>(expected.size()));
        EXPECT_EQ(Text(territory, L"alias_1"), expected.empty() ? L"" : aliases.text(expected.front(), "alias"));
    }
}

TEST_F(FeaturesTest, AStopPointHasTheNameAndTheTypeOfItsStation) {
    TestDrive drive;
    context.OpenView();

    const VeskData::table_content stops = Dumped("ctr_st_stop"), stations = Dumped("ctr_station");
    const VeskData::table_content layers = Dumped("map_layer"), types = Dumped("station_type");
    std::set<std::wstring> seenTypes;
    for (std::uint32_t stop = 1; stop <= stops.row_count(); ++stop) {
        const std::string layer = WideToAnsi(layers.text(stops.number(stop, "layer"), "code"));
        const Row feature = Feature(layer, stops.number(stop, "oid"));
        const auto station = stops.number(stop, "station");
        EXPECT_EQ(Text(feature, L"name"), stations.text(station, "name"));
        EXPECT_EQ(Text(feature, L"tr_type"), types.text(stations.number(station, "type"), "name"));
        EXPECT_TRUE(Ask(feature.As<IFeature>(), &IFeature::get_Layer));
        EXPECT_TRUE(Ask(feature.As<IFeature>(), &IFeature::get_CenterPoint));
        seenTypes.insert(Ask(feature, &IDataRow::get_Type));
    }
    EXPECT_THAT(seenTypes, testing::ElementsAre(L"vesk_map_rwstation", L"vesk_map_stationbay"));
    context.ReleaseFrame(false);
}

} // namespace
