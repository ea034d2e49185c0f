#include "city/CentroidCache.h"
#include "city/City.h"
#include "city/HouseHeightProvider.h"
#include "city/MapGeography.h"
#include "city/Stations.h"

#include "data/testing/TestCity.h"
#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "map/engine/project/JQMapProjectImpl.h"

#include <gtest/gtest.h>

namespace {

using namespace jqMap;
using namespace jqcmp;
using VeskData::ErrorOf;

constexpr int kHouses = 1, kSights = 2;

/// A part that is its own centre.
GeoComplex Dot(int x, int y, int height = 0) {
    GeoComplex part(kPartPoints, {{x, y}});
    part.SetHeight(height);
    return part;
}

GeoObject ObjectOf(std::initializer_list<GeoComplex> parts, int height = 0) {
    GeoObject object;
    for (const GeoComplex& part : parts)
        object.AddPart(part);
    object.SetHeight(height);
    return object;
}

class MapServices : public testing::Test {
protected:
    /// Both layers get the objects, numbered from 1.
    City& Open(std::vector<GeoObject> objects) {
        JQDatabaseWriter map;
        for (const auto& [name, layer] : {std::pair{"UMLRHOUS", kHouses}, {"Sight", kSights}}) {
            JQTableWriter table(name, {{"OID", kFieldOid}, {"shape", kFieldShape}});
            for (int oid = 0; GeoObject object : objects) {
                object.SetLayerCode(layer);
                table.AddRow({++oid, object});
            }
            map.AddTable(table);
        }
        map.AddEntry("_PROJECT", R"(<project><layer id="1" code="UMLRHOUS"/><layer id="2" code="Sight"/></project>)");
        content.parts[std::string(VeskData::kMapPart)] = map.Finish();
        return context.emplace(VeskData::ScratchDataFile(encode_data_file(content)));
    }

    tagGeoPoint CentroidOf(int layerId, std::uint32_t oid, const GeoObject* object = nullptr) {
        tagGeoPoint point{};
        EXPECT_TRUE(context->GetCentroidCache().GetByLayerId(layerId)->GetCentroid(oid, object, point));
        return point;
    }

