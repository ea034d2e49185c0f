#include "platform/windows/Cursors.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/LinkLabel.h"
#include "platform/windows/Menus.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/ToolTips.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/testing/DialogUnderTest.h"
#include "platform/windows/testing/NotingWindow.h"

namespace {

using Controls = Testing::DialogUnderTest;

RECT RectOf(HWND window) {
    RECT rect;
    GetWindowRect(window, &rect);
    return rect;
}

/// Notes its name for each typed letter that it sees, and keeps digits from what it has subclassed.
class Spy final : public WindowObject {
public:
    Spy(HWND window, char name, std::string& log) : m_name(name), m_log(log) { SubclassWindow(window); }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_CHAR || message == WM_NCDESTROY)
            m_log += m_name;
        return message == WM_CHAR && wParam <= '9' ? 0 : WindowObject::OnMessage(message, wParam, lParam);
    }

    std::optional<LRESULT> OnReflected(UINT message, WPARAM, LPARAM) override {
        return message == WM_COMMAND && m_name == 'a' ? std::optional<LRESULT>(0) : std::nullopt;
    }

    char m_name;
    std::string& m_log;
};

TEST_F(Controls, TheKeyboardReachesEverythingInADialog) {
    procedure = [](HWND window, UINT message, WPARAM, LPARAM) {
        return message == WM_INITDIALOG && CheckRadioButton(window, 11, 13, 12);
    };
    Open({{WC_BUTTON, L"Прокси", -1, BS_GROUPBOX, 5, 5, 200, 100},
          {WC_BUTTON, L"Нет", 11, BS_AUTORADIOBUTTON | WS_GROUP, 15, 25, 150, 20},
          {WC_BUTTON, L"Системный", 12, BS_AUTORADIOBUTTON, 15, 45, 150, 20},
          {WC_BUTTON, L"Свой", 13, BS_AUTORADIOBUTTON | WS_DISABLED, 15, 65, 150, 20},
          {WC_BUTTON, L"Слева", 21, BS_AUTORADIOBUTTON | WS_GROUP, 15, 110, 150, 20},
          {WC_STATIC, L"&Порт", -1, WS_GROUP, 15, 140, 40, 20},
          {WC_EDIT, L"80", 30, kField, 60, 140, 80, 24},
          {WC_BUTTON, L"&Вход", 40, BS_AUTOCHECKBOX | WS_TABSTOP, 15, 170, 150, 20}});
    thread.Run([&] {
        const DialogTemplate page{.style = WS_CHILD | WS_VISIBLE, .items = {{WC_EDIT, L"", 50, kField}}};
        CreateDialogIndirectW(page, dialog, [](auto...) { return 0; });
    });
    for (const int id : {12, 21, 30, 40, 50}) {
        EXPECT_EQ(FocusedId(), id);
        drive.TapKey(VK_TAB);
    }

    CheckDlgButton(dialog, 21, BST_CHECKED);
    drive.TapKey(VK_DOWN);
    Chord({VK_MENU, 'D'});
    for (const auto& [id, state] :
         {std::pair{11, BST_CHECKED}, {12, BST_UNCHECKED}, {21, BST_CHECKED}, {40, BST_CHECKED}})
        EXPECT_EQ(IsDlgButtonChecked(dialog, id), state) << id;
    EXPECT_EQ(Take({BN_CLICKED}), (Events{{11, BN_CLICKED}, {40, BN_CLICKED}}));

    Chord({VK_MENU, 'G'});
    drive.TypeText(L"3128");
    EXPECT_EQ(Text(30), L"3128");
    Click(In(Item(12), 50, 10));
    EXPECT_EQ(IsDlgButtonChecked(dialog, 12), BST_CHECKED) << "through the group box";
}

TEST_F(Controls, QuickClicksAllCountUnlessTheButtonMayBeDoubleClicked) {
    Open({{WC_BUTTON, L"Ещё", 10, BS_PUSHBUTTON, 10, 10, 100, 24},
          {WC_BUTTON, L"Отправить", 20, BS_PUSHBUTTON | BS_NOTIFY, 10, 50, 100, 24}});
    for (const int id : {10, 10, 10, 20, 20})
        drive.Click(In(Item(id), 20, 10));
    EXPECT_EQ(Take({BN_CLICKED}), (Events{{10, BN_CLICKED}, {10, BN_CLICKED}, {10, BN_CLICKED}, {20, BN_CLICKED}}));
}

TEST_F(Controls, SubclassesChainAndLeaveInAnyOrder) {
    Open({{WC_EDIT, L"", 10, kField, 10, 10, 100, 24}});
    std::string log;
    std::optional<Spy> first, second, third;
    thread.Run([&] {
        first.emplace(Item(10), 'a', log);
        second.emplace(Item(10), 'b', log);
        third.emplace(Item(10), 'c', log);
    });
    drive.TypeText(L"я1");
    EXPECT_EQ(std::exchange(log, ""), "cbac");
    EXPECT_EQ(Take({EN_CHANGE}), Events{}) << "the first one has answered it";

    first.reset();
    drive.TypeText(L"ю");
    EXPECT_EQ(Text(10), L"яю");
    EXPECT_EQ(Take({EN_CHANGE}).size(), 1u);

    thread.Run([&] { DestroyWindow(Item(10)); });
    EXPECT_EQ(log, "cbcb");
    EXPECT_FALSE(second->Handle());
}

