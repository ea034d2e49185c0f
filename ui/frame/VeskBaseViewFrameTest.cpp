#include "api/util/DelayedAction.h"
#include "app/view/OpenFrames.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "core/drawing/WindowPainting.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/tbl_org.h"
#include "map/ui/MapView.h"
#include "map/view/ViewGeometry.h"
#include "platform/sync/Clock.h"
#include "platform/windows/AskOthers.h"
#include "testing/ErrorOf.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/banners/ToolbarBanner.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"
#include "ui/frame/ribbon/VeskRibbonTab.h"
#include "ui/frame/testing/FrameFixture.h"
#include "ui/frame/view/CriteriaLine.h"
#include "ui/frame/view/VeskBaseView.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"

namespace {

using testing::ElementsAre;

using VeskBaseViewFrameTest = FrameFixture;

struct NotingAction final : DelayedAction {
    void Run(int parameter) override { runs.push_back(parameter); }
    std::vector<int> runs;
};

TEST_F(VeskBaseViewFrameTest, TheSideColumnFollowsItsPaneAndTheOption) {
    const CallbackWindow pane(DefWindowProcW, {.style = WS_CHILD | WS_VISIBLE, .parent = Frame().GetView().Handle()});
    const HWND map = Frame().GetMapView().Handle();

    Frame().GetView().SetFirstPane(pane.Handle(), 100);
    EXPECT_EQ(RectOf(pane.Handle()), (RECT{0, 154, 320, 651})) << "above a banner of 300 by 100";
    EXPECT_EQ(RectOf(map), (RECT{321, 154, 1024, 768}));

    Frame().GetView().SetFirstPane(pane.Handle(), 400);
    context->GetRuntimeOptions()->GetDirectoryLeft()->Set(false);
    EXPECT_EQ(RectOf(pane.Handle()), (RECT{624, 154, 1024, 651}));
    EXPECT_EQ(RectOf(map), (RECT{0, 154, 623, 768}));
    context->GetRuntimeOptions()->GetDirectoryLeft()->Set(true);
}

TEST_F(VeskBaseViewFrameTest, ALongDescriptionWrapsAndTheViewMakesRoom) {
    const auto viewTop = [&] { return RectOf(Frame().GetView().Handle()).top; };
    const LONG underOneLine = viewTop();
    std::wstring criteria;
    for (int count = 0; count < 200; ++count)
        criteria += L"<criterion>рубрика</criterion>";

    Frame().GetCriteriaLine().SetDescription(criteria);
    EXPECT_EQ(viewTop(), underOneLine + 2 * 17) << "three lines at most";
    Frame().GetCriteriaLine().SetDescription(L"<criterion>not closed");
    EXPECT_EQ(viewTop(), underOneLine);
}

TEST_F(VeskBaseViewFrameTest, ItsRectangleIsRememberedUnlessItIsFarOffOrMaximised) {
    const auto remembered = [&] { return context->GetRuntimeOptions()->GetLastWindowRectangle()->Get(); };
    drive.ResizeWindow(Frame().Handle(), {1000, 700});
    EXPECT_EQ(remembered(), (RECT{0, 0, 1000, 700}));

    MoveWindow(Frame().Handle(), 5000, 0, 900, 700, TRUE);
    ShowWindow(Frame().Handle(), SW_MINIMIZE);
    EXPECT_EQ(remembered(), (RECT{0, 0, 1000, 700}));

    ShowWindow(Frame().Handle(), SW_SHOWMAXIMIZED);
    EXPECT_EQ(remembered(), RECT{});
}

TEST_F(VeskBaseViewFrameTest, FitsASmallScreenWithLargeTextAlsoWhenItWasOpenedOnAnother) {
    const CallbackWindow pane(DefWindowProcW, {.style = WS_CHILD | WS_VISIBLE, .parent = Frame().GetView().Handle()});
    Frame().GetView().SetFirstPane(pane.Handle(), 0);
    MoveWindowTo(Frame().Handle(), {0, 0, 683, 372});
    EXPECT_EQ(RectOf(pane.Handle()).bottom, 372) << "it has the banner's place too";
}

TEST_F(VeskBaseViewFrameTest, TheNextFrameHasItsSizeAndTheCityInTheMiddleOfItsMap) {
    const auto middle = [&] { return jqMap::CentreOf(Frame().GetMapView().GetView().GetExtent()); };
    const auto before = middle();
    drive.ResizeWindow(Frame().Handle(), {1500, 900});
    context.reset();
    context = std::make_unique<BaseViewThreadContext>(AnsiToWide(Testing::SampleTownPath().string()));
    context->OpenView();
    context->ShowFrame();

    EXPECT_EQ(RectOf(Frame().Handle()), (RECT{0, 0, 1500, 900}));
    EXPECT_NEAR(middle().x, before.x, 2);
    EXPECT_NEAR(middle().y, before.y, 2);
}

TEST_F(VeskBaseViewFrameTest, ItOpensOnTheScreenWhenItsMonitorHasGoneAndReturnsWithThat) {
    const RECT onGoneMonitor{2000, 100, 3000, 800};
    MoveWindowTo(Frame().Handle(), onGoneMonitor);
    context.reset();
    context = std::make_unique<BaseViewThreadContext>(AnsiToWide(Testing::SampleTownPath().string()));
    context->OpenView();
    context->ShowFrame();

    EXPECT_EQ(RectOf(Frame().Handle()), (RECT{920, 100, 1920, 800}));
    EXPECT_EQ(context->GetRuntimeOptions()->GetLastWindowRectangle()->Get(), onGoneMonitor);
}

TEST_F(VeskBaseViewFrameTest, FurtherCitiesOpenBesideItAndOnlyAPlaceThatTheUserChoseIsKept) {
    struct City {
        City() : context(AnsiToWide(Testing::SampleTownPath().string())) {
            context.OpenView();
            OpenFrames::Instance().RegisterFrame(*context.GetFrame());
            context.ShowFrame();
        }
        HWND Window() const { return context.GetFrame()->Handle(); }
        RECT Place() const { return RectOf(Window()); }
        BaseViewThreadContext context;
    };
    const auto remembered = [&] { return context->GetRuntimeOptions()->GetLastWindowRectangle()->Get(); };
    const struct {
        RECT first;
        POINT second, third;
    } cases[] = {{{100, 100, 1100, 800}, {132, 132}, {164, 164}},
                 {{960, 32, 1920, 1080}, {928, 32}, {896, 32}}, // the right half of the screen
                 {{900, 380, 1900, 1080}, {868, 348}, {836, 316}}};
    OpenFrames::Instance().RegisterFrame(Frame());
    for (const auto& [first, second, third] : cases) {
        MoveWindowTo(Frame().Handle(), first);
        const City city, another;
        EXPECT_EQ((POINT{city.Place().left, city.Place().top}), second);
        EXPECT_EQ((POINT{another.Place().left, another.Place().top}), third);

        ShowWindow(city.Window(), SW_MINIMIZE);
        ShowWindow(city.Window(), SW_RESTORE);
        EXPECT_EQ(remembered(), first);
        // So does a window manager, for its borders.
        MoveWindow(another.Window(), third.x + 5, third.y - 5, Width(first), Height(first), TRUE);
        EXPECT_EQ(remembered(), first);
        MoveWindowTo(another.Window(), {10, 40, 1010, 740});
        EXPECT_EQ(remembered(), (RECT{10, 40, 1010, 740}));
        EXPECT_EQ(City().Place(), (RECT{42, 72, 1042, 772}));

        RECT again{}; // one that opens while the last closes
        const CallbackWindow part(
            [&](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
                if (message == WM_DESTROY)
                    again = City().Place();
                return DefWindowProcW(window, message, wParam, lParam);
            },
            {.style = WS_CHILD, .parent = another.context.GetFrame()->GetView().Handle()});
        DestroyWindow(another.Window());
        EXPECT_EQ(again, (RECT{10, 40, 1010, 740}));
    }
}

TEST_F(VeskBaseViewFrameTest, TheWheelGoesToTheWindowUnderThePointer) {
    int turns = 0;
    const CallbackWindow pane(
        [&](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
            return message == WM_MOUSEWHEEL ? ++turns : DefWindowProcW(window, message, wParam, lParam);
        },
        {.style = WS_CHILD | WS_VISIBLE, .parent = Frame().GetView().Handle()});
    Frame().GetView().SetFirstPane(pane.Handle(), 0);

    MSG wheel{Frame().GetMapView().Handle(), WM_MOUSEWHEEL, MAKEWPARAM(0, WHEEL_DELTA), MAKELPARAM(100, 300)};
    EXPECT_TRUE(Frame().PreTranslateMessage(wheel));
    EXPECT_EQ(turns, 1);
}

TEST_F(VeskBaseViewFrameTest, AModelessDialogHidesOnEscapeAndWithItsMinimisedFrame) {
    VeskModelessDialogBase dialog;
    ASSERT_TRUE(dialog.Create({.width = 100, .height = 50}, Frame().Handle(), &Frame().GetMessageLoopImitation()));
    ShowWindow(dialog.Handle(), SW_SHOW);
    ShowWindow(Frame().Handle(), SW_MINIMIZE);
    EXPECT_FALSE(IsWindowVisible(dialog.Handle()));
    Frame().ActivateFrame();
    EXPECT_TRUE(IsWindowVisible(dialog.Handle()));

    MSG escape{dialog.Handle(), WM_KEYDOWN, VK_ESCAPE};
    EXPECT_TRUE(Frame().PreTranslateMessage(escape));
    EXPECT_TRUE(dialog.Handle() && !IsWindowVisible(dialog.Handle()));
    Frame().DestroyFrame();
    EXPECT_EQ(dialog.Handle(), nullptr);
}

TEST_F(VeskBaseViewFrameTest, ItMayCloseWhileAPluginIsAskedForTheStateOfItsCommand) {
    struct Command final : TestCommand {
        Command() : TestCommand(L"command", L"1") {}
        HRESULT get_Enabled(VARIANT_BOOL* state) override { return onAsked(), *state = VARIANT_TRUE, S_OK; }
        std::function<void()> onAsked = [] {};
    };
    const auto command = MakeObject<Command>();
    VeskRibbonTab& tab = Ribbon().AddTab(L"tab", L"tab", L"9");
    tab.CreateGroupSimple(L"group", L"group", L"1").AddItem(command->Unknown());
    Ribbon().SelectTab(tab);

    command->onAsked = [&] { context->ReleaseFrame(true); };
    Idle();
    EXPECT_FALSE(context->GetFrame());
}

TEST_F(VeskBaseViewFrameTest, ItClosesOnlyWhenNobodyWaitsForAnAnswer) {
    context->ShowFrame();
    const HWND window = Frame().Handle();
    Platform::AskOthers([=] { return SendMessageW(window, WM_CLOSE, 0, 0); }, std::chrono::hours(1));
    EXPECT_TRUE(context->GetFrame());
    drive.Settle();
    EXPECT_FALSE(context->GetFrame());
}

TEST_F(VeskBaseViewFrameTest, OnlyTheLastActionPostedBeforeAnIdleTurnRuns) {
    NotingAction action;
    Frame().PostOnIdle(action, 1);
    Frame().PostOnIdle(action, 2);
    drive.Settle();
    EXPECT_THAT(action.runs, ElementsAre());
    Idle();
    Idle();
    EXPECT_THAT(action.runs, ElementsAre(2));

    Frame().PostOnIdle(action, 3);
    Frame().OnFrameIdle();
    Frame().CancelPostOnIdle(action);
    Idle();
    EXPECT_THAT(action.runs, ElementsAre(2));
}

TEST_F(VeskBaseViewFrameTest, TheBannerTurnsAndAClickNamesItsAdvertiser) {
    std::vector<BannerClick> clicks;
    Frame().SetBannerHandler([&](const BannerClick& click) { clicks.push_back(click); });
    const POINT banner{160, 700};
    drive.Click(banner);
    drive.Advance(30'000);
    drive.Click(banner);
    ShowWindow(Frame().Handle(), SW_MINIMIZE);
    drive.Advance(30'000);
    Frame().ActivateFrame();
    drive.Click(banner);

    ASSERT_EQ(clicks.size(), 3u);
    EXPECT_NE(clicks[0].organisation, clicks[1].organisation);
    EXPECT_EQ(clicks[1].organisation, clicks[2].organisation);
    const auto* organisations = context->GetCity().GetDataFile().get_tables().get<VeskData::tbl_org>();
    EXPECT_EQ(clicks[0].caption, L"Название: " + organisations->get_name(clicks[0].organisation));
    EXPECT_EQ(clicks[0].kind, BannerKind::Main);
}

TEST_F(VeskBaseViewFrameTest, TheToolbarBannerIsClickedByAPressAndAReleaseOnIt) {
    std::vector<BannerKind> clicks;
    Frame().SetBannerHandler([&](const BannerClick& click) { clicks.push_back(click.kind); });
    ToolbarBanner banner(Frame().Handle(), context->GetCity(),
                         std::bind_front(&VeskBaseViewFrame::OnBannerClick, &Frame()));
    banner.SetPosition(100, 100);
    const LPARAM inside = MAKELPARAM(105, 105), outside = MAKELPARAM(95, 105);

    for (const auto& [press, release] : {std::pair{inside, outside}, {outside, inside}, {inside, inside}}) {
        banner.ProcessMessage(WM_LBUTTONDOWN, 0, press);
        banner.ProcessMessage(WM_LBUTTONUP, 0, release);
    }
    EXPECT_THAT(clicks, ElementsAre(BannerKind::Toolbar));
}

TEST_F(VeskBaseViewFrameTest, AFieldGivesTheFocusUpToTheMapWhenThePaneThatHadItIsHidden) {
    constexpr UINT kWhatId = 32830;
    CXTPControl& field = *context->GetMainSearchGroup()->FindControl(kWhatId);
    const CallbackWindow pane(DefWindowProcW, {.style = WS_CHILD | WS_VISIBLE, .parent = Frame().GetView().Handle()});
    const CallbackWindow dialog(DefWindowProcW, {.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 50, 50}});

    SetActiveWindow(Frame().Handle());
    SetFocus(pane.Handle());
    field.SetFocused(true);
    SetActiveWindow(dialog.Handle());
    SetActiveWindow(Frame().Handle());
    ASSERT_TRUE(field.IsFocused());

    ShowWindow(pane.Handle(), SW_HIDE);
    field.SetFocused(false);
    EXPECT_FALSE(field.IsFocused());
    EXPECT_EQ(GetFocus(), Frame().GetMapView().Handle());
}

TEST_F(VeskBaseViewFrameTest, LeftAloneItPaintsNothingAndNoTimerWakesIt) {
    drive.Advance(6000);
    Frame().OnFrameIdle();
    Sleep(10'000);
    MSG message{};
    EXPECT_FALSE(PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE)) << message.message;
}

TEST_F(VeskBaseViewFrameTest, WithoutAPrintPreviewTheModeStaysStandard) {
    FrameModeSwitcher& switcher = context->GetViewModeSwitch();
    switcher.SwitchMode(VeskCore::BaseFrameViewModePrintPreview);
    EXPECT_EQ(switcher.GetMode(), VeskCore::BaseFrameViewModeStandard);
    EXPECT_EQ(Testing::ErrorOf([&] { switcher.SwitchMode(VeskCore::BaseFrameViewMode(3)); }), "Bad mode to switch");
}

TEST_F(VeskBaseViewFrameTest, ItsEndLetsGoOfTheCommandsAndOfTheView) {
    const auto command = MakeObject<TestCommand>(L"command", L"A:1");
    Ribbon().AddTab(L"tab", L"tab", L"1").CreateGroupSimple(L"group", L"group", L"1").AddItem(command->Unknown());
    Ribbon().GetHelpMenu().AddItem(command->Unknown());
    VeskBaseViewFrame& frame = Frame();

    frame.DestroyFrame();
    EXPECT_EQ(context->GetFrame(), nullptr);
    EXPECT_EQ(Testing::ErrorOf([&] { frame.GetView(); }), "view is absent");
    command->AddRef();
    EXPECT_EQ(command->Release(), 1u);
}

} // namespace
