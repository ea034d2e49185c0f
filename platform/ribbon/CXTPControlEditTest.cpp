#include "platform/ribbon/testing/TestRibbon.h"

namespace {

class RibbonFields : public TestRibbon {
protected:
    RibbonFields() {
        m_edit.SetWidth(400);
        for (const wchar_t* item : {L"Автобус", L"Трамвай", L"Метро"})
            m_comboBox.GetList().InsertString(CXTPControlComboBoxList::kNoItem, item);
        m_drive.Settle();
    }

    struct ComboBox : CXTPControlComboBox {
        void OnSelChanged() override {
            EXPECT_FALSE(IsWindowVisible(GetList().Handle()));
            CXTPControlComboBox::OnSelChanged();
            ++selectionChanges;
        }
        int selectionChanges = 0;
    };

    /// The group is the last that the ribbon shows.
    CXTPControls& OpenCollapsedGroup() {
        Resize(300);
        Click(*m_ribbon.GetShownControls().back());
        return OpenPopup().GetControls();
    }

    void ClickListItem(int index) {
        RECT list{};
        GetWindowRect(m_comboBox.GetList().GetListBox(), &list);
        m_drive.Click({list.left + 20, list.top + index * 24 + 12});
    }

    CXTPRibbonGroup& m_group = AddGroup(L"Группа");
    CXTPControlEdit& m_edit = Add<CXTPControlEdit>(m_group.GetControls(), 1, L"Что");
    ComboBox& m_comboBox = Add<ComboBox>(m_group.GetControls(), 2, L"Чем");
    CXTPControl& m_button = Add(m_group.GetControls(), 3, L"Найти");
};

TEST_F(RibbonFields, AFieldTakesTheFocusAndGivesItBack) {
    const std::function<void()> ways[] = {[&] { TapKeys({VK_ESCAPE}); }, [&] { TapKeys({VK_RETURN}); },
                                          [&] { Click(m_button); }, [&] { m_drive.Click(kInView); },
                                          [&] { m_bars.ClosePopups(); }};
    for (const auto& way : ways) {
        m_drive.Advance(GetDoubleClickTime());
        Click(m_edit);
        m_drive.TypeText(L"я");
        EXPECT_EQ(GetFocus(), m_edit.GetHostedWindow());
        way();
        EXPECT_EQ(GetFocus(), m_view.Handle()) << &way - ways;
        EXPECT_FALSE(m_bars.IsTracking() || m_edit.IsFocused());
    }
    EXPECT_EQ(m_edit.GetEditText(), L"яяяяя");
    EXPECT_EQ(m_commands, (Commands{1, 3}));
}

TEST_F(RibbonFields, TabGoesThroughFieldsAndAltReturnsToOne) {
    m_edit.SetEditText(L"старое");
    TapKeys({VK_MENU, VK_TAB, VK_TAB});
    m_drive.TypeText(L"кафее");
    TapKeys({VK_LEFT, VK_DELETE});
    EXPECT_EQ(m_edit.GetEditText(), L"кафе");

    ApplicationMenu().GetControls().AddButton(4, L"О программе");
    TapKeys({VK_MENU, VK_DOWN, VK_RETURN});
    EXPECT_EQ(m_commands, Commands{4});
    EXPECT_EQ(GetFocus(), m_edit.GetHostedWindow());

    TapKeys({VK_TAB, VK_TAB});
    EXPECT_TRUE(m_button.IsFocused());
    EXPECT_EQ(GetFocus(), m_view.Handle());
}

TEST_F(RibbonFields, AFieldKeepsItsFocusWhileAnotherWindowIsActive) {
    Click(m_edit);
    WindowObject dialog;
    dialog.Create(
        {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {1200, 0, 1300, 100}, .parent = m_frame.Handle()});
    m_drive.TypeText(L"мимо");
    EXPECT_EQ(GetFocus(), dialog.Handle());

    dialog.Destroy();
    m_drive.TypeText(L"сюда");
    TapKeys({VK_ESCAPE});
    EXPECT_EQ(m_edit.GetEditText(), L"сюда");
    EXPECT_EQ(GetFocus(), m_view.Handle());
}

TEST_F(RibbonFields, WhatIsDoneInACollapsedGroupIsThereAfterWidening) {
    m_edit.SetEditText(L"апте");
    CXTPControls& clones = OpenCollapsedGroup();
    EXPECT_FALSE(IsWindowVisible(m_edit.GetHostedWindow()));

    Click(*clones.GetAt(0));
    m_drive.TypeText(L"ка");
    Click(*clones.GetAt(1));
    clones.GetAt(1)->SetClosesMenus(false);
    ClickListItem(1);
    EXPECT_TRUE(OpenPopup().IsTracking());

    const std::weak_ptr<CXTPControl> clone = clones.GetAt(0)->weak_from_this();
    Resize(1000);
    Idle();
    EXPECT_TRUE(clone.expired());
    EXPECT_EQ(GetWindowTextW(m_edit.GetHostedWindow()), L"аптека");
    EXPECT_EQ(m_comboBox.GetEditText(), L"Трамвай");
    EXPECT_EQ(GetFocus(), m_view.Handle());
}

TEST_F(RibbonFields, OnlyAMenuSaysThatItIsOne) {
    const auto isMenu = [&] { return (GetWindowLongPtrW(OpenPopup().Handle(), GWL_EXSTYLE) & WS_EX_MENU) != 0; };
    ApplicationMenu().GetControls().AddButton(4, L"О программе");
    TapKeys({VK_MENU, VK_DOWN});
    EXPECT_TRUE(isMenu());
    TapKeys({VK_ESCAPE, VK_ESCAPE});
    OpenCollapsedGroup();
    EXPECT_FALSE(isMenu());
}

TEST_F(RibbonFields, BringIntoViewOpensACollapsedGroupOfAnotherTab) {
    m_ribbon.SelectTab(AddTab(L"Другая"));
    Resize(300);
    m_group.BringIntoView(&m_edit);
    m_drive.TypeText(L"банк");
    EXPECT_EQ(m_edit.GetEditText(), L"банк");

    TapKeys({VK_RETURN});
    EXPECT_EQ(m_commands, Commands{1});
    EXPECT_FALSE(m_bars.IsTracking());
    EXPECT_EQ(GetFocus(), m_view.Handle());
}

TEST_F(RibbonFields, AClickInATrustedWindowClosesNothing) {
    Click(*OpenCollapsedGroup().GetAt(0));
    WindowObject list;
    list.Create({.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_NOACTIVATE, .rect = {500, 300, 600, 400}});

    m_bars.AddTrustedWindow(list.Handle());
    m_drive.Click({550, 350});
    EXPECT_TRUE(OpenPopup().GetControls().GetAt(0)->IsFocused());

    m_bars.RemoveTrustedWindow(list.Handle());
    m_drive.Click({550, 350});
    EXPECT_FALSE(m_bars.IsTracking());
}

TEST_F(RibbonFields, AHostedWindowOutlivesThePopupThatShowedIt) {
    WindowObject window;
    window.Create({.style = WS_CHILD, .rect = {0, 0, 200, 100}, .parent = m_frame.Handle()});
    CXTPPopupBar popup(&m_bars);
    popup.GetControls().Add(MakeControl<CXTPControlCustom>()).SetHostedWindow(window.Handle());

    for (int time = 0; time < 2; ++time) {
        popup.Popup(100, 300);
        EXPECT_EQ(WindowFromPoint({200, 350}), window.Handle());
        popup.Close();
        EXPECT_EQ(GetParent(window.Handle()), m_frame.Handle());
        EXPECT_FALSE(IsWindowVisible(window.Handle()));
    }
}

TEST_F(RibbonFields, AComboBoxChangesOnlyForAPick) {
    Click(m_comboBox);
    TapKeys({VK_DOWN, VK_DOWN, VK_ESCAPE});
    EXPECT_EQ(m_comboBox.GetCurSel(), -1);

    TapKeys({VK_DOWN, VK_DOWN, VK_DOWN, VK_TAB});
    EXPECT_EQ(m_comboBox.GetEditText(), L"Трамвай");
    EXPECT_FALSE(m_comboBox.IsPoppedUp() || m_comboBox.IsFocused());
    Click(m_comboBox);
    ClickListItem(2);
    m_comboBox.SetCurSel(2);
    EXPECT_EQ(m_comboBox.selectionChanges, 2);
    EXPECT_EQ(m_commands, (Commands{2, 2}));

    m_comboBox.GetList().DeleteString(0);
    EXPECT_EQ(m_comboBox.GetCurSel(), 1);
}

TEST_F(RibbonFields, WhereThePointerRestsAListOffersNothing) {
    Click(m_comboBox);
    POINT third{20, 60};
    ClientToScreen(m_comboBox.GetList().GetListBox(), &third);
    TapKeys({VK_ESCAPE});
    m_drive.MoveMouse(third);
    TapKeys({VK_DOWN, VK_DOWN});
    m_drive.MoveMouse(third);
    TapKeys({VK_RETURN});
    EXPECT_EQ(m_comboBox.GetEditText(), L"Автобус");
}

TEST_F(RibbonFields, AnEditableComboBoxTakesTextWhileItsListIsOpen) {
    m_comboBox.SetEditable(true);
    m_comboBox.SetCurSel(0);
    m_drive.Click({m_comboBox.GetRect().right - 5, MiddleOf(m_comboBox).y});
    m_drive.TypeText(L"метро");
    EXPECT_TRUE(m_comboBox.IsPoppedUp());
    EXPECT_EQ(m_comboBox.GetEditText(), L"метро");
    EXPECT_EQ(m_comboBox.GetCurSel(), -1);

    TapKeys({VK_F4, VK_F4, VK_RETURN});
    EXPECT_EQ(m_comboBox.GetEditText(), L"Метро");
    EXPECT_EQ(m_commands, Commands{2});
}

} // namespace
