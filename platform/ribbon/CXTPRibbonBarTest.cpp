#include "platform/ribbon/CXTPToolBar.h"
#include "platform/ribbon/testing/TestRibbon.h"
#include "platform/windows/WindowParts.h"

namespace {

class RibbonBar : public TestRibbon {
protected:
    /// A group of that width, give or take its margins.
    CXTPRibbonGroup& AddWideGroup(const std::wstring& caption, UINT id, int width) {
        CXTPRibbonGroup& group = AddGroup(caption);
        Add(group.GetControls(), id, L"Кнопка").SetWidth(width);
        return group;
    }

    void ExpectNothingOverlapsOrSticksOut(int width) {
        const std::vector<CXTPControl*>& shown = m_ribbon.GetShownControls();
        for (std::size_t first = 0; first < shown.size(); ++first) {
            EXPECT_LE(shown[first]->GetRect().right, width);
            for (std::size_t second = 0; second < first; ++second) {
                RECT common;
                EXPECT_FALSE(IntersectRect(&common, &shown[first]->GetRect(), &shown[second]->GetRect())) << width;
            }
        }
    }
};

TEST_F(RibbonBar, RowsStackInThreesBesideLargeControlsAndOtherColumns) {
    CXTPControls& controls = AddGroup(L"Группа").GetControls();
    CXTPControl& large = Add(controls, 1, L"Каталог", {L"a", L"1"});
    large.SetStyle(ButtonStyle::IconAndCaptionBelow);
    const RECT& what = Add<CXTPControlEdit>(controls, 2, L"", {L"a", L"2", L"Что"}).GetRect();
    const RECT& where = Add<CXTPControlEdit>(controls, 3, L"", {L"a", L"3", L"Где именно"}).GetRect();
    const RECT& beside = Add(controls, 4, L"Рядом", {L"a", L"3"}).GetRect();
    Add(controls, 5, L"Скрыта", {L"a", L"4"}).SetVisible(false);
    const RECT& third = Add(controls, 6, L"Третья", {L"a", L"5"}).GetRect();
    const RECT& fourth = Add(controls, 7, L"Четвёртая", {L"a", L"6"}).GetRect();
    const RECT& otherColumn = Add(controls, 8, L"Столбец", {.column = L"b", .row = L"6", .minWidth = 150}).GetRect();
    m_drive.Settle();

    EXPECT_EQ(large.GetRect().top, what.top);
    EXPECT_EQ(large.GetRect().bottom, third.bottom);
    EXPECT_GT(what.left, large.GetRect().right + 50); // behind the longer caption
    EXPECT_EQ(what.left, where.left);
    EXPECT_LT(what.top, where.top);
    EXPECT_EQ(beside.top, where.top);
    EXPECT_GT(fourth.left, beside.right);
    EXPECT_EQ(fourth.top, what.top);
    EXPECT_GT(otherColumn.left, fourth.right);
    EXPECT_EQ(otherColumn.top, what.top);
    EXPECT_EQ(Width(otherColumn), 150);
}

TEST_F(RibbonBar, GroupsCollapseFromTheRightAndNeverOverlap) {
    const CXTPRibbonGroup* groups[] = {&AddWideGroup(L"Первая", 1, 300), &AddWideGroup(L"Вторая", 2, 300),
                                       &AddWideGroup(L"Третья", 3, 300)};
    for (UINT id = 10; id < 22; ++id)
        Add(m_ribbon.GetControls(), id, L"Быстро").SetImage(Icon(16));

    for (const auto& [width, firstCollapsed] :
         {std::pair{1000, 3}, {800, 2}, {500, 1}, {300, 0}, {130, 0}, {1000, 3}}) {
        Resize(width);
        for (int index = 0; index < 3; ++index)
            EXPECT_EQ(groups[index]->IsCollapsed(), index >= firstCollapsed) << width << ", group " << index;
        ExpectNothingOverlapsOrSticksOut(width);
    }
}

TEST_F(RibbonBar, QuickAccessControlsWithoutRoomAreInAMenu) {
    for (UINT id = 1; id <= 30; ++id)
        Add(m_ribbon.GetControls(), id, L"Быстро").SetImage(Icon(16));
    Resize(640);

    Click(*m_ribbon.GetShownControls().back());
    Click(*OpenPopup().GetControls().FindControl(30));
    EXPECT_EQ(m_commands, Commands{30});
}

TEST_F(RibbonBar, AButtonRunsWhenPressedAndReleasedOnIt) {
    CXTPControls& controls = AddGroup(L"Группа").GetControls();
    const CXTPControl& button = Add(controls, 1, L"Кнопка");
    const CXTPControl& other = Add(controls, 2, L"Другая");
    CXTPControl& disabled = Add(controls, 3, L"Серая");
    disabled.SetEnabled(false);

    Click(button);
    Click(button); // a double click
    Click(disabled);
    m_drive.MoveMouse(MiddleOf(button));
    m_drive.PressButton();
    m_drive.MoveMouse(MiddleOf(other));
    m_drive.ReleaseButton();

    EXPECT_EQ(m_commands, (Commands{1, 1}));
    EXPECT_EQ(GetFocus(), m_view.Handle());
    EXPECT_FALSE(m_bars.IsTracking());
}

TEST_F(RibbonBar, ASplitButtonRunsButItsArrowOpens) {
    auto& split = Add<CXTPControlPopup>(AddGroup(L"Группа").GetControls(), 1, L"Найти", {}, ControlKind::SplitButton);
    split.SetStyle(ButtonStyle::IconAndCaptionBelow);
    split.SetCommandBar(std::make_shared<CXTPPopupBar>());
    const CXTPControl& item = split.GetCommandBar()->GetControls().AddButton(2, L"На машине");

    Click(split);
    m_drive.Click({MiddleOf(split).x, split.GetRect().bottom - 3});
    Click(item);
    EXPECT_EQ(m_commands, (Commands{1, 2}));
}

TEST_F(RibbonBar, IdleUpdatesFollowCommandsAndRepaintOnlyOnChange) {
    CXTPControls& controls = AddGroup(L"Группа").GetControls();
    const CXTPControl& button = Add(controls, 1, L"Кнопка");
    const CXTPControl& clone = m_ribbon.GetControls().Add(button.Clone());
    CXTPControl& manual = Add(controls, 2, L"Своя");
    manual.SetFlags(xtpFlagManualUpdate);

    m_bars.states = {{1, {.check = CheckState::Checked}}, {2, {.enabled = false}}};
    Idle();
    EXPECT_TRUE(button.IsChecked() && clone.IsChecked() && manual.IsEnabled());

    const int paints = m_ribbon.paints;
    Idle();
    EXPECT_EQ(m_ribbon.paints, paints);

    m_bars.states[1].visible = false;
    Idle();
    EXPECT_EQ(button.GetRect(), RECT{});
}

TEST_F(RibbonBar, ACommandMayThrowAndMayRemoveItsOwnControl) {
    struct Faulty : CXTPControlButton {
        Faulty(CXTPControls* controls, std::wstring* released) : controls(controls), released(released) {}
        void OnFinalRelease() override { *released += GetCaption(); }
        void OnExecute() override {
            controls->Remove(*this);
            throw std::runtime_error(released->empty() ? "failed" : "released too early");
        }
        CXTPControls* controls;
        std::wstring* released;
    };

    CXTPControls& controls = AddGroup(L"Группа").GetControls();
    std::wstring released;
    Click(Add<Faulty>(controls, 1, L"Сбой", {}, &controls, &released));
    EXPECT_EQ(m_bars.failures, 1);
    EXPECT_EQ(released, L"Сбой");

    Click(Add(controls, 2, L"Кнопка"));
    EXPECT_EQ(m_commands, Commands{2});
}

TEST_F(RibbonBar, TheKeyboardEntersMovesAndLeaves) {
    CXTPControls& controls = AddGroup(L"Группа").GetControls();
    const CXTPControl& first = Add(controls, 1, L"Первая");
    Add(controls, 2, L"Серая").SetEnabled(false);
    const CXTPControl& third = Add(controls, 3, L"Третья");
    const CXTPControl& right = Add(controls, 4, L"&Каталог");
    const CXTPRibbonTab& otherTab = AddTab(L"Другая");

    TapKeys({VK_MENU});
    EXPECT_TRUE(m_ribbon.GetApplicationButton().IsFocused());
    TapKeys({VK_TAB, VK_TAB});
    EXPECT_TRUE(first.IsFocused());
    TapKeys({VK_RIGHT});
    EXPECT_TRUE(right.IsFocused());
    TapKeys({VK_LEFT, VK_DOWN});
    EXPECT_TRUE(third.IsFocused());
    TapKeys({'Q', VK_RETURN});
    EXPECT_FALSE(m_bars.IsTracking());

    m_drive.PressKey(VK_MENU);
    m_drive.TapKey('R'); // where the Russian layout has К
    m_drive.ReleaseKey(VK_MENU);
    EXPECT_FALSE(m_bars.IsTracking());
    EXPECT_EQ(m_commands, (Commands{3, 4}));

    TapKeys({VK_F10, VK_RIGHT, VK_RIGHT, VK_ESCAPE});
    EXPECT_EQ(m_ribbon.GetCurrentTab(), &otherTab);
    EXPECT_EQ(m_viewKeys, 0);
    TapKeys({VK_LEFT});
    EXPECT_EQ(m_viewKeys, 1);
}

TEST_F(RibbonBar, HidingOrRemovingTheCurrentTabSelectsAnother) {
    const CXTPControl& button = Add(AddGroup(L"Группа").GetControls(), 1, L"Кнопка");
    CXTPRibbonTab& second = AddTab(L"Вторая");
    CXTPRibbonTab& third = AddTab(L"Третья");

    Click(*m_ribbon.GetShownControls()[2]);
    EXPECT_EQ(m_ribbon.GetCurrentTab(), &second);
    EXPECT_EQ(button.GetRect(), RECT{});

    second.SetVisible(false);
    EXPECT_EQ(m_ribbon.GetCurrentTab(), m_ribbon.GetTabs().front().get());
    m_ribbon.SelectTab(third);
    m_ribbon.RemoveTab(third);
    Click(button);
    EXPECT_EQ(m_commands, Commands{1});
}

TEST_F(RibbonBar, ARightClickOnACommandAsksForItsMenu) {
    const CXTPControl& button = Add(AddGroup(L"Группа").GetControls(), 1, L"Кнопка");
    const CXTPControl& item = ApplicationMenu().GetControls().AddButton(2, L"Пункт");
    Commands asked;
    m_ribbon.onContextMenu = [&](CXTPControl& control, POINT) { asked.push_back(control.GetID()); };

    Click(button, MouseButton::Right);
    Click(m_ribbon.GetApplicationButton(), MouseButton::Right);
    Click(m_ribbon.GetApplicationButton());
    Click(item, MouseButton::Right);
    EXPECT_EQ(asked, (Commands{1, 2}));
    EXPECT_EQ(m_commands, Commands{});
}

TEST_F(RibbonBar, ATooltipShowsAfterARestAndGoesWithThePointer) {
    CXTPControls& controls = AddGroup(L"Группа").GetControls();
    CXTPControl& button = Add(controls, 1, L"Кнопка");
    button.SetDescription(L"Что она делает");
    const CXTPControl& plain = Add(controls, 2, L"Всё сказано");
    const CXTPToolTipContext& tips = m_bars.GetToolTipContext();

    m_drive.MoveMouse(MiddleOf(button));
    m_drive.Advance(499);
    EXPECT_FALSE(tips.IsTipShown());
    m_drive.Advance(1);
    EXPECT_TRUE(tips.IsTipShown());

    // The pointer may have gone unseen, to another program's window above this one.
    m_drive.Advance(10'000);
    EXPECT_FALSE(tips.IsTipShown());
    m_drive.MoveMouse(kInView);
    m_drive.MoveMouse(MiddleOf(button));
    m_drive.Advance(500);
    EXPECT_TRUE(tips.IsTipShown());

    m_drive.MoveMouse(kInView);
    EXPECT_FALSE(tips.IsTipShown() || button.IsHot());
    m_drive.MoveMouse(MiddleOf(plain));
    m_drive.Advance(1000);
    EXPECT_FALSE(tips.IsTipShown());
}

TEST_F(RibbonBar, AControlShowsTheIconOfItsIdThatSuitsItsSize) {
    CXTPImageManager& images = m_bars.GetImageManager();
    CXTPControl& button = Add(AddGroup(L"Группа").GetControls(), 1, L"Кнопка");
    button.SetStyle(ButtonStyle::Icon);
    const auto colourShown = [&] {
        const POINT middle = MiddleOf(button);
        return CaptureScreen().At(middle.x, middle.y);
    };

    images.SetIcon(1, Icon(32));
    images.SetIcon(1, CXTPImage::FromPixels({16, 16}, std::vector<DWORD>(16 * 16, 0xFF000000)));
    EXPECT_EQ(colourShown(), RGB(0, 0, 0));
    button.SetEnabled(false);
    EXPECT_EQ(colourShown(), RGB(153, 153, 153));

    EXPECT_EQ(images.GetIcon(1, 20), images.GetLargestIcon(1));
    EXPECT_FALSE(images.SetIcon(1, CXTPImage::Decode(std::vector<BYTE>{0x89, 'P', 'N', 'G'})));
    images.RemoveIcon(1);
    m_drive.Settle();
    EXPECT_GT(Width(button.GetRect()), 40); // the caption stands in
}

TEST_F(RibbonBar, TellsItsParts) {
    CXTPRibbonGroup& group = AddGroup(L"Группа");
    group.SetTag(L"group");
    CXTPControl& box = Add<CXTPControlCheckBox>(group.GetControls(), 7, L"Флажок");
    box.SetTag(L"box");
    box.SetChecked(true);
    m_drive.Settle();

    WindowParts parts;
    SendMessageW(m_ribbon.Handle(), WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
    EXPECT_EQ(parts.front().tag, L"group");
    EXPECT_TRUE(parts.back().tag == L"box" && parts.back().id == 7 && parts.back().checked == true);
    EXPECT_EQ(parts.back().rect, box.GetRect());
}

TEST_F(RibbonBar, AToolBarWrapsAndKeepsControlsToTheRight) {
    CXTPToolBar bar;
    ASSERT_TRUE(bar.Create(m_bars, m_frame.Handle()));
    for (UINT id = 1; id <= 3; ++id)
        Add(bar.GetControls(), id, L"Кнопка").SetWidth(100);
    CXTPControl& last = *bar.GetControls().GetAt(2);
    last.SetRightAligned(true);
    EXPECT_EQ(bar.CalcSize(400).cy, 32);
    EXPECT_EQ(bar.CalcSize(250).cy, 58);

    MoveWindow(bar.Handle(), 0, 130, 400, 32, TRUE);
    Click(last);
    EXPECT_EQ(last.GetRect().right, 396);
    EXPECT_EQ(m_commands, Commands{3});
}

} // namespace
