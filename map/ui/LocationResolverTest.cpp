#include "map/ui/LocationResolver.h"

#include "api/rows/Features.h"
#include "api/util/ApiCall.h"
#include "city/City.h"
#include "city/MapGeography.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/ui/testing/MapCities.h"
#include "map/ui/testing/MapWindowFixture.h"
#include "map/ui/testing/TownDump.h"

using namespace jqMap;
using namespace VeskData;
using Testing::DumpedIndex;
using Testing::DumpedTable;
using Mode = LocationResolver::Mode;

namespace {

constexpr int kMetre = 100;

/// An object of a plug-in's.
template <class... Row>
class ForeignObject : public Object<VeskCore::IFeature, Row...> {
public:
    HRESULT get_Layer(VeskCore::ILayer**) override { return E_NOTIMPL; }
    HRESULT get_CenterPoint(VeskCore::IMapPoint**) override { return S_FALSE; }
    HRESULT get_BoundRect(VeskCore::IMapRect**) override { return E_NOTIMPL; }
};

class ObjectWithOwnRow final : public ForeignObject<VeskCore::IDataRow> {
public:
    HRESULT get_Type(BSTR* type) override {
        return ApiResult(type, [] { return L"example_tree"; });
    }
    HRESULT get_Index(LONG*) override { return E_NOTIMPL; }
    HRESULT get_Value(BSTR, VARIANT*) override { return E_NOTIMPL; }
};

class Resolver : public testing::Test {
protected:
    IJQMapLayer& Layer(std::string_view tag) { return *context.GetCity().GetMapProject().GetLayerByName(tag); }

    tagGeoPoint PointOf(std::string_view layerTag, std::uint32_t mapObject) {
        return ObjectRepresentativePoint(*Layer(layerTag).GetObject(mapObject));
    }

    LocationHit Nearest(tagGeoPoint point, std::string_view layerTag) {
        return resolver.FindNearest(point, layerTag, 200 * kMetre);
    }

    /// As the dump has it: the street, after its settlement unless that is the town itself.
    std::wstring StreetName(std::uint32_t street) const {
        const std::uint32_t city = streets.number(street, "city");
        return (city == 1 ? L"" : cities.text(city, "name") + L", ") + streets.text(street, "name");
    }

    std::uint32_t FirstAddressOf(std::uint32_t house) const {
        return std::ranges::min(addressesOfHouses.lists().at(house), {},
                                [&](std::uint32_t row) { return addresses.number(row, "priority"); });
    }

    std::wstring AddressName(std::uint32_t address) const {
        return StreetName(addresses.number(address, "street")) + L", " + addresses.text(address, "building");
    }

    BaseViewThreadContext context{AnsiToWide(Testing::SampleTownPath().string())};
    LocationResolver& resolver = context.GetLocationResolver();

