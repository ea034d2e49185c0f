#include "city/City.h"
#include "city/MapGeography.h"
#include "map/ui/RouteSearchState.h"
#include "ui/search/TransportTypeSelectCmd.h"
#include "ui/search/routes/RibbonRouteStopSearchCtrl.h"
#include "ui/search/routes/RoutePointItems.h"
#include "ui/search/testing/SearchGroupFixture.h"

using jqMap::tagGeoPoint;
using testing::HasSubstr;

namespace {

constexpr tagGeoPoint kInTown{510813, 525412};

struct RouteFields : SearchGroupFixture {
    RouteFields() {
        drive.ResizeWindow(Frame().Handle(), {1600, 900});
        State().SelectTransportType(0);
        Idle();
    }

    VeskSearchGroup& Group() const {
        return dynamic_cast<VeskSearchGroup&>(
            *Ribbon().TabByTag(VeskMainRibbonBar::kSearchTabTag)->GroupByTag(L"Vesk.Search.Route"));
    }

    CXTPControl& Control(const std::wstring& name) const { return ControlOf(Group(), L"Vesk.Search.Route." + name); }
    VeskPopupCtrl& From() const { return dynamic_cast<RibbonSearchControl&>(Control(L"Start")).GetPopupCtrl(); }
    VeskPopupCtrl& To() const { return dynamic_cast<RibbonSearchControl&>(Control(L"Finish")).GetPopupCtrl(); }
    RouteSearchState& State() const { return context->GetRouteSearchState(); }
    RouteStopList& List() const { return State().GetStopList(); }

    /// Opens a copy of the town in which these tables bear other names. In the file a name follows its length.
    void OpenWithout(std::initializer_list<std::string> tables) {
        std::string bytes = Testing::ReadBytes(Testing::SampleTownPath());
        for (const std::string& table : tables)
            bytes.at(bytes.find(std::string(1, static_cast<char>(table.size())) + table) + table.size()) = '#';

        context.reset();
        const auto path = Testing::WriteScratchFile("lacking.jqdat", bytes);
        context = std::make_unique<BaseViewThreadContext>(AnsiToWide(path.string()));
        context->OpenView();
        Idle();
    }

    /// Types, and takes the first suggestion.
    void Choose(VeskPopupCtrl& field, std::wstring_view text) {
        SetFocus(field.Handle());
        drive.TypeText(text);
        drive.Advance(UniSearchPopupControlBehavior::kDelay);
        drive.TapKey(VK_DOWN);
        Idle();
    }
};

} // namespace

TEST(FindMidmostPoint, TakesThePointNearestToTheTrueMean) {
    constexpr int kHuge = 2'000'000'000;
    const std::pair<std::vector<tagGeoPoint>, int> cases[] = {
        {{{0, 0}, {10, 0}, {100, 0}}, 10},
        {{{-100, 0}, {-10, 0}, {50, 0}}, -10},
        {{{kHuge - 9, 0}, {kHuge, 0}, {kHuge + 9, 0}}, kHuge},
        {{{8, 0}, {2, 0}}, 8},
    };
    for (const auto& [points, x] : cases)
        EXPECT_EQ(FindMidmostPoint(points)->x, x);
    EXPECT_FALSE(FindMidmostPoint({}));
}

TEST_F(RouteFields, EveryKindOfSuggestionBecomesAPoint) {
    std::set<std::string_view> kinds;
    for (const wchar_t* text : {L"Брусничный проезд", L"Брусничный проезд 7", L"Базарный мост", L"район", L"микрорайон",
                                L"квартал", L"парк", L"памятник", L"вокзал", L"остановка"}) {
        Choose(From(), text);
        for (int row = 0; row < std::min(From().GetItemCount(), 4); ++row) {
            kinds.insert(dynamic_cast<const UniSearchItemBase&>(*From().GetItem(row)).GetKind().table);
            EXPECT_EQ(From().GetText(), From().GetItem(row)->GetText());
            EXPECT_TRUE(List().GetEntry(0).HasPoint()) << WideToAnsi(From().GetText());
            drive.TapKey(VK_DOWN);
        }
        Group().ClearAll();
    }
    EXPECT_GE(kinds.size(), 7u);
}

TEST_F(RouteFields, ASightOnAHouseIsThatHouse) {
    Choose(From(), L"Памятник Плетнёву");
    EXPECT_EQ(List().GetStopTitle(0), L"Заозёрный, проспект Свободы, 10");
}

TEST_F(RouteFields, CoordinatesGiveOneRow) {
    const std::wstring place = context->GetCity().GetGeography().FormatLocationCoordinates(kInTown);
    const auto typeText = [&] { return dynamic_cast<VeskPopupCtrlItem&>(*From().GetItem(0)).GetTypeText(); };

    Choose(From(), place);
    ASSERT_EQ(From().GetItemCount(), 1);
    EXPECT_EQ(typeText(), L"Координаты");
    EXPECT_EQ(List().GetStopTitle(0), place);
    EXPECT_NEAR(List().GetEntry(0).point.x, kInTown.x, 50);

    Group().ClearAll();
    Choose(From(), L"10°10'S 20°20'W");
    EXPECT_EQ(typeText(), L"Вне карты");

    Group().ClearAll();
    Choose(From(), L"55°75'N 37°37'E");
    EXPECT_TRUE(List().IsEmpty());
}

