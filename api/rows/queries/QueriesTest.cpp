#include "api/idl/Criteria.h"
#include "api/map/MapCOMObject.h"
#include "api/rows/testing/RowTesting.h"
#include "map/ui/MapView.h"
#include "platform/windows/TestDrive.h"

namespace {

using namespace RowTesting;
using namespace VeskCore;
using testing::ElementsAre;
using testing::IsEmpty;
using Criteria = std::vector<std::pair<std::wstring, Variant>>;

struct Queries : TownFixture {
    ComPtr<IQuery> Make(const wchar_t* type, const Criteria& criteria = {}) const {
        const auto query = Ask(database, &IDatabase::CreateQuery, type);
        for (const auto& [name, value] : criteria)
            Tell(query, &IQuery::AddCriterion, name, value);
        return query;
    }

    Numbers Found(const wchar_t* type, const Criteria& criteria) const {
        const auto query = Make(type, criteria);
        const HRESULT result = query->Execute();
        Numbers found;
        while (const Row row = Ask(query, &IQuery::Fetch))
            found.push_back(IndexOf(row));
        EXPECT_EQ(result, found.empty() ? S_FALSE : S_OK);
        return found;
    }

    static Numbers RowsWhere(std::string_view name, auto passes) {
        const VeskData::table_content table = Dumped(name);
        Numbers rows;
        for (std::uint32_t row = 1; row <= table.row_count(); ++row)
            if (passes(table, row))
                rows.push_back(row);
        return rows;
    }
};

TEST_F(Queries, FindCitiesStreetsAndAddressesAsTheRowsHaveThem) {
    EXPECT_THAT(Found(L"city", {}), ElementsAre(1, 2));
    EXPECT_THAT(Found(L"city", {{L"city_name_part", L"ЗАОЗ"}}), ElementsAre(2));

    for (const LONG city : {1, 2}) {
        const Numbers lanes = RowsWhere("street", [&](auto& streets, auto row) {
            return streets.number(row, "city") == city && streets.number(row, "is_dir") &&
                   streets.text(row, "name").find(L"улица") != std::wstring::npos;
        });
        const std::pair<std::wstring, Variant> ways[] = {{L"city_index", std::to_wstring(city)},
                                                         {L"city_name", city == 1 ? L"ольх" : L"заоз"}};
        for (const auto& way : ways)
            EXPECT_EQ(Found(L"street", {way, {L"street_name_part", L"УЛИЦА"}, {L"belong", L"directory"}}), lanes);
    }
    EXPECT_THAT(Found(L"street", {{L"city_name", L"Нигде"}}), IsEmpty());
    EXPECT_EQ(Found(L"street", {}).size(), Found(L"street", {{L"belong", L"map"}}).size() + 1);

    const Numbers houses = RowsWhere("address_elem", [](auto& addresses, auto row) {
        return addresses.number(row, "street") == 1 && addresses.number(row, "is_map") &&
               addresses.text(row, "building").find(L'1') != std::wstring::npos;
    });
    ASSERT_FALSE(houses.empty());
    EXPECT_EQ(Found(L"address", {{L"street_index", LONG{1}}, {L"number_part", L"1"}, {L"belong", L"map"}}), houses);
}

TEST_F(Queries, RefuseWhatTheyCannotUseAndDoNotKeepIt) {
    const std::tuple<const wchar_t*, const wchar_t*, Variant> cases[] = {
        {L"city", L"city_name", L"x"},          {L"city", L"city_name_part", LONG{1}},
        {L"street", L"belong", L"Map"},         {L"street", L"city_index", LONG{3}},
        {L"address", L"street_index", LONG{0}}, {L"address", L"street_index", L"first"},
        {L"spatial", L"layer", LONG{5}},        {L"spatial", L"filter", database.Get()},
    };
    for (const auto& [type, name, value] : cases) {
        const auto query = Make(type);
        EXPECT_EQ(query->AddCriterion(Bstr(name).Get(), value), E_INVALIDARG) << WideToAnsi(name);
        EXPECT_TRUE(Ask(query.As<ICriteriaSet>(), &ICriteriaSet::get_Empty));
    }
    EXPECT_EQ(Make(L"street", {{L"city_index", LONG{1}}})->AddCriterion(Bstr(L"city_name").Get(), Variant(L"x")),
              E_FAIL);
    EXPECT_EQ(Make(L"address")->Execute(), E_FAIL);
    EXPECT_EQ(Make(L"spatial")->Execute(), E_FAIL);
}

struct SpatialQuery : TestDrive, Queries {};

TEST_F(SpatialQuery, FindsTheBuildingsOfADistrict) {
    context.OpenView();
    ILayerCollection* const layers = &context.GetMapView().GetMapCOMObject();
    const auto buildings = Ask(layers, &ILayerCollection::FindLayer, L"Vesk_Map_UMLRHOUS");
    const Row district = Record(L"vesk_map_district", 1);
    const Numbers found =
        Found(L"spatial", {{L"layer", buildings.Get()}, {L"filter", district.Get()}, {L"layer", database.Get()}});

    const VeskData::table_content addresses = Dumped("address_elem");
    const auto addressesOfBranch = DumpedIndex("fil_to_addrelem");
    const auto branchesOfDistrict = DumpedIndex("district_to_fil");
    for (const std::uint32_t branch : branchesOfDistrict.at(1))
        EXPECT_THAT(found, testing::Contains(addresses.number(addressesOfBranch.at(branch).front(), "map_oid")));
    EXPECT_LT(found.size(), Count(L"vesk_map_building") * 3 / 4);
}

} // namespace
