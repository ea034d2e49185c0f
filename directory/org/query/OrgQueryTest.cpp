#include "directory/org/query/OrgQuery.h"

#include "api/idl/Criteria.h"
#include "city/City.h"
#include "city/Stations.h"
#include "directory/SpatialFilters.h"
#include "directory/org/testing/OrgFixture.h"
#include "map/ui/testing/MapCities.h"

using namespace testing;
using namespace VeskCore;

namespace {

class OrgQueryTest : public OrgFixture {
protected:
    OrgQueryAnswer Query(const Criteria& criteria) const {
        return RunOrgQuery(*Directory().Get(), context->GetMapObjectInfoActions(), MakeCriteria(criteria));
    }

    Rows Found(const Criteria& criteria) const {
        Rows rows;
        const OrgQueryAnswer answer = Query(criteria);
        for (const auto& org : answer.result->organisations)
            rows.push_back(org->record.org);
        return rows;
    }

    static Variant Circle(jqMap::tagGeoPoint centre, int metres) {
        return CreateSpatialFilterObject(VeskData::make_filter_spatial_circle(centre.x, centre.y, metres * 100)).Get();
    }
};

/// For its criterion "own", passes the rows that the criterion's value divides.
class EveryNthRow final : public Object<IStdDirectoryCustomFilterController, IStdDirectoryQuickFilter> {
public:
    HRESULT CustomizeQuery(IDirectoryCriteriaHelper* criteria, IStdDirectoryQueryCustomize* query) override {
        ++calls;
        return ApiCall([&] {
            m_step = Ask(criteria, &IDirectoryCriteriaHelper::get_Criterion, L"own").As(VT_I4).lVal;
            EXPECT_EQ(query->AddFilter(query), E_INVALIDARG);
            return query->AddFilter(static_cast<IStdDirectoryQuickFilter*>(this));
        });
    }

    HRESULT SkipCount(LONG row, LONG* count) override {
        *count = m_step > 0 ? (m_step - row % m_step) % m_step : 0;
        return row > lastRow ? E_FAIL : S_OK;
    }

