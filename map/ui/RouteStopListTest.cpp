#include "api/util/values/CriteriaSet.h"
#include "api/util/values/Geometry.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "city/Stations.h"
#include "directory/DirectoryCollection.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/routes/CarTransportTypes.h"
#include "map/ui/routes/RouteSettingsCOMObject.h"
#include "map/ui/testing/RouteFixture.h"

using namespace VeskCore;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class RouteStops : public RouteFixture {
protected:
    /// For a car: an entry for each letter, which is its name and its title; "-" is an empty one.
    void Fill(std::wstring_view letters) {
        const auto entry = [](wchar_t letter) {
            const std::wstring name(1, letter);
            return letter == L'-' ? RouteStopEntry{} : RouteStopEntry{.point = kWest, .name = name, .title = name};
        };
        Stops().ResetToCarType();
        Stops().Clear();
        Stops().SetStart(entry(letters[0]));
        Stops().SetFinish(entry(letters[1]));
        for (const wchar_t letter : letters.substr(2))
            Stops().AppendStop(entry(letter));
    }

    std::wstring Letters() const {
        std::wstring letters;
        for (int index = 0; index < Stops().GetCount(); ++index)
            letters += Stops().IsStopEmpty(index) ? L"-" : Stops().GetStopTitle(index);
        return letters;
    }

    std::pair<int, int> Ends() const { return {Stops().GetStartIndex(), Stops().GetFinishIndex()}; }

    std::map<std::wstring, Variant> Criteria() const {
        const auto set = VeskUtil::CreateCriteriaSet();
        EXPECT_TRUE(Stops().WriteCriteria(set));
        std::map<std::wstring, Variant> criteria;
        for (LONG index = 0; index < Ask(set, &ICriteriaSet::get_Count); ++index)
            criteria[Ask(set, &ICriteriaSet::get_CriterionName, index)] =
                Ask(set, &ICriteriaSet::get_CriterionValue, index);
        return criteria;
    }
};

/// A city with one byte changed, so that it opens, but its kinds of cars cannot be read.
std::wstring CityWithDamagedCars() {
    VeskData::table_set_content tables;
    tables.table("route_edge");
    tables.table("route_tr_type").add_row({{"name", L"Легковой"}, {"code", L"car"}});
    const std::string sound = Testing::ReadBytes(Testing::WriteCity("damaged.jqdat", {}, std::move(tables)));
    for (std::size_t at = 0; at < sound.size(); ++at) {
        std::string bytes = sound;
        bytes[at] = static_cast<char>(~bytes[at]);
        const std::wstring path = Utf8ToWide(Testing::WriteScratchFile("damaged.jqdat", bytes).string());
        bool isOpen = false;
        try {
            City city(path);
            isOpen = city.HasRoadNetwork();
            GetCarTransportTypes(city);
        } catch (const std::exception&) {
            if (isOpen)
                return path;
        }
    }
    return {};
}

struct CountingListener : IRouteSettingsStopsChangeListener {
    void OnStopsChanged() override {
        ++heard;
        if (then)
            then();
    }

    int heard = 0;
    std::function<void()> then;
};

TEST_F(RouteStops, TheEndsAreTheOutermostPoints) {
    const struct {
        const wchar_t* letters;
        std::pair<int, int> ends;
        bool ready;
    } cases[] = {
        {L"--", {0, 1}, false},  {L"A-", {0, 1}, false},  {L"-B", {0, 1}, false},  {L"AB", {0, 1}, true},
        {L"-A-", {1, 2}, false}, {L"--B", {0, 2}, false}, {L"-A-B", {1, 3}, true}, {L"AB--", {0, 1}, true},
    };
    for (const auto& [letters, ends, ready] : cases) {
        SCOPED_TRACE(letters);
        Fill(letters);
        EXPECT_EQ(Ends(), ends);
        EXPECT_EQ(Stops().IsReady(), ready);
    }
}

TEST_F(RouteStops, PublicTransportKeepsItsEndsUntilEntriesComeOrGo) {
    Fill(L"ABCD");
    Stops().SetTransportType(RouteStopList::kPublicTransport);
    Stops().ClearStop(-1);
    EXPECT_EQ(Ends(), std::pair(0, 3));
    EXPECT_FALSE(Stops().IsReady());

    Stops().RemoveStop(3);
    EXPECT_EQ(Ends(), std::pair(0, 2));
    EXPECT_TRUE(Stops().IsReady());
}

