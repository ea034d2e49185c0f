#include "api/idl/ToolTips.h"
#include "directory/testing/DirectoryFixture.h"
#include "platform/windows/ClipboardText.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/ScrollBars.h"
#include "ui/frame/commands/VeskCommandBars.h"

using namespace VeskCore;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

class DirectoryViewGridTest : public DirectoryFixture {
protected:
    void Show(LONG count) {
        Search({{L"a", count}});
        SetFocus(Grid());
    }

    TestCell& Cell(int number) const { return *directory->cells.at(number).Get(); }

    void Tap(int key, int times = 1) {
        for (int tap = 0; tap < times; ++tap)
            drive.TapKey(key);
    }

    /// A point of the card that is not on its link.
    POINT Beside(const std::wstring& link) const { return {200, Link(link).rect.top + 5}; }

    void Wheel(int notches) {
        SendMessageW(Grid(), WM_MOUSEWHEEL, MAKELONG(0, notches * WHEEL_DELTA), 0);
        Idle();
    }

    ComPtr<TestDirectory> directory = AddDirectory(L"a");
};

TEST_F(DirectoryViewGridTest, ShowsThreeHundredMoreWithoutAJump) {
    Show(650);
    EXPECT_TRUE(Cell(299).IsAttached());
    EXPECT_FALSE(Cell(300).IsAttached());
    EXPECT_EQ(Cell(50).contents, 0);

    Tap(VK_END);
    const RECT last = Link(L"a299").rect;
    ClickLink(L"vesk_add_page");
    EXPECT_EQ(Link(L"a299").rect, last);
    EXPECT_TRUE(Link(L"a300").focused);

    Tap(VK_END);
    Tap(VK_RETURN);
    Tap(VK_END);
    EXPECT_EQ(Links().back(), L"a649");

    Tap(VK_HOME);
    EXPECT_EQ(Cell(0).contents, 2) << "far from the screen it has dropped its document";
}

TEST_F(DirectoryViewGridTest, ACardThatGrowsAboveMovesNothing) {
    Show(100);
    Wheel(-3);
    const RECT before = Link(L"a10").rect;

    Cell(2).Expand();
    Cell(7).Expand();
    Idle();
    EXPECT_EQ(Link(L"a10").rect, before);
}

TEST_F(DirectoryViewGridTest, TheWheelGlidesToTheSamePlace) {
    Show(100);
    Wheel(-2);
    const RECT stepped = Link(L"a6").rect;
    Wheel(2);

    Directories().SetAnimationEnabled(true);
    Wheel(-2);
    EXPECT_GT(Link(L"a6").rect.top, stepped.top);
    drive.Advance(300);
    EXPECT_EQ(Link(L"a6").rect, stepped);
}

TEST_F(DirectoryViewGridTest, TheThumbReachesBothEnds) {
    Show(200);
    const RECT grid = RectOf(Grid());
    drive.MoveMouse({grid.right - 5, grid.top + 10});
    drive.PressButton();
    drive.MoveMouse({grid.right - 5, grid.bottom + 50});
    EXPECT_EQ(Links().back(), L"a199");
    drive.MoveMouse({grid.right - 5, grid.top - 50});
    drive.ReleaseButton();
    EXPECT_EQ(Links().front(), L"a0");
    EXPECT_EQ(GetScrollPos(Grid(), SB_VERT), 0);
}

TEST_F(DirectoryViewGridTest, KeysMoveTheFocusPastCellsThatFail) {
    Show(100);
    Cell(1).fails = true;
    UpdateViewCell(Cell(1).GetViewCell());

    Tap(VK_DOWN);
    EXPECT_THAT(Links(), Not(Contains(L"a1")));
    EXPECT_TRUE(Link(L"a2").focused);

    Tap(VK_RETURN);
    EXPECT_TRUE(Cell(2).expanded);
    Tap(VK_RETURN);
    EXPECT_FALSE(Cell(2).expanded);

    drive.PressKey(VK_CONTROL);
    Tap('C');
    drive.ReleaseKey(VK_CONTROL);
    EXPECT_EQ(ReadClipboardText(Grid()), L"text of a2");

    Tap(VK_DOWN, 30);
    EXPECT_TRUE(Link(L"a32").focused);
    EXPECT_EQ(Links().back(), L"a32");

    Tap(VK_NEXT);
    EXPECT_THAT(Links(), Contains(L"a33"));
    EXPECT_THAT(Links(), Not(Contains(L"a30")));
    Tap(VK_PRIOR, 5);
    EXPECT_TRUE(Link(L"a0").focused);
}

