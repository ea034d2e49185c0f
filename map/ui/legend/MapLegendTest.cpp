#include "app/view/options/RuntimeOptions.h"
#include "core/drawing/WindowPainting.h"
#include "core/registry/SettingsKeys.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/ui/legend/LayerStatePopup.h"
#include "map/ui/legend/LayerVisibility.h"
#include "map/ui/legend/MapInfoLayersWindow.h"
#include "map/ui/legend/ResizableCustomControl.h"
#include "map/ui/legend/TreeContainer.h"
#include "map/ui/testing/MapWindowFixture.h"
#include "map/ui/testing/TestBlock.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/ribbon/CXTPToolBar.h"
#include "platform/ribbon/ControlClasses.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/TreeView.h"
#include "testing/FreshProcess.h"
#include "ui/frame/commands/VeskCommandBars.h"

#include <sys/resource.h>

#include <csignal>

namespace {

constexpr RECT kWindowPlace{1400, 200, 1640, 400};

/// A box as the tests write it.
std::wstring Box(CheckState state) {
    return state == CheckState::Checked ? L"+" : state == CheckState::Unchecked ? L"-" : L"~";
}

/// Such as "~group(+a -b) +c".
std::wstring Describe(const CXTPPopupBar& menu) {
    std::wstring text;
    for (const CXTPControlPtr& control : menu.GetControls()) {
        text += (text.empty() ? L"" : L" ") + Box(control->GetCheckState()) + control->GetCaption();
        if (control->GetCommandBar())
            text += L"(" + Describe(*control->GetCommandBar()) + L")";
    }
    return text;
}

std::wstring Describe(HWND tree, HTREEITEM parent = TVI_ROOT) {
    std::wstring text;
    for (auto row = TreeView_GetNextItem(tree, parent, TVGN_CHILD); row;
         row = TreeView_GetNextItem(tree, row, TVGN_NEXT)) {
        const TVITEMW item = TreeView_GetItem(tree, row);
        text += (text.empty() ? L"" : L" ") + Box(CheckState((item.state >> 12) - 1)) + item.text;
        if (const std::wstring children = Describe(tree, row); !children.empty())
            text += L"(" + children + L")";
    }
    return text;
}

HWND TreeIn(HWND container) {
    HWND child = GetWindow(container, GW_CHILD);
    while (child && GetClassNameW(child) != WC_TREEVIEW)
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

struct Legend : MapWindowFixture {
    ~Legend() override {
        context.reset();
        VeskCommon::OpenSettingsKeyWrite()->DeleteValue(L"LasWtindowRectangle");
        WriteLayerVisibleState(L"Vesk_Map_Fountain", true);
    }

    void ShowWithLayersWindow() {
        context->GetRuntimeOptions()->GetLasWtindowRectangle()->Set(kWindowPlace);
        context->ShowFrame();
        Idle();
    }

    MapInfoLayerDataTree& Tree() const { return context->GetMapInfoLayerDataTree(); }
    HWND Window() const { return context->GetMapInfoLayersWindow(false)->Handle(); }
    HWND Container() const { return GetWindow(Window(), GW_CHILD); }
    HWND TreeWindow() const { return TreeIn(Container()); }

    CXTPPopupBar& OpenMenu() {
        drive.Advance(1000);
        EXPECT_TRUE(context->GetLayerStatePopup()->TryOpen(400, 300));
        Idle();
        const auto& bars = context->GetCommandBars().GetBars();
        return dynamic_cast<CXTPPopupBar&>(**std::ranges::find_if(bars, &CXTPCommandBar::IsTracking));
    }

    HTREEITEM Row(int index) const {
        HTREEITEM row = TreeView_GetNextItem(TreeWindow(), nullptr, TVGN_ROOT);
        while (index-- > 0)
            row = TreeView_GetNextItem(TreeWindow(), row, TVGN_NEXTVISIBLE);
        return row;
    }

    void ClickInRow(int index, UINT part) {
        RECT row{};
        TreeView_GetItemRect(TreeWindow(), Row(index), &row, FALSE);
        TVHITTESTINFO hit{.pt = {0, (row.top + row.bottom) / 2}};
        while (!(hit.flags & part) && ++hit.pt.x < row.right)
            SendMessageW(TreeWindow(), TVM_HITTEST, 0, reinterpret_cast<LPARAM>(&hit));
        ClientToScreen(TreeWindow(), &hit.pt);
        drive.Click(hit.pt);
        drive.Advance(GetDoubleClickTime() + 1);
        Idle();
    }

    ComPtr<TestBlock> group = MakeObject<TestBlock>(L"group");
    ComPtr<TestBlock> a = MakeObject<TestBlock>(L"a", group);
    ComPtr<TestBlock> b = MakeObject<TestBlock>(L"b", group);
};

} // namespace

TEST(LayerVisibility, ListsOnlyWhatIsOffAndTakesAnythingElseForOn) {
    EXPECT_TRUE(ReadLayerVisibleState(L"Layer"));
    WriteLayerVisibleState(L"Layer", false);
    EXPECT_FALSE(ReadLayerVisibleState(L"Layer"));

    const auto key = VeskCommon::OpenSettingsKeyWrite(L"Common\\LayerVisibility");
    EXPECT_EQ(key->GetDword(L"Layer"), 0u);
    key->SetString(L"Layer", L"0");
    EXPECT_TRUE(ReadLayerVisibleState(L"Layer"));

    WriteLayerVisibleState(L"Layer", true);
    EXPECT_EQ(key->GetString(L"Layer", L"absent"), L"absent");
}

TEST(LayerVisibility, ABatchStoresAllAtItsEnd) {
    const auto key = VeskCommon::OpenSettingsKeyWrite(L"Common\\LayerVisibility");
    for (const bool visible : {false, true}) {
        {
            const LayerVisibilityBatch batch;
            const LayerVisibilityBatch part;
            WriteLayerVisibleState(L"Layer", visible);
            EXPECT_EQ(ReadLayerVisibleState(L"Layer"), visible);
            EXPECT_EQ(key->GetDword(L"Layer", 1), visible ? 0 : 1) << "not yet";
        }
        EXPECT_EQ(ReadLayerVisibleState(L"Layer"), visible);
    }
}

TEST(LayerVisibility, WhatABatchFindsNoRoomForIsStoredLater) {
    Testing::InFreshProcess([] {
        signal(SIGXFSZ, SIG_IGN);
        const rlimit full{1, RLIM_INFINITY}, usual{RLIM_INFINITY, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &full);
        {
            const LayerVisibilityBatch batch;
            WriteLayerVisibleState(L"Layer", false);
        }
        setrlimit(RLIMIT_FSIZE, &usual);
        WriteLayerVisibleState(L"Another", false);
        EXPECT_FALSE(ReadLayerVisibleState(L"Layer"));
    });
}

TEST_F(Legend, WindowAndPopupAgreeBothWaysAndTheChoiceIsKept) {
    ShowWithLayersWindow();
    EXPECT_EQ(RectOf(Window()), kWindowPlace);

    jqMap::tagGeoPoint fountain{};
    Layer("Fountain").QueryObjects(Map().GetFullExtent(), [&](const jqMap::GeoObject& object) {
        fountain = object.GetBounds().GetMin();
    });
    Map().SetHouses3D(false);
    Show(fountain, 2000);
    const POINT onDisc{OnScreen(fountain).x - 6, OnScreen(fountain).y};
    const COLORREF marker = CaptureScreen().At(onDisc.x, onDisc.y);

    Click(*OpenMenu().GetControls().GetAt(1));
    EXPECT_NE(CaptureScreen().At(onDisc.x, onDisc.y), marker);
    EXPECT_THAT(WideToAnsi(Describe(TreeWindow())), testing::HasSubstr("+Памятник -Фонтан +Памятник архитектуры"));

    Open();
    context->ShowFrame();
    Idle();
    EXPECT_EQ(RectOf(Window()), kWindowPlace);
    EXPECT_EQ(Layer("Fountain").IsVisible(false), jqMap::IJQMapLayer::kHidden);

    ClickInRow(4, TVHT_ONITEMSTATEICON);
    EXPECT_NE(Layer("Fountain").IsVisible(false), jqMap::IJQMapLayer::kHidden);
    EXPECT_TRUE(OpenMenu().GetControls().GetAt(1)->IsChecked());

    drive.CloseWindow(Window());
    Open();
    context->ShowFrame();
    EXPECT_EQ(context->GetMapInfoLayersWindow(false), nullptr);
}

TEST_F(Legend, TheWindowCountsAsOpenWhileItGivesWayToThePrintPreview) {
    ShowWithLayersWindow();
    Map().ShowToolWindows(false);
    EXPECT_FALSE(IsWindowVisible(Window()));
    Map().ShowToolWindows(true);
    EXPECT_TRUE(IsWindowVisible(Window()));

    Map().ShowToolWindows(false);
    Open();
    context->ShowFrame();
    ASSERT_TRUE(context->GetMapInfoLayersWindow(false));
    EXPECT_EQ(RectOf(Window()), kWindowPlace);
}

TEST_F(Legend, BothFollowGroupsFromAnEmptyLegendAndBack) {
    Tree().Clear();
    ShowWithLayersWindow();
    b->visible = false;
    const LegendItemPtr second = b->AddTo(Tree()), first = a->AddTo(Tree());
    Idle();
    EXPECT_EQ(Describe(TreeWindow()), L"~group(+a -b)") << "in the order of placement";

    CXTPPopupBar& menu = OpenMenu();
    EXPECT_EQ(Describe(menu), L"~group(-b +a)") << "in the order of adding";
    menu.GetControls().GetAt(0)->Execute();
    Idle();
    EXPECT_EQ(Describe(menu), L"-group(-b -a)") << "the popup switches a mixed group off";
    menu.Close();

    a->visible = true;
    Idle();
    ClickInRow(0, TVHT_ONITEMSTATEICON);
    EXPECT_EQ(Describe(TreeWindow()), L"+group(+a +b)") << "the window switches it on";
    drive.TapKey(VK_SPACE);
    Idle();
    EXPECT_EQ(Describe(menu), L"-group(-b -a)");

    const LegendItemPtr block = group->AddTo(Tree());
    Tree().RemoveNode(first);
    Tree().RemoveNode(second);
    Idle();
    EXPECT_EQ(Describe(menu), L"+group");
    EXPECT_EQ(Describe(TreeWindow()), L"+group");

    Tree().RemoveNode(block);
    EXPECT_EQ(Describe(menu) + Describe(TreeWindow()), L"");
    a->AddTo(Tree());
    Idle();
    EXPECT_EQ(Describe(menu), L"-group(-a)");
    EXPECT_EQ(Describe(TreeWindow()), L"-group(-a)");
}

TEST_F(Legend, BothTakeTheNewNameOfALayerThatIsAddedAgainOverOthers) {
    Tree().Clear();
    ShowWithLayersWindow();
    a->AddTo(Tree());
    Tree().RemoveNode(group->AddTo(Tree()));
    group->Set(L"Test.group", L"renamed");
    group->AddTo(Tree());
    Idle();
    EXPECT_EQ(Describe(OpenMenu()), L"+renamed(+a)");
    EXPECT_EQ(Describe(TreeWindow()), L"+renamed(+a)");
    Tree().Clear();
}

TEST_F(Legend, TheWindowScrollsOverAGroupThatIsOpened) {
    Tree().Clear();
    std::vector<ComPtr<TestBlock>> blocks;
    for (int number = 10; number < 40; ++number)
        blocks.emplace_back(MakeObject<TestBlock>(std::to_wstring(number), group))->AddTo(Tree());
    ShowWithLayersWindow();
    const int closed = Height(RectOf(TreeWindow()));

    ClickInRow(0, TVHT_ONITEMBUTTON);
    EXPECT_EQ(Height(RectOf(TreeWindow())), 31 * closed);
    EXPECT_THAT(WideToAnsi(Describe(TreeWindow())), testing::StartsWith("+group(+10 +11 +12"));
    drive.TurnWheel(-1);
    EXPECT_GT(GetScrollPos(Container(), SB_VERT), 0);

    drive.TapKey(VK_END);
    EXPECT_EQ(RectOf(TreeWindow()).bottom, kWindowPlace.top + ClientRectOf(Container()).bottom);
    EXPECT_EQ(SendMessageW(Container(), WM_NCHITTEST, 0, MAKELPARAM(kWindowPlace.right - 3, kWindowPlace.bottom - 3)),
              HTBOTTOMRIGHT);
    Tree().Clear();
}

TEST_F(Legend, OnlyTheFirstTryRightAfterClosingIsRefused) {
    context->ShowFrame();
    LayerStatePopup& popup = *context->GetLayerStatePopup();
    const auto reopensAfter = [&](DWORD milliseconds) {
        context->GetCommandBars().ClosePopups();
        drive.Advance(milliseconds);
        return popup.TryOpen(400, 300);
    };

    EXPECT_TRUE(popup.TryOpen(400, 300));
    EXPECT_FALSE(reopensAfter(999));
    EXPECT_FALSE(popup.IsOpen());
    EXPECT_TRUE(popup.TryOpen(400, 300));
    EXPECT_TRUE(reopensAfter(1000));
    EXPECT_TRUE(popup.IsOpen());
}

TEST_F(Legend, AContainerStandsOnAToolBarAndIsCopiedWithItsControl) {
    CXTPToolBar bar;
    ASSERT_TRUE(bar.Create(context->GetCommandBars(), Frame().Handle()));
    MoveWindowTo(bar.Handle(), {0, 200, 900, 500});
    const auto control =
        std::dynamic_pointer_cast<ResizableCustomControl>(MakeControlOfClass(L"ResizableCustomControl"));
    ASSERT_TRUE(control);
    control->SetHostedWindow(TreeContainer::Make(Map(), bar.Handle(), TreeContainer::Kind::Original));
    bar.GetControls().Add(control).SetWidth(300);
    control->SetHeight(90);

    const CXTPControl& clone = bar.GetControls().Add(control->Clone());
    bar.UpdateLayout();
    const HWND original = control->GetHostedWindow(), copy = clone.GetHostedWindow();
    EXPECT_EQ((SIZE{Width(RectOf(original)), Height(RectOf(original))}), (SIZE{300, 90}));
    EXPECT_NE(copy, original);
    EXPECT_TRUE(IsWindowVisible(copy));
    EXPECT_EQ(Describe(TreeIn(copy)), Describe(TreeIn(original)));

    bar.GetControls().Remove(clone);
    EXPECT_FALSE(IsWindow(copy));
    EXPECT_TRUE(IsWindow(original));
}
