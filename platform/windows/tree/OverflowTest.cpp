#include "platform/windows/Desktop.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/display/Display.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/testing/DialogUnderTest.h"
#include "platform/windows/tree/Window.h"

namespace {

constexpr int kName = 10;
constexpr int kFar = 11;

/// With texts twice as large on 1366x768, and a panel.
class LowScreen : public Testing::DialogUnderTest {
protected:
    static constexpr RECT kArea{0, 0, 683, 360};

    LowScreen() { Platform::TheDisplay().SetMonitors({{{0, 0, 683, 384}, kArea}}); }
    ~LowScreen() override { Platform::TheDisplay().SetMonitors(m_before); }

    void OpenHigh() {
        Open({{WC_EDIT, L"", kName, kField, 10, 10, 200, 24},
              {WC_BUTTON, L"Подробнее", kFar, WS_TABSTOP, 290, 420, 100, 24},
              {WC_BUTTON, L"ОК", IDOK, WS_TABSTOP, 290, 460, 100, 24}},
             kSize);
    }

    void Resize(SIZE size) {
        thread.Run([&] { SetWindowPos(dialog, nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER); });
        drive.Settle();
    }

    /// Whoever asks gets the size that the program has chosen.
    void ExpectSize(SIZE size) const {
        RECT client{}, window{};
        GetClientRect(dialog, &client);
        GetWindowRect(dialog, &window);
        EXPECT_EQ(client, (RECT{0, 0, size.cx, size.cy}));
        EXPECT_EQ(Width(window), size.cx);
        EXPECT_EQ(Height(window), size.cy);
    }

    RECT Shown() const {
        return Platform::AskWindow(dialog, [](const Platform::Window& window) { return window.rect; });
    }
    POINT MiddleOf(int id) const { return In(Item(id), 50, 12); }
    bool IsShown(int id) const { return WindowFromPoint(MiddleOf(id)) == Item(id); }

    static constexpr SIZE kSize{400, 500};

private:
    const std::vector<Platform::Monitor> m_before = Platform::TheDisplay().Monitors();
};

TEST_F(LowScreen, ATooHighDialogShowsWhatFitsBelowItsTitle) {
    OpenHigh();
    EXPECT_EQ(Shown().top, GetSystemMetrics(SM_CYCAPTION));
    EXPECT_EQ(Shown().bottom, kArea.bottom);
    EXPECT_EQ(Width(Shown()), kSize.cx + Platform::kScrollBarWidth) << "the bar covers nothing";
    ExpectSize(kSize);
    EXPECT_TRUE(IsShown(kName));
    EXPECT_FALSE(IsShown(IDOK));
}

TEST_F(LowScreen, OneThatFitsBelowAThinTitleShowsAll) {
    Open({}, {400, 340});
    EXPECT_EQ(Shown(), (RECT{141, 20, 541, 360}));
}

TEST_F(LowScreen, WheelBarAndFocusLeadToTheRest) {
    OpenHigh();
    drive.MoveMouse(In(dialog, 300, 100));
    drive.TurnWheel(-9);
    EXPECT_TRUE(IsShown(IDOK));
    Click(MiddleOf(IDOK));
    EXPECT_EQ(Take({BN_CLICKED}), (Events{{IDOK, BN_CLICKED}}));

    drive.TurnWheel(9);
    EXPECT_FALSE(IsShown(IDOK));
    const int bar = Shown().right - 5;
    Drag({bar, Shown().top + 10}, {bar, Shown().bottom});
    EXPECT_TRUE(IsShown(IDOK));

    drive.TurnWheel(9);
    thread.Run([&] { SetFocus(Item(kName)); });
    for (const int id : {kFar, IDOK, kName}) {
        drive.TapKey(VK_TAB);
        EXPECT_EQ(FocusedId(), id);
        EXPECT_TRUE(IsShown(id)) << id;
    }
}

TEST_F(LowScreen, APressScrollsNothingAway) {
    OpenHigh();
    drive.MoveMouse(In(dialog, 300, 100));
    drive.TurnWheel(-2); // its upper half shows
    const POINT edge = In(Item(kFar), 50, 2);
    ASSERT_EQ(WindowFromPoint(edge), Item(kFar));
    Click(edge);
    EXPECT_EQ(Take({BN_CLICKED}), (Events{{kFar, BN_CLICKED}}));
}

TEST_F(LowScreen, WhereTheUserMovesItItStays) {
    OpenHigh();
    RECT moved = Shown();
    OffsetRect(&moved, 300, 200);
    Platform::ReportPlacement(dialog, moved);
    drive.Settle();
    thread.Run([&] { SetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE); });
    EXPECT_EQ(Shown(), moved);
    ExpectSize(kSize);
}

TEST_F(LowScreen, OneThatUnfoldsStaysOnTheScreen) {
    Open({}, {400, 150});
    thread.Run([&] { MoveWindow(dialog, 0, 200, 400, 150, TRUE); });
    Resize({400, 300});
    EXPECT_EQ(Shown(), (RECT{0, 60, 400, 360}));
    Resize(kSize);
    ExpectSize(kSize);
    EXPECT_EQ(Shown().top, GetSystemMetrics(SM_CYCAPTION));
    const SIZE part{Width(Shown()), Height(Shown())};
    for (const SIZE late : {SIZE{400, 300}, part}) { // a desktop tells of each size that it has given the window
        drive.ResizeWindow(dialog, late);
        ExpectSize(kSize);
    }
    Resize({400, 150});
    EXPECT_EQ(Shown(), (RECT{0, 32, 400, 182})) << "without a bar";
}

TEST_F(LowScreen, TheUserMayMakeItLarger) {
    procedure = [](HWND, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        if (message == WM_GETMINMAXINFO)
            reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = {kSize.cx, kSize.cy};
        return message == WM_GETMINMAXINFO;
    };
    OpenHigh();
    thread.Run([&] {
        SetWindowLongPtrW(dialog, GWL_STYLE, GetWindowLongPtrW(dialog, GWL_STYLE) | WS_THICKFRAME);
        SetWindowPos(dialog, nullptr, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER);
    });
    drive.ResizeWindow(dialog, {500, 300});
    ExpectSize({500 - Platform::kScrollBarWidth, kSize.cy});
    EXPECT_EQ(Height(Shown()), 300);
    drive.ResizeWindow(dialog, {500, 600});
    ExpectSize({500, 600});
}

} // namespace