TEST_F(RouteFields, SearchesOnlyWithBothEnds) {
    Choose(From(), L"Брусничный проезд 7");
    EXPECT_FALSE(Group().IsSearchEnabled());
    EXPECT_TRUE(To().GetText().empty());

    List().SetFinish({.point = tagGeoPoint{524263, 506934}, .name = L"Рога & копыта", .title = L"Рога & копыта"});
    EXPECT_EQ(To().GetText(), L"Рога & копыта");
    EXPECT_EQ(To().GetItemCount(), 1);
    ASSERT_TRUE(Group().IsSearchEnabled());

    const std::uint32_t startId = List().GetEntry(0).stopId;
    Search(Group());
    EXPECT_EQ(Caption(), L"Поиск проезда : на городском транспорте");
    EXPECT_THAT(Description(), HasSubstr(L"<description>до</description><criterion>Рога &amp; копыта</criterion>"));
    EXPECT_TRUE(HasCriterion(L"vesk_start_stop:feature"));
    EXPECT_EQ(List().GetEntry(0).stopId, startId);

    Group().ClearAll();
    EXPECT_TRUE(List().IsEmpty());
    EXPECT_EQ(From().GetText() + To().GetText(), L"");
}

TEST_F(RouteFields, ATextThatIsNotFoundTakesTheOldPointAwayAndStays) {
    Choose(From(), L"Брусничный проезд 7");
    Choose(To(), L"Базарный мост");
    SetFocus(Frame().Handle());
    SetFocus(To().Handle());
    drive.TypeText(L"ъъъ");
    drive.TapKey(VK_TAB);
    EXPECT_TRUE(List().IsStopEmpty(1));

    List().SetStart({.point = kInTown});
    EXPECT_EQ(To().GetText(), L"ъъъ");
    EXPECT_FALSE(To().GetNote().empty());

    Search(Group());
    EXPECT_THAT(Description(), HasSubstr(L"<description>до</description><criterion>\"ъъъ\" (не найдено)</criterion>"));
    EXPECT_FALSE(HasCriterion(L"vesk_end_stop:point"));

    Group().ClearAll();
    EXPECT_EQ(To().GetText() + To().GetNote(), L"");
}

TEST_F(RouteFields, TheFirstClickSearchesForWhatIsStillBeingTyped) {
    for (const auto& [field, text] : {std::pair{&From(), L"Брусничный проезд 7"}, {&To(), L"Базарный мост"}}) {
        SetFocus(field->Handle());
        drive.TypeText(text);
    }
    Idle();
    Click(Control(L"Search"));
    Idle();
    EXPECT_THAT(Description(), HasSubstr(L"до</description><criterion>Базарный мост</criterion>"));
    EXPECT_TRUE(HasCriterion(L"vesk_end_stop:point"));
}

TEST_F(RouteFields, EmptyingTheStartOfACarRouteLeavesItsOtherPoints) {
    State().SelectTransportType(1);
    List().SetFinish({.point = kInTown, .name = L"Б", .title = L"Б"});
    List().AppendStop({.point = kInTown, .name = L"В"});
    List().SetStart({.point = kInTown, .name = L"А"});

    Choose(From(), L"Брусничный");
    drive.TapKey(VK_UP);
    EXPECT_TRUE(List().IsStopEmpty(0));

    drive.TapKey(VK_DOWN);
    EXPECT_THAT(List().GetStopTitle(0), HasSubstr(L"Брусничный"));
    EXPECT_EQ(List().GetStopTitle(1), L"Б");
}

TEST_F(RouteFields, TheButtonsToggleTheToolThatSetsAPoint) {
    const auto checked = [&] {
        return std::pair(Control(L"StartOnMap").IsChecked(), Control(L"FinishOnMap").IsChecked());
    };

    Click(Control(L"StartOnMap"));
    EXPECT_EQ(checked(), std::pair(true, false));
    Click(Control(L"FinishOnMap"));
    EXPECT_EQ(checked(), std::pair(false, true));
    Click(Control(L"FinishOnMap"));
    EXPECT_EQ(checked(), std::pair(false, false));
}

TEST_F(RouteFields, AVehiclesCommandSelectsIt) {
    using namespace VeskCore;
    const auto twelfth = VeskUtil::MakeCommand<TransportTypeSelectCmd>(State(), nullptr, 12, L"Двенадцатый");
    EXPECT_EQ(Ask(twelfth.As<IControlPlacement>(), &IControlPlacement::get_PlacementCode), L"Vesk:0012");
    EXPECT_EQ(Ask(twelfth.As<IControlAppearance>(), &IControlAppearance::get_Tag), L"Vesk.TransportTypeSelectTag:12");

    const auto car = VeskUtil::MakeCommand<TransportTypeSelectCmd>(State(), nullptr, 1, L"Первый");
    EXPECT_FALSE(VeskUtil::IsCommandChecked(car));
    EXPECT_EQ(car->OnCommand(), S_OK);
    EXPECT_TRUE(VeskUtil::IsCommandChecked(car));
    EXPECT_FALSE(List().IsPublicTransport());
}

TEST_F(RouteFields, ACityOffersOnlyTheNetworksThatItHas) {
    const auto searchedVehicle = [&] {
        List().SetStart({.point = kInTown});
        State().RunRouteSearch();
        return Caption();
    };

    OpenWithout({"ctr_route"});
    EXPECT_THAT(State().GetTransportTypeCaptions(),
                testing::ElementsAre(L"На легковом автомобиле", L"На грузовом автомобиле"));
    State().SelectTransportType(1);
    EXPECT_THAT(searchedVehicle(), HasSubstr(L"на грузовом автомобиле"));

    // The lorry is remembered from the city before.
    OpenWithout({"route_edge"});
    EXPECT_THAT(State().GetTransportTypeCaptions(), testing::ElementsAre(L"Городской транспорт"));
    EXPECT_THAT(searchedVehicle(), HasSubstr(L"на городском транспорте"));

    OpenWithout({"ctr_route", "route_edge"});
    EXPECT_FALSE(Ribbon().TabByTag(VeskMainRibbonBar::kSearchTabTag)->GroupByTag(L"Vesk.Search.Route"));
}