TEST_F(Controls, ATipComesAfterARestAndGoesWithThePointerAClickOrTheUser) {
    procedure = [](HWND, UINT message, WPARAM, LPARAM lParam) {
        if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == TTN_GETDISPINFO)
            reinterpret_cast<NMTTDISPINFOW*>(lParam)->lpszText =
                L"Подсказка, которая так длинна, что ей приходится занять несколько строк";
        return 0;
    };
    Open({{WC_BUTTON, L"", 10, WS_TABSTOP, 10, 10, 100, 24}});
    thread.Run([&] {
        const HWND tips =
            CreateWindowExW(0, TOOLTIPS_CLASS, L"", WS_POPUP, 0, 0, 0, 0, dialog, nullptr, nullptr, nullptr);
        const TOOLINFOW tool{
            TTF_IDISHWND | TTF_SUBCLASS, dialog, reinterpret_cast<UINT_PTR>(Item(10)), {}, LPSTR_TEXTCALLBACK};
        SendMessageW(tips, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    });
    drive.MoveMouse(In(Item(10), 5, 5));
    drive.Advance(490);
    EXPECT_FALSE(Popup());
    drive.Advance(20);
    ASSERT_TRUE(Popup());
    EXPECT_LE(Width(RectOf(Popup())), 320);
    EXPECT_EQ(FocusedId(), 10);

    drive.Click(In(Item(10), 6, 5));
    drive.MoveMouse(In(Item(10), 9, 5));
    drive.Advance(1000);
    EXPECT_FALSE(Popup());
    for (const auto& [x, shown] : {std::pair{200, false}, {5, true}, {200, false}}) {
        drive.MoveMouse(In(Item(10), x, 5));
        drive.Advance(600);
        EXPECT_EQ(Popup() != nullptr, shown);
    }
    EXPECT_EQ(Take({TTN_POP}).size(), 2u);

    drive.MoveMouse(In(Item(10), 5, 5));
    drive.Advance(600);
    EXPECT_TRUE(Popup());
    Platform::ReportActivation(dialog, false); // the user goes to another program
    drive.Settle();
    EXPECT_FALSE(Popup());
    Platform::ReportActivation(dialog, true);
}

TEST_F(Controls, AMenuHigherThanTheScreenStaysOnItAndScrolls) {
    Open({});
    const HMENU menu = CreatePopupMenu();
    for (int id = 1; id <= 100; ++id)
        AppendMenuW(menu, MF_STRING, id, L"Пункт");
    int chosen = 0;
    thread.Start([&] { chosen = TrackPopupMenu(menu, TPM_RETURNCMD, 1900, 500, 0, dialog, nullptr); });
    const RECT rect = RectOf(Popup());
    EXPECT_TRUE(rect.top >= 0 && rect.right <= 1920 && rect.bottom <= 1080);
    drive.TapKey(VK_END);
    drive.Click({rect.left + 50, rect.bottom - 18});
    EXPECT_EQ(chosen, 100);

    const POINT place = In(dialog, 50, 50);
    drive.MoveMouse(place);
    drive.PressButton(MouseButton::Right);
    thread.Start([&] { chosen = TrackPopupMenu(menu, TPM_RETURNCMD, place.x, place.y, 0, dialog, nullptr); });
    drive.MoveMouse({place.x + 2, place.y + 1});
    drive.ReleaseButton(MouseButton::Right);
    EXPECT_TRUE(Popup()) << "a hand that trembles has chosen";
    drive.TapKey(VK_ESCAPE);
    DestroyMenu(menu);
}

/// A window at (100, 100) with a border and both bars, which scrolls as it is asked and has a size grip.
class Scrolled final : public WindowObject {
public:
    Scrolled() {
        Create({.style = WS_POPUP | WS_BORDER | WS_VISIBLE, .rect = {100, 100, 312, 312}});
        const SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE, 0, 999, 200};
        for (const int bar : {SB_HORZ, SB_VERT})
            SetScrollInfo(Handle(), bar, &info, TRUE);
    }

    int paints = 0;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        paints += message == WM_PAINT;
        if (message == WM_VSCROLL)
            SetScrollPos(Handle(), SB_VERT, RequestedScrollPos(Handle(), SB_VERT, LOWORD(wParam), 1), TRUE);
        if (RECT* rect = reinterpret_cast<RECT*>(lParam); message == WM_SIZING)
            rect->bottom = std::max(rect->bottom, rect->top + 150);
        const LRESULT answer = WindowObject::OnMessage(message, wParam, lParam);
        return message == WM_NCHITTEST && answer == HTBORDER ? HTBOTTOMRIGHT : answer;
    }
};

