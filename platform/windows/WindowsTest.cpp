#include "platform/Rect.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/testing/NotingWindow.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Testing::Note;
using Testing::NotingWindow;

constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255), kWhite = RGB(255, 255, 255);

class Windows : public testing::Test {
protected:
    Windows() {
        frame.Show({100, 50, 300, 250});
        drive.Settle();
    }

    COLORREF Shown(int x, int y) const { return CaptureWindow(frame.Handle()).At(x, y); }

    TestDrive drive;
    NotingWindow frame{kRed};
};

TEST_F(Windows, ChildrenAreClippedByParentsAndSiblingsAndLeaveNothingBehind) {
    NotingWindow upper(kGreen), lower(kBlue), inner(kWhite);
    upper.Show({10, 10, 50, 50}, frame.Handle());
    lower.Show({30, 30, 90, 90}, frame.Handle());
    inner.Show({50, 50, 100, 100}, lower.Handle());
    drive.Settle();
    EXPECT_EQ(CaptureScreen().At(99, 50), kDesktopColour);
    EXPECT_EQ(CaptureScreen().At(110, 60), kGreen);
    EXPECT_THAT((std::array{Shown(9, 9), Shown(49, 49), Shown(50, 50), Shown(89, 89), Shown(90, 90)}),
                ElementsAre(kRed, kGreen, kBlue, kWhite, kRed));

    InvalidateRect(frame.Handle(), nullptr, FALSE);
    drive.Settle();
    EXPECT_EQ(Shown(89, 89), kWhite);

    SetWindowPos(lower.Handle(), HWND_TOP, 20, 20, 0, 0, SWP_NOSIZE);
    drive.Settle();
    EXPECT_THAT((std::array{Shown(49, 49), Shown(79, 79), Shown(89, 89)}), ElementsAre(kBlue, kWhite, kRed));

    lower.Destroy();
    drive.Settle();
    EXPECT_THAT((std::array{Shown(49, 49), Shown(79, 79)}), ElementsAre(kGreen, kRed));
}

TEST_F(Windows, WhatOpensIsInFrontAlsoWhileAnotherThreadTakesOver) {
    WindowThread thread;
    std::optional<NotingWindow> other;
    thread.Run([&] { other.emplace().Show({0, 0, 50, 50}); });
    for (int round = 0; round < 2000; ++round) {
        NotingWindow().Show({0, 0, 50, 50});
        NotingWindow opened;
        opened.Show({0, 0, 50, 50});
        SendMessageW(other->Handle(), WM_NULL, 0, 0);
        ASSERT_EQ(GetForegroundWindow(), opened.Handle()) << round;
    }
    thread.Run([&] { other.reset(); });
}