    VeskData::data_file_content content{.header = {.name = L"Вельск"}};
    std::optional<City> context;
};

TEST_F(MapServices, ALogoStandsAsHighAsTheHousePartUnderIt) {
    const auto wing = [](int left, int height) {
        GeoComplex part(kPartRing, {{left, 0}, {left + 100, 0}, {left, 100}}, kOuterRing);
        part.SetHeight(height);
        return part;
    };
    Open({ObjectOf({wing(0, 900), wing(200, 2700), wing(400, 0)})});
    HouseHeightProvider provider(*context->GetMapProject().GetLayerById(kHouses));
    EXPECT_EQ(provider.GetHeight({10, 10}), 900);
    EXPECT_EQ(provider.GetHeight({210, 10}), 2700);
    EXPECT_EQ(provider.GetHeight({410, 10}), 0);
    EXPECT_EQ(provider.GetHeight({90, 90}), 0) << "within the bounds, but in the yard";
    EXPECT_EQ(provider.GetHeight({10, 10}), 900);
}

TEST_F(MapServices, ACentroidIsTheStoredPointOrTheMiddleOfTheParts) {
    Open({ObjectOf({Dot(1, 10), Dot(2, 30), Dot(3, 20)}), ObjectOf({Dot(1, 10), Dot(2, 20), Dot(3, 30), Dot(4, 40)}),
          ObjectOf({Dot(1, 10), Dot(2, 10), Dot(3, 20)}), ObjectOf({Dot(1, 10), Dot(2, 10)})});
    EXPECT_EQ(CentroidOf(kSights, 1), (tagGeoPoint{3, 20}));
    EXPECT_EQ(CentroidOf(kSights, 2), (tagGeoPoint{3, 30}));
    EXPECT_EQ(CentroidOf(kSights, 3), (tagGeoPoint{3, 20}));
    EXPECT_EQ(CentroidOf(kSights, 4), (tagGeoPoint{1, 10}));

    GeoObject labelled = ObjectOf({Dot(100, 100), Dot(200, 200)});
    labelled.GetAttributes().SetNumber(kTagLabelOffset, std::uint64_t{7} << 32 | 5);
    EXPECT_EQ(CentroidOf(kSights, 99, &labelled), (tagGeoPoint{105, 107}));
}

TEST_F(MapServices, CachesComputeOnlyWhenAskedAndKnowOnlyTheMapsLayers) {
    CentroidCacheRegistry& registry = Open({ObjectOf({Dot(1, 10)})}).GetCentroidCache();
    CentroidCache* cache = registry.GetByTag("Sight");
    EXPECT_EQ(registry.GetByLayerId(kSights), cache);
    EXPECT_FALSE(registry.GetByTag("sight") || registry.GetByLayerId(0) || registry.GetByLayerId(9));

    tagGeoPoint point{};
    EXPECT_FALSE(cache->GetCentroid(1, point, false));
    CentroidOf(kSights, 1);
    EXPECT_TRUE(cache->GetCentroid(1, point, false));
    EXPECT_EQ(point, (tagGeoPoint{1, 10}));
    EXPECT_EQ(ErrorOf([&] { cache->GetCentroid(2, point); }), "invalid OID");
    EXPECT_FALSE(cache->GetCentroid(2, point, false));
    EXPECT_EQ(ErrorOf([] { CentroidCache{nullptr}; }), "layer is not specified");
}

TEST_F(MapServices, ABuildingLiesAtItsAddressAndHasTheHeightOfThePartThere) {
    const auto city = content.tables.table("city").add_row({{"name", L"Вельск"}});
    const auto street = content.tables.table("street").add_row({{"name", L"Садовая"}, {"city", city}});
    const auto row =
        content.tables.table("address_elem").add_row({{"street", street}, {"map_oid", 1}, {"map_x", -4}, {"map_y", 9}});
    content.tables.index("map_to_addrelem").add(1, row);
    const GeoObject towers = ObjectOf({Dot(0, 10, 300), Dot(0, 20, 600), Dot(0, 30)});
    CentroidCache& houses = *Open({towers, towers, ObjectOf({Dot(0, 0, 300)}, 900), ObjectOf({Dot(0, 0)})})
                                 .GetCentroidCache()
                                 .GetByTag("UMLRHOUS");
    EXPECT_EQ(CentroidOf(kHouses, 1), (tagGeoPoint{-4, 9}));
    EXPECT_EQ(CentroidOf(kHouses, 2), (tagGeoPoint{0, 20}));
    EXPECT_EQ(CentroidOf(kSights, 1), (tagGeoPoint{0, 20}));
    for (const auto& [oid, height] : {std::pair{1, 300}, {2, 600}, {3, 900}, {4, 0}}) {
        std::int32_t value = -1;
        EXPECT_TRUE(houses.GetValue(oid, value));
        EXPECT_EQ(value, height) << oid;
    }
}

TEST_F(MapServices, StationsAreLookedForAmongStopsOnly) {
    // The house at the first place has the number of the stop at the second.
    content.tables.table("map_layer").add_row({{"code", L"UMLRHOUS"}, {"mul", 1}, {"add", 1}});
    const auto stops = content.tables.table("map_layer").add_row({{"code", L"Sight"}, {"mul", 1}});
    const auto station = content.tables.table("ctr_station").add_row({{"name", L"Вокзал"}});
    const auto stop = content.tables.table("ctr_st_stop").add_row({{"station", station}, {"layer", stops}, {"oid", 2}});
    content.tables.index("maphash_to_st_stop").add(2, stop);
    Stations& stations = Open({ObjectOf({Dot(0, 0)}), ObjectOf({Dot(5000, 0)})}).GetStations();
    EXPECT_EQ(stations.FindStationsNear({5000, 0}, 1, 9), std::vector{station});
    EXPECT_TRUE(stations.FindStationsNear({0, 0}, 1, 9).empty());
}

constexpr char kZone18[] = R"(PROJCS["NAD 27_18N",GEOGCS[SPHEROID["Clarke 1866", 6378206.4,294.9786982]]])";

TEST_F(MapServices, MapPointsAndGeographicCoordinatesConvert) {
    // 40°30' N, 73°30' W is UTM (627106.5, 4484124.4); here that is the map's (0, 0), in centimetres, y southwards.
    content.options->msref = {kZone18, {100, std::uint32_t(-100), std::uint32_t(-62710650), 448412440}};
    const MapGeography& geography = Open({ObjectOf({Dot(-500000, -500000), Dot(500000, 500000)})}).GetGeography();
    EXPECT_EQ(geography.FormatLocationCoordinates({0, 0}), L"40°30'00.00''с; 73°30'00.00''з");

    const auto north = GeoCoordinates::Parse(L"40°31'N 73°30'W");
    EXPECT_TRUE(geography.IsInsideMap(north));
    EXPECT_NEAR(geography.ToMapPoint(north).y, -185000, 200);
    EXPECT_FALSE(geography.IsInsideMap({40.6, -73.5}));
}

TEST(MapGeography, AMapWithoutAUsableProjectionHasOnlyItsOwnCoordinates) {
    const VeskData::map_reference references[] = {{"", {1, 1}}, {kZone18, {1, 0}}, {"PROJCS[", {1, 1}}};
    for (const auto& reference : references) {
        const MapGeography geography(reference, {0, 0, 10, 10});
        EXPECT_FALSE(geography.IsInsideMap({}));
        EXPECT_EQ(geography.ToMapPoint({}).x, kNoCoordinate);
        EXPECT_EQ(geography.FormatLocationCoordinates({12, -5}), L"12;-5");
    }
}

} // namespace
