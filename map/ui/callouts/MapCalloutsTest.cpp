#include "map/ui/callouts/MapCallouts.h"

#include "api/map/MapInfoControllers.h"
#include "api/rows/Features.h"
#include "api/util/values/Geometry.h"
#include "app/view/actions/VeskActionContainer.h"
#include "app/view/options/RuntimeOptions.h"
#include "core/system/PostponedExec.h"
#include "directory/DirectoryCollection.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/ui/callouts/VeskCalloutPopupMenu.h"
#include "map/ui/testing/CalloutFixture.h"
#include "map/ui/testing/TestMarkBlock.h"
#include "platform/windows/Input.h"

namespace {

using namespace jqMap;
using namespace VeskCore;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

constexpr std::uint32_t kHouseOfFirms = 190;
constexpr std::uint32_t kCornerHouse = 1149;
constexpr std::uint32_t kHouseOfVillage = 855;
constexpr std::uint32_t kHouseWithoutAddress = 57;
constexpr std::uint32_t kHouseOfSights = 130;
constexpr std::uint32_t kSightOnThatHouse = 6;

class MapCalloutsTest : public CalloutFixture {
protected:
    /// Options outlast a view.
    ~MapCalloutsTest() override {
        context->GetRuntimeOptions()->GetCalloutAutoSize()->Set(true);
        context->GetRuntimeOptions()->GetWhoHere()->Set(false);
        context->GetRuntimeOptions()->GetFlyToBoundaryObjects()->Set(true);
    }

    ComPtr<ICallout> OpenHouse(std::uint32_t house) const {
        return Map().ShowObjectCallout(MapView::m_cstrLayNameHouse, house);
    }

    ComPtr<ICallout> ToggleHouse(std::uint32_t house) const {
        const GeoObject& object = *Layer(MapView::m_cstrLayNameHouse).GetObject(house);
        return Map().ShowObjectCalloutAt(CentreOf(object), object.GetLayerCode(), house, true);
    }

    static SIZE SizeOf(const ComPtr<ICallout>& callout) {
        const RECT page = Shown(callout).GetContentRect();
        return {Width(page), Height(page)};
    }

    static void Resize(const ComPtr<ICallout>& callout, SIZE size) {
        const RECT page = Shown(callout).GetContentRect();
        Shown(callout).SetContentRect({page.left, page.top, page.left + size.cx, page.top + size.cy});
    }

    void Identify(std::string_view layer, std::uint32_t object) {
        View().SelectObject(Map().GetLayerId(layer), object, SelectMode::Identify);
        Idle();
    }