TEST_F(Windows, WhatOpensByItselfLeavesTheKeyboardToAnotherProgram) {
    const auto isInFrontOnceOpen = [this](NotingWindow& window) {
        window.Show({0, 0, 50, 50});
        drive.Settle();
        return GetForegroundWindow() == window.Handle();
    };
    NotingWindow byItself, calledFor, menu, late, chosen, afterReturn;
    Platform::ReportActivation(frame.Handle(), false);
    drive.Settle();
    EXPECT_FALSE(isInFrontOnceOpen(byItself));

    Platform::ReportCall();
    drive.Advance(9'000);
    EXPECT_TRUE(isInFrontOnceOpen(calledFor));
    Platform::ReportActivation(calledFor.Handle(), false);
    Platform::ReportCall();
    drive.Advance(10'000);
    menu.Create({.style = WS_VISIBLE, .exStyle = WS_EX_NOACTIVATE});
    Platform::ReportActivation(menu.Handle(), true);
    EXPECT_FALSE(isInFrontOnceOpen(late));
    Platform::ReportInput({.message = WM_KEYDOWN, .window = menu.Handle(), .code = VK_RETURN});
    EXPECT_TRUE(isInFrontOnceOpen(chosen));
    Platform::ReportActivation(chosen.Handle(), false);

    Platform::ReportActivation(frame.Handle(), true);
    drive.Advance(60'000);
    EXPECT_TRUE(isInFrontOnceOpen(afterReturn));
}

TEST_F(Windows, OnceTheUserHasClosedAWindowOnlyWhatHeAwaitsTakesTheKeyboard) {
    const auto closeLast = [](NotingWindow& window) {
        window.Destroy();
        ASSERT_EQ(GetForegroundWindow(), nullptr);
    };
    const auto isInFrontOnceOpen = [this](NotingWindow& window) {
        window.Show({0, 0, 50, 50});
        const bool isInFront = GetForegroundWindow() == window.Handle();
        Platform::ReportActivation(window.Handle(), true);
        drive.Settle();
        return isInFront;
    };
    NotingWindow openedAnew, byItself, startUp, calledFor;
    closeLast(frame);
    Platform::ReportAbsence();
    EXPECT_TRUE(isInFrontOnceOpen(openedAnew)) << "by the code that has closed the other";

    closeLast(openedAnew);
    drive.Settle();
    Platform::ReportAbsence();
    EXPECT_FALSE(isInFrontOnceOpen(byItself));

    closeLast(byItself);
    drive.Settle();
    Platform::ReportCall();
    Platform::ReportAbsence();
    startUp.Show({0, 0, 50, 50});
    closeLast(startUp); // before a busy desktop gives it the keyboard
    drive.Settle();
    EXPECT_TRUE(isInFrontOnceOpen(calledFor));
}

TEST_F(Windows, AScaleThatMakesTheScreenSmallerPushesNothingOffIt) {
    struct Case {
        RECT before, after;
    };
    constexpr SIZE kScreenBefore{3840, 2160}; // now it has 1920x1080 units
    for (const auto& [before, after] :
         {Case{{200, 100, 600, 400}, {100, 50, 500, 350}}, Case{{3000, 1500, 3800, 2100}, {1120, 480, 1920, 1080}},
          Case{{0, 40, 3000, 2000}, {0, 32, 1920, 1080}}}) {
        MoveWindow(frame.Handle(), before.left, before.top, Width(before), Height(before), TRUE);
        SetWindowLongPtrW(frame.Handle(), GWL_STYLE, GetWindowLongPtrW(frame.Handle(), GWL_STYLE) | WS_THICKFRAME);
        Platform::ReportFineness(Platform::Fineness(), kScreenBefore);
        drive.Settle();
        RECT rect{};
        GetWindowRect(frame.Handle(), &rect);
        EXPECT_EQ(rect, after) << before.left;
    }
}

TEST_F(Windows, InvalidationCollectsAnAreaThatOnePaintIsClippedTo) {
    const RECT first{0, 0, 10, 10}, second{20, 20, 30, 30};
    frame.colour = kGreen;
    frame.Take(WM_PAINT);
    InvalidateRect(frame.Handle(), &first, FALSE);
    EXPECT_EQ(Shown(5, 5), kRed);
    RedrawWindow(frame.Handle(), &second, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    EXPECT_THAT((std::array{Shown(5, 5), Shown(15, 15), Shown(25, 25)}), ElementsAre(kGreen, kRed, kGreen));
    drive.Settle();
    EXPECT_EQ(frame.Take(WM_PAINT).size(), 1u);
}

TEST_F(Windows, WhereAUnitIsNoWholeNumberOfPixelsTheOnesAroundAreInvalidToo) {
    const RECT rect{10, 10, 20, 20}, nothing{30, 30, 30, 30};
    const auto updated = [&](double scale) {
        Platform::ReportFineness(Platform::Fineness(scale), {1920, 1080});
        drive.Settle();
        InvalidateRect(frame.Handle(), &rect, FALSE);
        InvalidateRect(frame.Handle(), &nothing, FALSE);
        RECT area{};
        GetUpdateRect(frame.Handle(), &area, FALSE);
        drive.Settle();
        return area;
    };
    EXPECT_EQ(updated(1.25), (RECT{9, 9, 21, 21}));
    EXPECT_EQ(updated(2), rect);
    EXPECT_EQ(updated(1), rect);
}

TEST_F(Windows, AHeldContextShowsWhenTheLoopIsIdleAndFollowsAResize) {
    const HDC dc = GetDC(frame.Handle());
    SetPixel(dc, 1, 1, kBlue);
    drive.Settle();
    EXPECT_EQ(Shown(1, 1), kBlue);
    drive.ResizeWindow(frame.Handle(), {400, 300});
    SetPixel(dc, 399, 299, kGreen);
    ReleaseDC(frame.Handle(), dc);
    EXPECT_EQ(Shown(399, 299), kGreen);
    EXPECT_EQ(Shown(398, 299), kRed);
}

TEST_F(Windows, WhileAFrameIsDraggedFasterThanTheWindowFollowsEachOfItsSizesShows) {
    constexpr int kLastWidth = 205;
    std::vector<COLORREF> shown;
    frame.On(WM_SIZE, [&] {
        RECT rect{};
        GetWindowRect(frame.Handle(), &rect);
        shown.push_back(Shown(Width(rect) - 2, 0));
        if (Width(rect) < kLastWidth)
            Platform::ReportPlacement(frame.Handle(), {rect.left, rect.top, rect.right + 1, rect.bottom});
    });
    drive.ResizeWindow(frame.Handle(), {201, 200});
    EXPECT_THAT(shown, ElementsAre(kRed, kRed, kRed, kRed, kRed));
}

TEST_F(Windows, SizeMessagesTellTheirKind) {
    for (const int command : {SW_SHOWMAXIMIZED, SW_MINIMIZE, SW_RESTORE, SW_RESTORE}) {
        ShowWindow(frame.Handle(), command);
        drive.Settle();
        EXPECT_EQ(IsIconic(frame.Handle()), command == SW_MINIMIZE);
        EXPECT_EQ(CaptureScreen().At(150, 150), command == SW_MINIMIZE ? kDesktopColour : kRed);
    }
    const Note normal{WM_SIZE, SIZE_RESTORED, MAKELPARAM(200, 200)};
    const Note maximised{WM_SIZE, SIZE_MAXIMIZED, MAKELPARAM(1920, 1080)};
    EXPECT_THAT(frame.Take(WM_SIZE), ElementsAre(normal, maximised, Note{WM_SIZE, SIZE_MINIMIZED}, maximised, normal));
}

TEST_F(Windows, ALayeredWindowIsBlendedOverOthers) {
    const DWORD pixels[] = {0x00000000, 0x80000080};
    const HBITMAP bitmap = CreateBitmap(2, 1, 1, 32, pixels);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, bitmap);
    WindowObject shadow;
    shadow.Create({.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_LAYERED, .parent = frame.Handle()});
    const POINT position{100, 50};
    ASSERT_TRUE(UpdateLayeredWindow(shadow.Handle(), &position, {2, 1}, dc));
    SetForegroundWindow(frame.Handle());
    EXPECT_EQ(Shown(0, 0), kRed);
    EXPECT_EQ(Shown(1, 0), RGB(127, 0, 128));
    DeleteDC(dc);
    DeleteObject(bitmap);
}

TEST_F(Windows, ClosingDestroysChildrenOwnedWindowsTimersAndPostedMessages) {
    NotingWindow child, owned;
    const HWND childHandle = child.Show({0, 0, 10, 10}, frame.Handle());
    owned.Create({.style = WS_POPUP, .parent = childHandle});
    EXPECT_EQ(GetWindow(owned.Handle(), GW_OWNER), frame.Handle());
    SetTimer(childHandle, 1, 10, nullptr);
    frame.On(WM_DESTROY, [&] { PostMessageW(childHandle, WM_USER, 0, 0); });
    child.On(WM_DESTROY, [&] { DestroyWindow(frame.Handle()); });

    drive.CloseWindow(frame.Handle());
    drive.Advance(100);
    EXPECT_THAT((std::array{frame.Handle(), child.Handle(), owned.Handle(), GetFocus()}), testing::Each(nullptr));
    EXPECT_FALSE(IsWindow(childHandle));
    EXPECT_THAT(child.Take(WM_TIMER, WM_USER), IsEmpty());
}

TEST_F(Windows, AWindowMayBeDestroyedInsideAnyOfItsMessages) {
    for (const UINT message : {WM_CREATE, WM_SIZE, WM_SHOWWINDOW, WM_GETMINMAXINFO, WM_ACTIVATE, WM_SETFOCUS, WM_PAINT,
                               WM_ERASEBKGND, WM_SETCURSOR, WM_MOUSEACTIVATE, WM_LBUTTONDOWN}) {
        NotingWindow window;
        window.On(message, [&] { window.Destroy(); });
        window.Show({0, 0, 20, 20});
        drive.Advance(1000);
        drive.Click({5, 5});
        EXPECT_EQ(window.Handle(), nullptr) << message;
        EXPECT_EQ(GetFocus(), frame.Handle()) << message;
    }
}

} // namespace