TEST_F(RouteStops, EntriesAreRemovedSwappedAndReversed) {
    using List = RouteStopList;
    const struct {
        const wchar_t* before;
        bool (*change)(List&);
        const wchar_t* after; ///< null when the change is refused
    } cases[] = {
        {L"ABC", [](List& list) { return list.RemoveStop(0); }, L"BC"},
        {L"ABC", [](List& list) { return list.RemoveStop(-1); }, L"AB"},
        {L"AB", [](List& list) { return list.RemoveStop(0); }, L"-B"},
        {L"AB", [](List& list) { return list.RemoveStop(2); }, nullptr},
        {L"AB", [](List& list) { return list.ClearStop(-2); }, nullptr},
        {L"AB", [](List& list) { return list.SetStopFeature(2, nullptr, 1, L"X"); }, nullptr},
        {L"ABC", [](List& list) { return list.SwapStops(2, -1); }, L"ACB"},
        {L"AB", [](List& list) { return list.SwapStops(1, 1); }, nullptr},
        {L"A-BC-", [](List& list) { return list.Reverse(); }, L"CBA"},
        {L"A--", [](List& list) { return list.Reverse(); }, nullptr},
    };
    for (const auto& [before, change, after] : cases) {
        Fill(before);
        EXPECT_EQ(change(Stops()), after != nullptr) << before;
        EXPECT_EQ(Letters(), after ? after : before);
    }
    EXPECT_THROW(Stops().SetStopPoint(7, kWest, L"", L""), std::out_of_range);
}

TEST_F(RouteStops, APointIsCompletedAndGetsAnIdOfItsOwn) {
    Stops().SetStart({.point = kSouth, .stopId = 1});
    Stops().SetStopFeature(-1, nullptr, 1, L"");

    EXPECT_EQ(Stops().GetStopTitle(0), L"проспект Стрельцова, 37");
    EXPECT_EQ(Stops().GetEntry(1).point, context->GetCity().GetStations().GetStationCentre(1));
    EXPECT_EQ(Stops().GetEntry(0).stopId, 1u);
    EXPECT_GT(Stops().GetEntry(1).stopId, 1u);
}

TEST_F(RouteStops, APointIsTakenWhereTheKindsOfCarsAreDamaged) {
    City city(CityWithDamagedCars());
    LocationResolver places(*context);
    RouteStopList stops(city, places);
    EXPECT_NO_THROW(stops.SetStart({.point = kWest, .name = L"A", .title = L"A"}));
    EXPECT_FALSE(stops.IsStopEmpty(0));
}

TEST_F(RouteStops, TheCriteriaNameEachFilledPointAndTheSettingsOfACar) {
    Fill(L"-A-BCD");
    Stops().SetRouteCriterion(RouteStopList::kShortestRoute);
    Stops().SetRoadStateTime(41000.5);

    auto criteria = Criteria();
    for (const auto& [name, letter] : {std::pair{L"vesk_start_stop:name", L"A"},
                                       {L"vesk_middle_stop0:name", L"B"},
                                       {L"vesk_middle_stop1:title", L"C"},
                                       {L"vesk_end_stop:name", L"D"}})
        EXPECT_EQ(BstrView(criteria.at(name).bstrVal), letter);
    EXPECT_EQ(criteria.at(L"vesk_middle_stops_count").lVal, 2);
    EXPECT_EQ(criteria.at(L"vesk_end_stop:stop_id").ulVal, Stops().GetEntry(5).stopId);
    EXPECT_EQ(VeskUtil::ReadMapPoint(QueryAs<IMapPoint>(criteria.at(L"vesk_end_stop:point").punkVal)), kWest);

    using VeskHidden::IRouteSettingsPriv;
    const auto settings = QueryAs<IRouteSettingsPriv>(criteria.at(L"vesk_routing_settings").punkVal);
    EXPECT_EQ(Ask(settings, &IRouteSettingsPriv::GetRouteOption), RouteStopList::kShortestRoute);
    EXPECT_EQ(Ask(settings, &IRouteSettingsPriv::GetRouteTime), 41000.5);
    EXPECT_TRUE(Ask(settings, &IRouteSettingsPriv::GetPriorities).As<Private::IRoutePrioritiesInternal>());

    Stops().Clear();
    Stops().SetTransportType(RouteStopList::kPublicTransport);
    EXPECT_THAT(Criteria(), ElementsAre(testing::Key(L"vesk_middle_stops_count"), testing::Key(L"vesk_vehicle_type")));
}