    const table_content cities = DumpedTable("city"), streets = DumpedTable("street"),
                        addresses = DumpedTable("address_elem");
    const index_content addressesOfHouses = DumpedIndex("map_to_addrelem");
    const index_content streetsOfLines = DumpedIndex("map_to_street");
};

TEST_F(Resolver, NamesEachKindOfPlace) {
    const struct {
        const char* layer;
        std::uint32_t object;
        Mode mode;
        const wchar_t* name;
        const wchar_t* suffix;
    } cases[] = {
        {"UMLRHOUS", 190, Mode::NearestNamed, L"Брусничный проезд, 7", L""},
        {"UMLRHOUS", 1149, Mode::NearestNamed, L"Ветеринарный переулок, 14 / улица Космонавтов, 5", L""},
        {"UMLRHOUS", 855, Mode::NearestNamed, L"Заозёрный, Васильковый переулок, 1", L""},
        {"UMLROSTP", 1, Mode::NearestNamed, L"Базарная улица", L" - Остановка"},
        {"UMLRJDST", 1, Mode::NearestNamed, L"Берёзовая", L" - Станция"},
        {"UMLRPOIS", 5, Mode::NearestNamed, L"Памятник Журавлёву", L""},
        {"UMLRULIC", 3, Mode::StreetOrArea, L"Брусничный проезд", L""},
        {"UMLRLREG", 2, Mode::Area, L"Липовый микрорайон", L" - Микрорайон"},
        {"UMLRHOUS", 855, Mode::Area, L"Заозёрный", L" - Район"},
    };
    for (const auto& [layer, object, mode, name, suffix] : cases) {
        const tagGeoPoint point = PointOf(layer, object);
        const LocationRecord record = resolver.ResolveAtPoint(point, mode);
        EXPECT_EQ(record.name, name) << layer;
        EXPECT_EQ(record.title, record.name + suffix) << layer;
        EXPECT_EQ(record.GetPoint(), point);
        EXPECT_TRUE(record.feature);
    }
}

TEST_F(Resolver, EveryStopIsItsStation) {
    const table_content stops = DumpedTable("ctr_st_stop"), stations = DumpedTable("ctr_station"),
                        layers = DumpedTable("map_layer");
    for (std::uint32_t stop = 1; stop <= stops.row_count(); ++stop) {
        const std::string layer = WideToAnsi(layers.text(stops.number(stop, "layer"), "code"));
        const LocationRecord record =
            resolver.ResolveAtPoint(PointOf(layer, stops.number(stop, "oid")), Mode::NearestNamed);
        EXPECT_EQ(record.stationId, stops.number(stop, "station"));
        EXPECT_EQ(record.name, stations.text(record.stationId, "name"));
    }
}

TEST_F(Resolver, OnAStreetTheNearestHouseCountsOnlyIfItStandsOnIt) {
    int ownHouses = 0, foreignHouses = 0;
    for (const auto& [line, rows] : streetsOfLines.lists()) {
        const tagGeoPoint point = PointOf("UMLRULIC", line);
        const LocationHit house = Nearest(point, "UMLRHOUS");
        const double toOthers = std::min({Nearest(point, "UMLROSTP").distance, Nearest(point, "UMLRJDST").distance,
                                          Nearest(point, "UMLRPOIS").distance});
        if (toOthers <= house.distance || Nearest(point, "UMLRULIC").objectId != line)
            continue;

        const std::uint32_t address = FirstAddressOf(house.objectId);
        const std::wstring name = resolver.ResolveAtPoint(point, Mode::NearestNamed).name;
        if (addresses.number(address, "street") == rows.front()) {
            ++ownHouses;
            EXPECT_THAT(name, testing::StartsWith(AddressName(address)));
        } else {
            ++foreignHouses;
            EXPECT_EQ(name, StreetName(rows.front()));
        }
        EXPECT_EQ(resolver.ResolveOnRoad(point).name, StreetName(rows.front()));
    }
    EXPECT_GT(ownHouses, 10);
    EXPECT_GT(foreignHouses, 3);
}

TEST_F(Resolver, ARoadThatIsNoStreetHasItsOwnName) {
    const auto bridge = CreateMapFeature(context.GetCOMDatabase(), Layer("UMLRULIC").GetId(), 106);
    EXPECT_EQ(resolver.DescribeObject(*bridge.Get(), {0, 0}).title, L"Базарный мост");
}

TEST_F(Resolver, AHouseWithoutAnAddressIsPassedOver) {
    std::uint32_t house = 1;
    while (addressesOfHouses.lists().contains(house))
        ++house;

    const LocationHit hit = Nearest(PointOf("UMLRHOUS", house), "UMLRHOUS");
    EXPECT_NE(hit.objectId, house);
    EXPECT_GT(hit.distance, 0);
}

TEST(ResolverOfVillage, AStreetWithoutANameIsPassedOver) {
    jqcmp::JQTableWriter lines("UMLRULIC", {{"OID", jqcmp::kFieldOid}, {"shape", jqcmp::kFieldShape}});
    table_set_content tables;
    tables.table("city").add_row({{"name", L"Хутор"}});
    for (const int street : {1, 2}) {
        lines.AddRow({street, TestMap::Shape(1, kPartPolyline, {{0, street * kMetre}, {kMetre, street * kMetre}})});
        tables.table("street").add_row({{"name", street == 1 ? L"" : L"Садовая улица"}, {"city", 1}});
        tables.index("map_to_street").add(street, street);
    }
    jqcmp::JQDatabaseWriter map;
    map.AddTable(lines);
    map.AddEntry("_PROJECT", R"(<project><layer id="1" code="UMLRULIC" line="1"/></project>)");
    map.AddEntry("_GRAPHLIB", TestMap::MakeSymbols());

    BaseViewThreadContext context(AnsiToWide(Testing::WriteCity("village.jqdat", map.Finish(), tables).string()));
    EXPECT_EQ(context.GetLocationResolver().FindNearest({0, 0}, "UMLRULIC", 5 * kMetre).objectId, 2u);
}

TEST_F(Resolver, ASightInAHouseComesBeforeTheHouse) {
    const table_content sights = DumpedTable("sight");
    int inHouses = 0;
    for (std::uint32_t sight = 1; sight <= sights.row_count(); ++sight) {
        const tagGeoPoint point = PointOf("UMLRPOIS", sights.number(sight, "map_oid"));
        if (Nearest(point, "UMLRHOUS").distance != 0)
            continue;
        ++inHouses;
        EXPECT_EQ(resolver.ResolveAtPoint(point, Mode::NearestNamed).name, sights.text(sight, "name"));
    }
    EXPECT_GT(inHouses, 0);
}

TEST_F(Resolver, OpenCountryIsItsCoordinates) {
    const tagGeoPoint corner = context.GetCity().GetMapProject().GetExtent().GetMin();
    const LocationRecord record = resolver.ResolveOnRoad(corner);

    EXPECT_EQ(record.name, context.GetCity().GetGeography().FormatLocationCoordinates(corner));
    EXPECT_EQ(record.title, record.name);
    EXPECT_FALSE(record.feature);
}

TEST_F(Resolver, CompletesWhatIsMissingAndKeepsTheRest) {
    LocationRecord station;
    station.stationId = 2;
    EXPECT_TRUE(resolver.Complete(station));
    EXPECT_EQ(station.GetPoint(), PointOf("UMLRJDST", 1));
    EXPECT_EQ(station.title, L"Берёзовая - Станция");
    EXPECT_TRUE(station.feature);
    EXPECT_FALSE(resolver.Complete(station));

    LocationRecord village;
    village.feature = CreateMapFeature(context.GetCOMDatabase(), Layer("UMLRCITY").GetId(), 2);
    EXPECT_TRUE(resolver.Complete(village));
    EXPECT_TRUE(Layer("UMLRCITY").GetObject(2)->IsPointInArea(village.GetPoint()));
    EXPECT_EQ(village.title, L"Заозёрный - посёлок");

    LocationRecord named{.x = station.x, .y = station.y, .feature = nullptr, .name = L"Дача", .title = L"Моя дача"};
    EXPECT_TRUE(resolver.Complete(named));
    EXPECT_EQ(named.stationId, 2u);
    EXPECT_EQ(named.title, L"Моя дача");

    for (const ComPtr<VeskCore::IFeature>& foreign : {ComPtr<VeskCore::IFeature>(MakeObject<ForeignObject<>>()),
                                                      ComPtr<VeskCore::IFeature>(MakeObject<ObjectWithOwnRow>())}) {
        LocationRecord ofPlugin{.x = station.x, .y = station.y, .feature = foreign};
        EXPECT_TRUE(resolver.Complete(ofPlugin));
        EXPECT_EQ(ofPlugin.title, station.title);
    }

    LocationRecord nothing;
    EXPECT_FALSE(resolver.Complete(nothing));
}

using ResolverInWindow = MapWindowFixture;

TEST_F(ResolverInWindow, IdentifiesWhatIsDrawnAtThePointWithoutMarkingIt) {
    const tagGeoPoint house = ObjectRepresentativePoint(*Layer("UMLRHOUS").GetObject(855));
    Map().SetHouses3D(false);
    Show(house, 2000);

    LocationResolver& resolver = context->GetLocationResolver();
    EXPECT_EQ(resolver.ResolveAtPoint(house, Mode::Identify).name, L"Заозёрный, Васильковый переулок, 1");
    EXPECT_FALSE(resolver.ResolveAtPoint(Map().GetFullExtent().GetMin(), Mode::Identify).feature);
    EXPECT_FALSE(Map().CanClearSelection());
}

TEST_F(Resolver, TellsApartWhatReadsAlike) {
    const std::vector<tagGeoPoint> points{PointOf("UMLRHOUS", 190), PointOf("UMLRHOUS", 855), PointOf("UMLRHOUS", 190)};
    const auto pointOf = [&](std::size_t index) { return points.at(index); };
    EXPECT_EQ(resolver.TellApart({L"Аптека", L"Аптека", L"Школа"}, pointOf),
              (std::vector<std::wstring>{L"Брусничный проезд", L"Заозёрный, Васильковый переулок", L""}));
    EXPECT_NE(resolver.TellApart({L"Брусничный проезд", L"Брусничный проезд"}, pointOf).front(), L"Брусничный проезд");
    EXPECT_EQ(resolver.TellApart({L"Аптека", L"Школа", L"Аптека"}, pointOf), std::vector<std::wstring>(3));
}

} // namespace