    int calls = 0;
    LONG lastRow = 1000;

private:
    LONG m_step = 0;
};

TEST_F(OrgQueryTest, ACityWithoutOrganisationsHasNone) {
    OpenCity(Utf8ToWide(Testing::WriteCity("bare.jqdat").string()));
    EXPECT_EQ(Found({{SearchKeywords::searchkwd_name_, L"аптека"}}), Rows());
}

TEST_F(OrgQueryTest, CriteriaCombineAndPaidPlacesLead) {
    const std::pair<std::wstring, Variant> pharmacies{L"vesk_rub:idx", kPharmacies};
    const struct {
        Criteria criteria;
        Rows expected;
    } cases[] = {
        {{pharmacies, {L"vesk_rub:name", L"any"}}, {77, 221, 281, 65, 75, 114, 177}},
        {{pharmacies, {L"vesk_org_advertisers", true}}, {77, 221, 281, 65, 114}},
        {{pharmacies, {L"vesk_addr:idx", 1277}}, {77}},
        {{pharmacies, {L"vesk_name", L"зарлинды"}}, {75}},
        {{pharmacies, {L"vesk_org_idx", 1}}, {}},
        {{{L"vesk_org_idx", 151}}, {151}},
        {{{L"vesk_org_idx", 224}, {L"vesk_name", L"Рога & \"Копыта\" <Люкс>, кофейня"}}, {224}},
        {{{L"vesk_phone", L"3965255"}}, {1}},
        {{{L"vesk_phone", L"81233965255"}}, {1}},
        {{{L"vesk_eaddr", L"avtoformat"}}, {1}},
        {{{L"vesk_eaddr", L"https://www.avtoformat/"}}, {1}},
        {{{L"vesk_eaddr", L"avtoformat/"}}, {1}},
        {{{L"vesk_name", L" http://avtoformat.example/"}}, {1}},
        {{{L"vesk_eaddr", L"mailto:info@avtoformat"}}, {1}},
        {{{L"vesk_eaddr", L"\u202Ainfo@avto\u00ADformat\u202C"}}, {1}},
        // No word begins so: the middle of a name is the last resort.
        {{{L"vesk_name", L"анацея"}}, {177}},
        {{{L"vesk_name", L"кт"}}, {}},
        {{{L"vesk_rub:idx", 0}}, {}},
        {{{L"vesk_org_idx", 100'000}}, {}},
        {{{L"vesk_sight:idx", 100'000}}, {}},
        {{{L"vesk_microdistrict:idx", 100'000}}, {}},
        {{pharmacies, {L"vesk_route:idx", 1}}, {}},
    };
    for (const auto& [criteria, expected] : cases)
        EXPECT_EQ(Found(criteria), expected) << WideToAnsi(criteria.back().first);

    EXPECT_FALSE(Query({{L"vesk_route:idx", 1}}).isUnderstood);
    EXPECT_THROW(Query({{L"vesk_rub:idx", L"аптеки"}}), _com_error);
}

TEST_F(OrgQueryTest, BetterMatchesOfTheTextGoBeforeTheAlphabet) {
    const OrgQueryAnswer answer = Query({{L"vesk_name", L"гранит "}});
    ASSERT_EQ(answer.result->organisations.size(), 4u);
    EXPECT_EQ(answer.result->organisations.front()->record.name, std::wstring(L"Гранит, оконная компания"));
}

TEST_F(OrgQueryTest, NumbersInNamesCountAsNumbers) {
    VeskData::table_set_content tables;
    for (const wchar_t* name : {L"Школа №10", L"Школа №2", L"Школа №1"})
        tables.table("org").add_row({{"name", name}});
    OpenCity(Utf8ToWide(Testing::WriteCity("schools.jqdat", jqMap::TestMap().Write(), tables).string()));
    EXPECT_EQ(Found({}), (Rows{3, 2, 1}));
}

TEST_F(OrgQueryTest, TextFindsRubricsByNameAndSynonym) {
    EXPECT_THAT(Query({{L"vesk_name", L"риелтор"}}).rubrics, Contains(FieldsAre(7u, L"Риелторы")));
    EXPECT_THAT(Query({{L"vesk_name", L"аптека"}}).rubrics, Contains(FieldsAre(kPharmacies, L"")));
}

TEST_F(OrgQueryTest, AnAddressNamesItsHouseEvenWithoutFirms) {
    const OrgQueryAnswer answer = Query({{L"vesk_addr:idx", 1}});
    EXPECT_THAT(answer.result->organisations, IsEmpty());
    EXPECT_EQ(answer.result->building, 540u);
    EXPECT_EQ(Found({{L"vesk_addr:mapidx", 190}}).size(), 100u);
}

TEST_F(OrgQueryTest, PlacesFindWhatLiesInAndAroundThem) {
    const Rows all = Found({{L"vesk_org_advertisers", false}});
    for (const auto& place : Criteria{
             {L"vesk_district:idx", 4}, {L"vesk_city:idx", 1}, {L"vesk_sight:idx", 3}, {L"vesk_addr:street:idx", 85}})
        EXPECT_THAT(Found({place}), SizeIs(AllOf(Gt(0u), Lt(all.size())))) << WideToAnsi(place.first);

    for (const wchar_t* kind : {L"vesk_microdistrict:idx", L"vesk_terr:idx", L"vesk_road_name:idx"}) {
        std::size_t inFirstTwenty = 0;
        for (LONG row = 1; row <= 20; ++row)
            inFirstTwenty += Found({{kind, row}}).size();
        EXPECT_THAT(inFirstTwenty, AllOf(Gt(0u), Lt(all.size()))) << WideToAnsi(kind);
    }

    // The stops of a station stand within 50 m of its centre.
    const jqMap::tagGeoPoint centre = context->GetCity().GetStations().GetStationCentre(4);
    const Rows near = Found({{L"vesk_station:idx", 4}});
    EXPECT_THAT(near, Not(IsEmpty()));
    EXPECT_THAT(near, IsSupersetOf(Found({{L"vesk_spatial", Circle(centre, 450)}})));
    EXPECT_THAT(near, IsSubsetOf(Found({{L"vesk_spatial", Circle(centre, 550)}})));

    // With its name, it is asked for its routes.
    EXPECT_FALSE(Query({{L"vesk_station:idx", 4}, {L"vesk_station:name", L"Восточная"}}).isUnderstood);
}

TEST_F(OrgQueryTest, PlugInsFilterByTheirOwnCriteria) {
    const Criteria criteria = {{L"vesk_rub:idx", kPharmacies}, {L"own", 3}};
    EXPECT_THAT(Found(criteria), IsEmpty());

    const auto plugin = MakeObject<EveryNthRow>();
    ASSERT_EQ(Directory()->RegisterController(plugin.As<IUnknown>().Get()), S_OK);
    EXPECT_THAT(Found(criteria), ElementsAre(75, 114, 177));

    plugin->lastRow = 120;
    EXPECT_THAT(Found(criteria), ElementsAre(75, 114));

    plugin->calls = 0;
    EXPECT_THAT(Found({{L"vesk_rub:idx", kPharmacies}}), SizeIs(7));
    EXPECT_EQ(plugin->calls, 0);
}

} // namespace