TEST_F(RouteStops, TheSearchTellsItsTransportAndItsEnds) {
    Stops().SetStart({.point = kWest, .name = L"Рога", .title = L"Рога & <Копыта>"});
    Search().RunRouteSearch();

    const DirectoryCollection& directories = context->GetDirectoryCollection();
    EXPECT_THAT(directories.GetSearchCaption(), testing::EndsWith(L": на городском транспорте"));
    EXPECT_THAT(directories.MakeSearchDescriptionText(false), HasSubstr(L"Вы искали как проехать"));
    EXPECT_THAT(directories.MakeSearchDescriptionText(false), HasSubstr(L"Рога & <Копыта>"));
}

TEST_F(RouteStops, AMutedListenerMissesOneChangeAndARemovedOneAll) {
    CountingListener muted, remover, removed;
    remover.then = [&] { Stops().RemoveListener(&removed); };
    for (CountingListener* listener : {&muted, &remover, &remover, &removed})
        Stops().AddListener(listener);

    Stops().MuteListenerOnce(&muted);
    Stops().Clear();
    Stops().SetRoadStateTime(1);
    Stops().ResetToCarType();
    EXPECT_THAT((std::array{muted.heard, remover.heard, removed.heard}), ElementsAre(1, 2, 0));

    Stops().RemoveListener(&muted);
    Stops().RemoveListener(&remover);
}

TEST_F(RouteStops, TheTransportTypeIsOneThatTheCityHas) {
    EXPECT_THAT(Search().GetTransportTypeCaptions(),
                ElementsAre(L"Городской транспорт", L"На легковом автомобиле", L"На грузовом автомобиле"));
    Stops().SetTransportType(L"rocket");
    EXPECT_EQ(Search().GetTransportTypeIndex(), 1);

    Search().SelectTransportType(2);
    const std::wstring lorry = Stops().GetTransportType();
    Search().SelectTransportType(0);
    EXPECT_TRUE(Stops().IsPublicTransport());
    Search().SelectTransportType(9);
    EXPECT_EQ(Stops().GetTransportCaption(), L"на грузовом автомобиле");

    context->GetRuntimeOptions()->GetRouteTransportType()->Set(lorry);
    Open();
    EXPECT_EQ(Search().GetTransportTypeIndex(), 2);
    context->GetRuntimeOptions()->GetRouteTransportType()->Set(RouteStopList::kPublicTransport);
}

TEST_F(RouteStops, TheOtherKindsOfTransportAreOfferedAsLinks) {
    Search().SelectTransportType(2);
    const std::wstring lorry = Stops().GetTransportType();
    Search().SelectTransportType(1);

    EXPECT_EQ(Stops().MakeSearchAlternateLinks({Stops().GetTransportType()}, L"color:red"),
              L"<a href=\"search_alternate:transport\" style=\"color:red\">на городском транспорте</a>, "
              L"<a href=\"search_alternate:" +
                  lorry + L"\" style=\"color:red\">на грузовом автомобиле</a>");
}

TEST_F(RouteStops, ACityWithoutNetworksHasNoRoutes) {
    OpenTownMapWith({});
    const std::wstring caption = context->GetDirectoryCollection().GetSearchCaption();
    Stops().SetTransportType(L"car");
    Search().ClearRoute();

    EXPECT_TRUE(Stops().IsPublicTransport());
    EXPECT_EQ(context->GetDirectoryCollection().GetSearchCaption(), caption);
    EXPECT_FALSE(Map().GetRouteGraphic());
    EXPECT_FALSE(context->GetCity().GetTransportNetwork());
    EXPECT_TRUE(Stops().GetSearchAlternates({}).empty());
}

} // namespace