TEST_F(Controls, AWindowsOwnBarsLieBesideItsClientArea) {
    Scrolled window;
    Testing::NotingWindow child;
    child.Show({0, 0, 500, 500}, window.Handle());
    drive.Settle();
    const ScreenPicture picture = CaptureWindow(window.Handle());
    for (const auto& [at, red] : {std::pair{0, false}, {1, true}, {200, true}, {201, false}})
        EXPECT_EQ(picture.At(at, at) == RGB(255, 0, 0), red) << at;

    Drag({306, 110}, {900, 190});
    EXPECT_EQ(GetScrollPos(window.Handle(), SB_VERT), 400);
    drive.MoveMouse({306, 102});
    drive.PressButton();
    EXPECT_EQ(GetScrollPos(window.Handle(), SB_VERT), 200);
    drive.Advance(1000);
    drive.ReleaseButton();
    EXPECT_EQ(GetScrollPos(window.Handle(), SB_VERT), 0);
    EXPECT_TRUE(child.Take(WM_MOUSEFIRST, WM_MOUSELAST).empty());

    Drag({306, 306}, {406, 120});
    EXPECT_EQ(RectOf(window.Handle()), (RECT{100, 100, 412, 250}));
    drive.ResizeWindow(window.Handle(), {200, 50});
    EXPECT_EQ(RectOf(window.Handle()), (RECT{100, 100, 300, 250}));
}

TEST_F(Controls, AScrollBarControlAsksItsParentToScroll) {
    procedure = [](HWND, UINT message, WPARAM wParam, LPARAM lParam) {
        if (const auto bar = reinterpret_cast<HWND>(lParam); message == WM_VSCROLL)
            SetScrollPos(bar, SB_CTL, RequestedScrollPos(bar, SB_CTL, LOWORD(wParam), 5), TRUE);
        return 0;
    };
    Open({{WC_SCROLLBAR, L"", 10, SBS_VERT | WS_TABSTOP, 10, 10, 10, 200}});
    const SCROLLINFO range{sizeof range, SIF_RANGE | SIF_PAGE, 0, 999, 200};
    thread.Run([&] { SetScrollInfo(Item(10), SB_CTL, &range, TRUE); });

    Drag(In(Item(10), 5, 10), In(Item(10), 50, 90));
    EXPECT_EQ(GetScrollPos(Item(10), SB_CTL), 400);
    Click(In(Item(10), 5, 195));
    drive.Advance(2000);
    EXPECT_EQ(GetScrollPos(Item(10), SB_CTL), 600) << "a page, and no more after the release";
    drive.TapKey(VK_UP);
    EXPECT_EQ(GetScrollPos(Item(10), SB_CTL), 595);
}

TEST_F(Controls, AChildIsDrawnAndHitWhereItsParentHasScrolledOrAnotherHasTakenIt) {
    Scrolled first;
    WindowObject second;
    second.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {400, 100, 500, 200}});
    Testing::NotingWindow child;
    child.Show({0, 50, 20, 70}, first.Handle());
    const auto isAt = [&](POINT point) {
        drive.Settle();
        return WindowFromPoint(point) == child.Handle() && CaptureScreen().At(point.x, point.y) == RGB(255, 0, 0);
    };
    ASSERT_TRUE(isAt({110, 160}));

    SetWindowPos(child.Handle(), nullptr, 0, 10, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    EXPECT_TRUE(isAt({110, 120}));
    EXPECT_EQ(first.paints, 2);

    EXPECT_EQ(SetParent(child.Handle(), second.Handle()), first.Handle());
    EXPECT_TRUE(isAt({410, 120}));
    EXPECT_EQ(first.paints, 3);
    first.Destroy();
    EXPECT_TRUE(isAt({410, 120}));
}

TEST_F(Controls, OwnedWindowsVanishWhileTheirOwnerIsMinimised) {
    Open({});
    WindowObject tool, inner;
    thread.Run([&] {
        tool.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 50, 50}, .parent = dialog});
        inner.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 50, 50}, .parent = tool.Handle()});
    });
    ShowWindow(dialog, SW_MINIMIZE);
    EXPECT_FALSE(IsWindowVisible(tool.Handle()));
    ShowWindow(dialog, SW_RESTORE);
    EXPECT_TRUE(IsWindowVisible(tool.Handle()));

    for (const HWND window : {tool.Handle(), dialog})
        ShowWindow(window, SW_MINIMIZE);
    for (const HWND window : {dialog, tool.Handle()}) {
        EXPECT_FALSE(IsWindowVisible(inner.Handle()));
        ShowWindow(window, SW_RESTORE);
    }
    EXPECT_TRUE(IsWindowVisible(inner.Handle()));
}

TEST_F(Controls, ALinkIsClickedLikeAButton) {
    Open({{WC_LINK, L"&Выбрать", 10, WS_TABSTOP, 10, 10, 100, 20},
          {WC_LINK, L"Сбросить", 11, WS_DISABLED, 10, 40, 100, 20}});
    Click(In(Item(10), 20, 10));
    Click(In(Item(11), 20, 10));
    drive.TapKey(VK_SPACE);
    drive.TapKey(VK_RETURN);
    drive.MoveMouse(In(Item(10), 20, 10));
    EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_HAND));
    EXPECT_EQ(Take({BN_CLICKED}), (Events(3, {10, BN_CLICKED})));
}

} // namespace