TEST_F(DirectoryViewGridTest, AClickBesideTheLinkExpandsAndBringsTheCardIntoView) {
    Show(100);
    const std::vector<std::wstring> links = Links();
    const int low = static_cast<int>(links.size()) - 2;

    ClickLink(links[low]);
    EXPECT_FALSE(Cell(low).expanded);
    EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_HAND));

    drive.Click(Beside(links[low]));
    EXPECT_TRUE(Cell(low).expanded);
    EXPECT_EQ(Links().back(), links[low]);
    EXPECT_LE(Link(links[low]).rect.top, RectOf(Grid()).bottom - TestCell::kExpandedHeight);
}

TEST_F(DirectoryViewGridTest, ADoubleClickRepeatsALinkButFollowsNoOtherThatHasTakenItsPlace) {
    Show(1);
    int follows = 0;
    Cell(0).onLink = [&] { ++follows; };
    const POINT point{Link(L"a0").rect.left + 2, Link(L"a0").rect.top + 5};
    drive.Click(point);
    drive.Click(point);
    EXPECT_EQ(follows, 2);

    Cell(0).onLink = [&] {
        ++follows;
        Cell(0).name = L"other";
        UpdateViewCell(Cell(0).GetViewCell());
    };
    drive.Advance(GetDoubleClickTime());
    drive.Click(point);
    drive.Click(point);
    EXPECT_EQ(follows, 3);
}

TEST_F(DirectoryViewGridTest, FilteredCellsLeaveAndComeBackAroundWhatIsInSight) {
    Show(400);
    Wheel(-5);
    const RECT before = Link(L"a12").rect;

    for (int number = 1; number < 400; number += 2)
        Cell(number).filteredOut = true;
    Directories().RefreshPages();
    Idle();
    EXPECT_EQ(ActivePage().GetCount(), 200);
    EXPECT_EQ(Directories().GetActivePageCells()->size(), 200u);
    EXPECT_EQ(Link(L"a12").rect, before);
    EXPECT_FALSE(Cell(13).IsAttached());
    EXPECT_TRUE(Cell(398).IsAttached());

    Cell(13).filteredOut = false;
    Directories().RefreshPages();
    Idle();
    EXPECT_EQ(Links()[1], L"a13");
}

TEST_F(DirectoryViewGridTest, ALinkMayDropItsOwnCellItsPageOrTheView) {
    Show(3);
    const ComPtr<IDirectoryViewCell> dropped = Cell(0).GetViewCell();
    Cell(0).onLink = [&] { Directories().Search(MakeCriteria({{L"a", 2}}), {}, {}, true); };
    directory->cells.clear();
    ClickLink(L"a0");
    EXPECT_THAT(Links(), ElementsAre(L"a0", L"a1"));
    EXPECT_EQ(dropped.As<IDirectoryHTMLViewCell>()->Update(), S_FALSE);

    Cell(1).onLink = [&] { Tell(Directories().GetCOMObject(), &IDirectoryCollection::RemoveDirectory, directory); };
    ClickLink(L"a1");
    EXPECT_FALSE(Cell(0).IsAttached());

    directory = AddDirectory(L"a");
    Show(1);
    const auto view = Ask(Cell(0).GetViewCell(), &IDirectoryViewCell::get_View);
    Cell(0).onLink = [&] { context->ReleaseFrame(true); };
    drive.Click({Link(L"a0").rect.left + 2, Link(L"a0").rect.top + 2});
    EXPECT_EQ(context->GetFrame(), nullptr);
    context.reset();
    EXPECT_EQ(view->EnsureVisible(dropped.Get()), E_FAIL);
}

TEST_F(DirectoryViewGridTest, TipsComeFromTheControllerAndFromAttributes) {
    class TipCell final : public DirectoryCellCtlStatic {
        HRESULT HitTest(BSTR id, IHitTestFill* tip, VARIANT_BOOL* done) override {
            return ApiResult(done, [&] { return BstrView(id) == L"own" && tip->SetCaption(id) == S_OK; });
        }
    };
    const auto cell = MakeObject<TipCell>();
    cell->SetContent(L"<a href='own' id='own'>one</a> <a href='none'>two</a> "
                     L"<span tooltip_description='tip'><a href='attribute'>three</a></span>");
    ActivePage().GetGrid().SetCells({cell}, nullptr, GridPosition{});
    Idle();

    for (const auto& [link, hasTip] : {std::pair(L"own", true), {L"none", false}, {L"attribute", true}}) {
        drive.MoveMouse({Link(link).rect.left + 3, Link(link).rect.top + 5});
        drive.Advance(600);
        EXPECT_EQ(context->GetCommandBars().GetToolTipContext().IsTipShown(), hasTip) << link;
    }
}

} // namespace
