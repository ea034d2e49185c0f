#include "platform/windows/TabControl.h"
#include "platform/windows/ToolBar.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/testing/DialogUnderTest.h"

namespace {

enum Id { kBar = 10, kField, kFirstPage, kSecondPage, kThirdPage, kAdd, kDelete, kFilter };

class Bars : public Testing::DialogUnderTest {
protected:
    POINT MiddleOf(int button) {
        RECT rect{};
        Send(kBar, TB_GETRECT, button, &rect);
        return In(Item(kBar), (rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2);
    }
};

TEST_F(Bars, AToolBarSendsItsButtonsAndDropsMenus) {
    RECT anchor{};
    procedure = [&](HWND, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == TBN_DROPDOWN)
            anchor = reinterpret_cast<const NMTOOLBAR*>(lParam)->rcButton;
        return 0;
    };
    Open({{TOOLBARCLASSNAME, L"", kBar, WS_TABSTOP, 10, 10, 300, 40}});
    const TBBUTTON buttons[] = {{kAdd, -1, BTNS_BUTTON, L"Добавить", L"Добавить каталог"},
                                {.fsStyle = BTNS_SEP},
                                {kDelete, -1, BTNS_BUTTON, L"Удалить", L"", false},
                                {kFilter, -1, BTNS_WHOLEDROPDOWN, L"Фильтр"}};
    Send(kBar, TB_ADDBUTTONS, std::size(buttons), buttons);
    WindowParts parts;
    Send(kBar, WM_GETPARTS, 0, &parts);
    ASSERT_EQ(parts.size(), 3u);
    EXPECT_TRUE(parts[1].id == kDelete && !parts[1].enabled && parts[0].focused);

    Click(MiddleOf(kAdd));
    Click(MiddleOf(kDelete));
    Send(kBar, TB_ENABLEBUTTON, kDelete, TRUE);
    Click(MiddleOf(kDelete));
    EXPECT_EQ(Take({BN_CLICKED}), (Events{{kAdd, BN_CLICKED}, {kDelete, BN_CLICKED}}));

    Click(MiddleOf(kFilter));
    EXPECT_TRUE(PtInRect(&anchor, MiddleOf(kFilter)));
    EXPECT_EQ(Take({TBN_DROPDOWN, BN_CLICKED}), (Events{{kBar, TBN_DROPDOWN}}));

    for (const int key : {VK_DOWN, VK_LEFT, VK_LEFT, VK_LEFT, VK_RETURN})
        drive.TapKey(key);
    EXPECT_EQ(Take({TBN_DROPDOWN, BN_CLICKED}), (Events{{kBar, TBN_DROPDOWN}, {kAdd, BN_CLICKED}}));

    drive.MoveMouse(MiddleOf(kAdd));
    drive.Advance(600);
    EXPECT_TRUE(Popup()) << "the hint";
}

TEST_F(Bars, ATabShowsItsPageUnlessTheOwnerRefuses) {
    bool refuses = false;
    procedure = [&](HWND, UINT message, WPARAM, LPARAM lParam) {
        return message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == TCN_SELCHANGING && refuses;
    };
    std::vector<DialogItem> items{{WC_TABCONTROL, L"", kBar, WS_TABSTOP, 10, 10, 300, 28},
                                  {WC_BUTTON, L"", kField, WS_TABSTOP, 10, 200, 80, 24}};
    for (const int page : {kFirstPage, kSecondPage, kThirdPage})
        items.push_back({WC_STATIC, L"", page, 0, 10, 50, 300, 100});
    Open(items);
    for (const int page : {kFirstPage, kSecondPage, kThirdPage}) {
        const TCITEMW tab{L"Вкладка", Item(page), page == kSecondPage};
        Send(kBar, TCM_INSERTITEM, 9, &tab);
    }
    const auto shown = [&] {
        std::vector<int> pages;
        for (const int page : {kFirstPage, kSecondPage, kThirdPage})
            if (IsWindowVisible(Item(page)))
                pages.push_back(page);
        return pages;
    };
    EXPECT_EQ(shown(), std::vector<int>{kFirstPage});
    drive.TapKey(VK_RIGHT);
    EXPECT_EQ(shown(), std::vector<int>{kThirdPage}) << "past the hidden one";
    EXPECT_EQ(Take({TCN_SELCHANGING, TCN_SELCHANGE}), (Events{{kBar, TCN_SELCHANGING}, {kBar, TCN_SELCHANGE}}));

    refuses = true;
    drive.TapKey(VK_TAB);
    Click(In(Item(kBar), 20, 10));
    EXPECT_EQ(shown(), std::vector<int>{kThirdPage});
    EXPECT_EQ(FocusedId(), kField) << "where the user can put it right";
    EXPECT_EQ(Take({TCN_SELCHANGE}), Events{});

    refuses = false;
    Click(In(Item(kBar), 20, 10));
    EXPECT_EQ(shown(), std::vector<int>{kFirstPage});
    const TCITEMW back{L"Стиль", Item(kSecondPage)};
    Send(kBar, TCM_SETITEM, 1, &back);
    Send(kBar, TCM_SETCURSEL, 1);
    EXPECT_EQ(shown(), std::vector<int>{kSecondPage});
    const TCITEMW hidden{L"Стиль", Item(kSecondPage), true};
    Send(kBar, TCM_SETITEM, 1, &hidden);
    EXPECT_EQ(shown(), std::vector<int>{kFirstPage});
}

} // namespace