    std::wstring Sought() const { return context->GetDirectoryCollection().GetSearchDescription(); }
};

TEST_F(MapCalloutsTest, OnlyAHouseWithAnAddressGivesItsCalloutATitle) {
    const struct {
        const char* layer;
        std::uint32_t object;
        const wchar_t* title;
    } cases[] = {{"UMLRHOUS", kHouseOfFirms, L"Брусничный проезд, 7"},
                 {"UMLRHOUS", kHouseOfVillage, L"Заозёрный, Васильковый переулок, 1"},
                 {"UMLRHOUS", kHouseWithoutAddress, L""},
                 {"UMLRULIC", 1, L""}};
    for (const auto& [layer, object, title] : cases)
        EXPECT_EQ(Shown(Map().ShowObjectCallout(layer, object)).GetTitle(), title);

    const std::wstring house = Shown(OpenHouse(kHouseOfSights)).GetTitle();
    EXPECT_EQ(Shown(Map().ShowObjectCallout("UMLRPOIS", kSightOnThatHouse)).GetTitle(), house);
}

TEST_F(MapCalloutsTest, AnInfoCardCarriesItsFeatureForGood) {
    const auto feature = CreateMapFeature(context->GetCOMDatabase(), Map().GetLayerId("UMLRHOUS"), kHouseOfFirms);
    const auto callout = Ask(&Map().GetMapCOMObject(), &IMap2::CreateInfoCard, feature);

    EXPECT_EQ(Ask(callout, &ICallout::get_Tag), L"i_190Vesk_Map_UMLRHOUS");
    EXPECT_EQ(callout->put_CustomData(Variant(1)), E_FAIL);
    EXPECT_EQ(QueryAs<IFeature>(Ask(callout, &ICallout::get_CustomData).punkVal), feature);
}

TEST_F(MapCalloutsTest, ACalloutOutOfSightIsReplacedByOneLikeIt) {
    context->GetRuntimeOptions()->GetCalloutAutoSize()->Set(false);
    const auto older = ToggleHouse(kHouseOfFirms);
    Shown(older).ActivateTab(2);
    Resize(older, {250, 90});
    Show(kPlace, 2000);

    const auto newer = ToggleHouse(kHouseOfFirms);
    EXPECT_THAT(Callouts(), testing::ElementsAre(&Shown(newer)));
    EXPECT_EQ(Shown(newer).GetActiveTab(), 2);
    EXPECT_EQ(SizeOf(newer), (SIZE{250, 90}));

    EXPECT_FALSE(ToggleHouse(kHouseOfFirms));
    EXPECT_THAT(Callouts(), IsEmpty());
}

TEST_F(MapCalloutsTest, WithoutAutoSizeALayersCalloutsKeepTheLastSize) {
    constexpr SIZE kChosen{222, 111};
    Resize(OpenHouse(kHouseOfFirms), kChosen);
    EXPECT_NE(SizeOf(OpenHouse(kCornerHouse)), kChosen);

    context->GetRuntimeOptions()->GetCalloutAutoSize()->Set(false);
    Resize(OpenHouse(kHouseOfFirms), kChosen);
    EXPECT_EQ(SizeOf(OpenHouse(kCornerHouse)), kChosen);
    EXPECT_NE(SizeOf(Map().ShowObjectCallout("UMLRULIC", 1)), kChosen);
    EXPECT_EQ(SizeOf(OpenHouse(kHouseOfSights)), kChosen);
}

TEST_F(MapCalloutsTest, WithNothingToTellNothingOpens) {
    const auto open = OpenHouse(kCornerHouse);
    Map().GetMapInfoControllers().As<Private::IMapInfoControllersInternal>()->Clear();
    EXPECT_FALSE(OpenHouse(kHouseOfFirms));
    EXPECT_THAT(Callouts(), testing::ElementsAre(&Shown(open)));

    EXPECT_FALSE(Map().ShowObjectCalloutAt(kPlace, 0, 1, true));
    EXPECT_THAT(Callouts(), IsEmpty());
}

TEST_F(MapCalloutsTest, ATallerTabNeitherCoversTheAnchorNorLeavesTheMap) {
    Show(CentreOf(*Layer("UMLRHOUS").GetObject(kHouseOfFirms)), 2000);
    JQCallout& callout = Shown(OpenHouse(kHouseOfFirms));
    const int before = Height(callout.GetOuterRect());
    ClickAt(CentreOf(callout.GetTab(2)->GetHeaderRect()));

    const RECT frame = callout.GetOuterRect();
    EXPECT_GT(Height(frame), before);
    EXPECT_EQ(Joined(frame, View().GetControlsRect()), View().GetControlsRect());
    EXPECT_FALSE(PtInRect(&frame, callout.GetAnchorPixel()));
}

TEST_F(MapCalloutsTest, InASmallWindowATabScrollsBeforeItWouldCoverTheAnchor) {
    MoveWindow(Frame().Handle(), 0, 0, 800, 600, TRUE);
    Idle();
    context->GetRuntimeOptions()->GetFlyToBoundaryObjects()->Set(false);
    const RECT area = View().GetControlsRect();

    for (const int y : {area.top + 30, CentreOf(area).y - 8, CentreOf(area).y + 8, area.bottom - 30}) {
        const tagGeoPoint anchor = DeviceToMap(*TransformOf(View()), {CentreOf(area).x, y});
        JQCallout& callout =
            Shown(Map().ShowObjectCalloutAt(anchor, Map().GetLayerId("UMLRHOUS"), kHouseOfFirms, false));
        for (const int tab : {1, 2}) {
            callout.ActivateTab(tab);
            const RECT frame = callout.GetOuterRect();
            EXPECT_EQ(Joined(frame, area), area) << y;
            EXPECT_FALSE(PtInRect(&frame, callout.GetAnchorPixel())) << y;
        }
        View().CloseCallouts();
    }
}

TEST_F(MapCalloutsTest, WhatIsCutHasAToolTipAndTheActiveHeaderAlwaysShows) {
    const auto object = OpenHouse(kHouseOfFirms);
    JQCallout& callout = Shown(object);
    const POINT heading{callout.GetOuterRect().left + 20, callout.GetOuterRect().top + 15};
    ToolTipInfo tip;
    callout.GetToolTip(heading, tip);
    EXPECT_EQ(tip.text, L"");

    const std::wstring endless(200, L'ж');
    Tell(object, &ICallout::put_Title, endless);
    callout.GetToolTip(heading, tip);
    EXPECT_EQ(tip.text, endless);

    for (int tab = 0; tab < 6; ++tab)
        Ask(object, &ICallout::AddTab, L"Ещё одна вкладка");
    EXPECT_EQ(callout.GetTab(8)->GetHeaderRect(), RECT{});
    callout.ActivateTab(8);
    EXPECT_NE(callout.GetTab(8)->GetHeaderRect(), RECT{});
}

TEST_F(MapCalloutsTest, TheMenuClosesWithItsCallout) {
    JQCallout& callout = Shown(OpenHouse(kHouseOfFirms));
    bool wasOpen = false;
    context->GetPostponedExec()->Post([&] {
        wasOpen = GetCapture() && (callout.GetMenuButtonState() & kButtonPressed);
        View().CloseCallouts();
    });

    // Would not return if the menu stayed.
    VeskCalloutPopupMenu(*context, callout).Show(400, 400, {});
    EXPECT_TRUE(wasOpen);
    EXPECT_FALSE(GetCapture());
}

TEST_F(MapCalloutsTest, AClickSearchesTheDirectoryOnlyForALogoOrWhenAskedWhoIsHere) {
    Identify("UMLRHOUS", kHouseOfFirms);
    EXPECT_THAT(Sought(), testing::Not(HasSubstr(L"Брусничный")));

    context->GetRuntimeOptions()->GetWhoHere()->Set(true);
    Identify("UMLRHOUS", kHouseOfFirms);
    EXPECT_THAT(Sought(), HasSubstr(L"Брусничный"));

    Identify("LOGOALLR", 1);
    EXPECT_THAT(Sought(), HasSubstr(L"Показать организацию по логотипу"));
}

TEST_F(MapCalloutsTest, AClickOnAMarkChoosesItsTabAndDoesNotAskWhoIsHere) {
    ILayerCollection* const layers = &Map().GetMapCOMObject();
    const auto houses = Ask(layers, &ILayerCollection::FindLayer, L"Vesk_Map_UMLRHOUS").As<IVeskLayer>();
    const auto block = MakeObject<TestMarkBlock>(L"Block", RGB(250, 20, 250));
    Tell(Ask(layers, &ILayerCollection::get_MapInfoLayer, houses), &IMapInfoLayer::Register, block);
    const auto house = CreateMapFeature(context->GetCOMDatabase(), Map().GetLayerId("UMLRHOUS"), kHouseOfFirms);
    Tell(block->filler, &IMapInfoLayerFiller::AddByFeature, house);

    const tagGeoPoint point = VeskUtil::ReadMapPoint(Ask(house, &IFeature::get_CenterPoint));
    Map().SetHouses3D(false);
    Show(point, 1500);
    context->GetRuntimeOptions()->GetWhoHere()->Set(true);
    const auto tabAfterClick = [&](int below) {
        View().CloseCallouts();
        // As the application's loop does between two clicks.
        context->GetActionContainer().SetContext(nullptr);
        const POINT mark = MapToDevice(*TransformOf(View()), point);
        ClickAt({mark.x, mark.y + below});
        const JQCallout& callout = *Callouts().at(0);
        return callout.GetTab(callout.GetActiveTab())->GetTitle();
    };

    EXPECT_EQ(tabAfterClick(0), L"Block");
    EXPECT_THAT(Sought(), testing::Not(HasSubstr(L"Брусничный")));
    EXPECT_EQ(tabAfterClick(12), L"Информация");
    EXPECT_THAT(Sought(), HasSubstr(L"Брусничный"));
}

TEST_F(MapCalloutsTest, AThousandCalloutsLeaveNoObjectBehind) {
    constexpr DWORD kLongerThanHandlersStay = 16000;
    const auto countObjects = [&] {
        Idle();
        drive.Advance(kLongerThanHandlersStay);
        OpenHouse(kCornerHouse);
        View().CloseCallouts();
        Idle();
        return Platform::ModuleLock::Count();
    };
    const ULONG before = countObjects();

    for (int round = 0; round < 1000; ++round) {
        ASSERT_TRUE(OpenHouse(kCornerHouse));
        ASSERT_THAT(Callouts(), SizeIs(1));
        View().CloseCallouts();
    }
    EXPECT_EQ(countObjects(), before);
}

} // namespace
