#include "api/rows/VeskCOMDatabase.h"

#include "api/idl/Criteria.h"
#include "api/rows/Features.h"
#include "api/rows/RowTypes.h"
#include "api/rows/testing/RowTesting.h"
#include "api/util/values/Geometry.h"

namespace {

using namespace RowTesting;
using namespace VeskCore;

struct VeskCOMDatabaseTest : TownFixture {
    Row FindBuilding(const std::wstring& city, const std::wstring& street, const std::wstring& number) const {
        const auto query = Ask(database, &IDatabase::CreateQuery, L"map_building");
        Tell(query, &IQuery::AddCriterion, L"city", city);
        Tell(query, &IQuery::AddCriterion, L"street", street);
        Tell(query, &IQuery::AddCriterion, L"number", number);
        Tell(query, &IQuery::Execute);
        return Ask(query, &IQuery::Fetch);
    }
};

TEST_F(VeskCOMDatabaseTest, EveryAddressOnTheMapLeadsToItsBuildingAndBack) {
    const LONG count = Count(L"vesk_address");
    int onMap = 0;
    for (LONG number = 1; number <= count; number += 7) {
        const Row address = Record(L"vesk_address", number), building = Link(address, L"feature");
        if (!building)
            continue;
        ++onMap;
        const Row street = Link(address, L"street");
        const std::wstring streetName = Value(street, L"name").AsText(), house = Value(address, L"number").AsText();
        const Row found = FindBuilding(Value(Link(street, L"city"), L"name").AsText(), streetName, house);
        ASSERT_EQ(IndexOf(found), IndexOf(building)) << WideToAnsi(streetName + L" " + house);

        int listed = 0;
        for (int item = 1; item <= Value(found, L"addr_count").intVal; ++item)
            listed += Link(found, L"addr_" + std::to_wstring(item)) == address &&
                      Value(found, L"street_" + std::to_wstring(item)).AsText() == streetName &&
                      Value(found, L"number_" + std::to_wstring(item)).AsText() == house;
        EXPECT_EQ(listed, 1);

        const auto feature = found.As<IFeature>();
        const jqMap::tagGeoPoint centre = VeskUtil::ReadMapPoint(Ask(feature, &IFeature::get_CenterPoint));
        const jqMap::GeoRect bounds = VeskUtil::ReadMapRect(Ask(feature, &IFeature::get_BoundRect));
        EXPECT_TRUE(centre.x >= bounds.x1 && centre.x <= bounds.x2 && centre.y >= bounds.y1 && centre.y <= bounds.y2);
    }
    EXPECT_GT(onMap, 20);
}

TEST_F(VeskCOMDatabaseTest, TheQueryTakesAPartOfANameAndRefusesWhatItDoesNotKnow) {
    const Row address = Record(L"vesk_address", 1);
    const std::wstring street = Value(Link(address, L"street"), L"name").AsText();
    EXPECT_EQ(IndexOf(FindBuilding(L"", street.substr(1), Value(address, L"number").AsText())),
              IndexOf(Link(address, L"feature")));
    EXPECT_FALSE(FindBuilding(L"Тверь", street, L"1"));

    const auto query = Ask(database, &IDatabase::CreateQuery, L"map_building");
    EXPECT_EQ(query->AddCriterion(Bstr(L"Street").Get(), Variant(street)), E_INVALIDARG);
    EXPECT_EQ(query->AddCriterion(Bstr(L"number").Get(), Variant(1)), E_INVALIDARG);
    EXPECT_EQ(query->AddCriterion(Bstr(L"street").Get(), Variant(street)), S_OK);
    EXPECT_EQ(Ask(query.As<ICriteriaSet>(), &ICriteriaSet::get_Count), 1);
    EXPECT_EQ(query->Execute(), E_FAIL);
    EXPECT_FALSE(Ask(database, &IDatabase::CreateQuery, L"Map_building"));
}

TEST_F(VeskCOMDatabaseTest, FeaturesAndRowsPointToEachOtherWithoutKeepingEachOtherAlive) {
    const auto walk = [&] {
        const Row street = Link(Record(L"vesk_address", 1), L"street"), city = Link(street, L"city");
        EXPECT_EQ(Link(Link(street, L"feature"), L"street"), street);
        EXPECT_EQ(Link(Link(city, L"feature"), L"city"), city);

        const Row building = Link(Record(L"vesk_address", 1), L"feature");
        EXPECT_EQ(Ask(building, &IDataRow::get_Type), L"vesk_map_building");
        EXPECT_EQ(Link(Link(building, L"addr_1"), L"feature"), building);
        const int layer = building.As<IVeskCOMFeatureInternal>()->GetLayerId();
        EXPECT_EQ(CreateMapFeature(context.GetCOMDatabase(), layer, IndexOf(building)).As<IDataRow>(), building);
        EXPECT_FALSE(CreateMapFeature(context.GetCOMDatabase(), layer, 0));
        EXPECT_FALSE(CreateMapFeature(context.GetCOMDatabase(), -5, 1));

        for (const wchar_t* bad : {L"addr_0", L"addr_99", L"addr_x"})
            EXPECT_EQ(TryValue(building, bad), E_FAIL);
        for (const wchar_t* unknown : {L"", L"street_99", L"Name"})
            EXPECT_EQ(TryValue(building, unknown), S_FALSE);
    };
    // The tables' own objects stay.
    Record(L"vesk_address", 1), Record(L"vesk_map_building", 1);
    const ULONG objects = Platform::ModuleLock::Count();
    walk();
    EXPECT_EQ(Platform::ModuleLock::Count(), objects);
}

TEST_F(VeskCOMDatabaseTest, WhatAClientHoldsFailsOnceTheViewHasClosed) {
    const auto table = Ask(database, &IDatabase::get_Table, L"vesk_map_building");
    const auto query = Ask(database, &IDatabase::CreateQuery, L"map_building");
    const Row building = Ask(table, &ITable::GetRecord, 1);
    const Row org = Record(L"vesk_org", 1), branch = Link(org, L"fil_1"), rubric = Link(org, L"rub_1");
    Value(building, L"name");
    EXPECT_EQ(table->GetRecord(0, Row().Receive()), E_INVALIDARG);

    context.CloseView(false);
    for (const Row& row : {building, org, branch, rubric})
        EXPECT_EQ(TryValue(row, L"name"), E_FAIL);
    EXPECT_EQ(VeskData::ErrorOf([&] { branch.As<IVeskCOMDataRowOrgFilInternal>()->GetContactList(); }),
              "context is absent");
    EXPECT_EQ(building.As<IFeature>()->get_CenterPoint(ComPtr<IMapPoint>().Receive()), E_FAIL);
    EXPECT_EQ(query->Fetch(Row().Receive()), E_FAIL);
    EXPECT_EQ(table->GetRecord(1, Row().Receive()), E_FAIL);
    EXPECT_EQ(database->CreateQuery(nullptr, nullptr), E_FAIL);
}

TEST_F(VeskCOMDatabaseTest, EveryTableHasRowsOfItsTypeUpToItsCount) {
    for (const wchar_t* type :
         {L"vesk_rub1", L"vesk_rub2", L"vesk_rub3", L"vesk_org", L"vesk_city", L"vesk_street", L"vesk_address",
          L"vesk_map_building", L"vesk_map_city", L"vesk_map_district", L"vesk_map_microdistrict", L"vesk_map_street",
          L"vesk_map_stationbay", L"vesk_map_territory", L"vesk_map_sight", L"vesk_map_rwstation"}) {
        SCOPED_TRACE(WideToAnsi(type));
        const auto table = Table(type);
        EXPECT_EQ(table, Table(type));
        EXPECT_EQ(Ask(table, &ITable::get_Type), type);
        EXPECT_EQ(table.As<IStableTable>() != nullptr, type == std::wstring(L"vesk_org"));
        EXPECT_EQ(table->GetRecord(Count(type) + 1, Row().Receive()), E_INVALIDARG);

        const Row last = Record(type, Count(type));
        EXPECT_EQ(last, Record(type, Count(type)));
        EXPECT_EQ(Ask(last, &IDataRow::get_Type), type);
        EXPECT_EQ(IndexOf(last), Count(type));
    }
    for (const wchar_t* unknown : {L"vesk_org_fil", L"vesk_wrk_time", L"VESK_ORG"})
        EXPECT_EQ(database->get_Table(Bstr(unknown).Get(), ComPtr<ITable>().Receive()), S_FALSE);
}

TEST_F(VeskCOMDatabaseTest, AChildDoesNotKeepItsParent) {
    struct Child : Object<VeskCOMDataRowWithParent> {
        explicit Child(VeskCOMDatabase& database) { Init(database, RowType::kRub2, 1); }
        bool LoadValue(const std::wstring&) override { return false; }
    };
    const auto child = MakeObject<Child>(context.GetCOMDatabase());
    Row parent = Record(L"vesk_street", 1);
    child->SetParent(parent.Get());
    EXPECT_EQ(Link(child, L"parent"), parent);
    parent = nullptr;
    EXPECT_EQ(TryValue(child, L"parent"), E_FAIL);
}

} // namespace
