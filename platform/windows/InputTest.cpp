#include "platform/drawing/Internal.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/display/CursorFile.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/testing/NotingWindow.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using Testing::Note;
using Testing::NotingWindow;

auto Is(UINT message) {
    return Field(&Note::message, message);
}

class Input : public testing::Test {
protected:
    Input() { child.Show({20, 20, 60, 60}, frame.Show({100, 100, 300, 300})); }

    TestDrive drive;
    NotingWindow frame, child;
};

TEST_F(Input, TheMouseGoesToTheEnabledWindowUnderIt) {
    drive.PressKey(VK_CONTROL);
    drive.Click({125, 126});
    drive.TurnWheel(-2);
    const Note wheel{WM_MOUSEWHEEL, MAKEWPARAM(MK_CONTROL, -240), MAKELPARAM(125, 126)};
    EXPECT_THAT(child.Take(WM_LBUTTONDOWN, WM_MOUSELAST),
                ElementsAre(Note{WM_LBUTTONDOWN, MK_CONTROL | MK_LBUTTON, MAKELPARAM(5, 6)},
                            Note{WM_LBUTTONUP, MK_CONTROL, MAKELPARAM(5, 6)}, wheel));
    EXPECT_THAT(frame.Take(WM_MOUSEFIRST, WM_MOUSELAST), ElementsAre(wheel));

    EnableWindow(child.Handle(), FALSE);
    drive.Click({125, 126}, MouseButton::Right);
    EXPECT_TRUE(frame.Got({WM_CONTEXTMENU, reinterpret_cast<WPARAM>(frame.Handle()), MAKELPARAM(125, 126)}));
    EnableWindow(frame.Handle(), FALSE);
    drive.Click({125, 126});
    EXPECT_THAT(frame.Take(WM_LBUTTONDOWN), IsEmpty());
}

TEST_F(Input, ASwipeGoesToWhatScrollsAndElseTurnsTheWheel) {
    const auto swipe = [&](int pixels) {
        Platform::ReportInput({.message = WM_SWIPE, .window = frame.Handle(), .code = pixels, .point{{125, 125}}});
        drive.Settle();
    };
    for (int event = 0; event < 100; ++event)
        swipe(-10);
    const Note notch{WM_MOUSEWHEEL, MAKEWPARAM(0, -WHEEL_DELTA), MAKELPARAM(125, 125)};
    EXPECT_THAT(child.Take(WM_MOUSEWHEEL), ElementsAre(notch, notch));
    swipe(340);
    drive.MoveMouse({125, 125});
    drive.TurnWheel(1);
    EXPECT_EQ(child.Take(WM_MOUSEWHEEL).size(), 1u) << "of the wheel itself";
}

TEST_F(Input, ATouchpadPressesNothingWhileTheMouseDrags) {
    child.On(WM_LBUTTONDOWN, [&] { SetCapture(child.Handle()); });
    drive.MoveMouse({125, 125});
    drive.PressButton();
    Platform::ReportInput(
        {.message = WM_SWIPE, .window = frame.Handle(), .held = MK_LBUTTON, .code = 350, .point{{125, 125}}});
    drive.Settle();
    EXPECT_EQ(child.Take(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK).size(), 1u);
}

TEST_F(Input, AFingerPushesWhatScrollsAndDragsTheRest) {
    const auto push = [&](int pixels) {
        for (const auto& [x, held] : {std::pair{135, MK_LBUTTON}, {250, MK_LBUTTON}, {250, 0u}})
            Platform::ReportInput({.message = WM_SWIPE,
                                   .window = frame.Handle(),
                                   .held = held,
                                   .code = held ? pixels : 0,
                                   .point{{x, 125}},
                                   .fingerStart{{125, 125}}});
        drive.Settle();
    };
    child.On(WM_LBUTTONDOWN, [&] { SetCapture(child.Handle()); });
    child.On(WM_LBUTTONUP, [&] { ReleaseCapture(); });
    push(0);
    EXPECT_THAT(child.Take(WM_MOUSEMOVE, WM_LBUTTONUP), ElementsAre(Note{WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(5, 5)},
                                                                    Note{WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(15, 5)},
                                                                    Note{WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(130, 5)},
                                                                    Note{WM_LBUTTONUP, 0, MAKELPARAM(130, 5)}));

    WindowObject list;
    list.Create(
        {.style = WS_CHILD | WS_VISIBLE, .rect = {0, 0, 40, 40}, .parent = child.Handle(), .baseClass = WC_LISTBOX});
    const auto ask = [&](UINT message, const wchar_t* text = nullptr) {
        return SendMessageW(list.Handle(), message, 0, reinterpret_cast<LPARAM>(text));
    };
    for (int item = 0; item < 50; ++item)
        ask(LB_ADDSTRING, L"");
    push(-30);
    RECT first{};
    SendMessageW(list.Handle(), LB_GETITEMRECT, 0, reinterpret_cast<LPARAM>(&first));
    EXPECT_EQ(first.top, -60);
    EXPECT_EQ(ask(LB_GETCURSEL), LB_ERR);
}

TEST_F(Input, AFingerLeavesNothingHeldWhenItsWindowCloses) {
    const auto push = [&](HWND window) {
        Platform::ReportInput({.message = WM_SWIPE,
                               .window = window,
                               .held = MK_LBUTTON,
                               .code = 10,
                               .point{{125, 135}},
                               .fingerStart{{125, 125}}});
        drive.Settle();
    };
    NotingWindow dialog;
    push(dialog.Show({110, 110, 200, 200}));
    dialog.Destroy();
    push(frame.Handle());
    EXPECT_THAT(child.Take(WM_LBUTTONDOWN), ElementsAre(Is(WM_LBUTTONDOWN)));
}

TEST_F(Input, AClickOnAListThatHasClosedChangesNothing) {
    NotingWindow list;
    list.Show({20, 20, 60, 60});
    SetFocus(child.Handle());
    ShowWindow(list.Handle(), SW_HIDE);
    drive.Settle();
    // A far screen still shows it.
    for (const UINT message : {WM_LBUTTONDOWN, WM_LBUTTONUP})
        Platform::ReportInput({.message = message, .window = list.Handle(), .point{{25, 25}}});
    drive.TapKey('A');
    EXPECT_THAT(list.Take(WM_MOUSEFIRST, WM_MOUSELAST), IsEmpty());
    EXPECT_EQ(GetFocus(), child.Handle());
    EXPECT_THAT(child.Take(WM_KEYDOWN), ElementsAre(Is(WM_KEYDOWN)));
}

TEST_F(Input, ADoubleClickIsQuickAndAtOnePlace) {
    for (const auto& [pause, x] : {std::pair{0, 125}, {499, 126}, {0, 126}, {500, 126}, {0, 130}}) {
        drive.Advance(pause);
        drive.Click({x, 125});
    }
    std::vector<Note> presses = child.Take(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK);
    std::erase_if(presses, [](const Note& note) { return note.message == WM_LBUTTONUP; });
    EXPECT_THAT(presses, ElementsAre(Is(WM_LBUTTONDOWN), Is(WM_LBUTTONDBLCLK), Is(WM_LBUTTONDOWN), Is(WM_LBUTTONDOWN),
                                     Is(WM_LBUTTONDOWN)));
}

TEST_F(Input, ADoubleClickThatClosesItsWindowMeansNothingBelow) {
    NotingWindow question;
    question.On(WM_LBUTTONUP, [&] { ShowWindow(question.Handle(), SW_HIDE); });
    question.Show({110, 110, 200, 200});
    drive.Click({125, 125});
    drive.Click({125, 125});
    EXPECT_THAT(child.Take(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK), IsEmpty());
    drive.Advance(GetDoubleClickTime());
    drive.Click({125, 125});
    EXPECT_THAT(child.Take(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK), ElementsAre(Is(WM_LBUTTONDOWN), Is(WM_LBUTTONUP)));

    // But a click beside a menu, which closes that too, may be followed by one that means what lies there.
    ShowWindow(question.Handle(), SW_SHOW);
    drive.Settle();
    Platform::ReportInput({.message = WM_LBUTTONDOWN, .window = question.Handle(), .point{{105, 105}}});
    ShowWindow(question.Handle(), SW_HIDE);
    drive.Click({105, 105});
    EXPECT_TRUE(frame.Got({WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(5, 5)}));
}

TEST_F(Input, ADoubleClickThatOpensAWindowMeansNothingInIt) {
    NotingWindow dialog;
    child.On(WM_LBUTTONUP, [&] { dialog.Show({110, 110, 200, 200}); });
    drive.Click({125, 125});
    drive.Click({125, 125});
    EXPECT_THAT(dialog.Take(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK), IsEmpty());
    drive.Advance(GetDoubleClickTime());
    drive.Click({125, 125});
    EXPECT_THAT(dialog.Take(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK), ElementsAre(Is(WM_LBUTTONDOWN), Is(WM_LBUTTONUP)));
}

TEST_F(Input, ACaptureFollowsTheMouseOutOfTheWindow) {
    child.On(WM_LBUTTONDOWN, [&] { SetCapture(child.Handle()); });
    drive.MoveMouse({125, 125});
    drive.PressButton();
    drive.MoveMouse({10, 20});
    EXPECT_TRUE(child.Got({WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(-110, -100)}));
    EXPECT_EQ(SetCapture(frame.Handle()), child.Handle());
    EXPECT_TRUE(child.Got({WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(frame.Handle())}));
    ShowWindow(frame.Handle(), SW_HIDE);
    EXPECT_EQ(GetCapture(), nullptr);
}

TEST_F(Input, LeavingIsToldOnceWhenAskedFor) {
    for (const POINT away : {POINT{105, 105}, POINT{5, 5}}) {
        drive.MoveMouse({125, 125});
        const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, child.Handle()};
        TrackMouseEvent(&request);
        drive.MoveMouse({126, 125});
        EXPECT_THAT(child.Take(WM_MOUSELEAVE), IsEmpty());
        drive.MoveMouse(away);
        drive.MoveMouse({6, 6});
        EXPECT_EQ(child.Take(WM_MOUSELEAVE).size(), 1u);
    }
}

TEST_F(Input, KeysGoToTheFocusWhichReturnsWithTheActivation) {
    SetFocus(child.Handle());
    WindowThread thread;
    NotingWindow other;
    thread.Run([&] { other.Show({400, 100, 500, 200}); });
    drive.TapKey('A');
    EXPECT_THAT(other.Take(WM_KEYFIRST, WM_KEYLAST), ElementsAre(Is(WM_KEYDOWN), Is(WM_KEYUP)));
    EXPECT_EQ(GetFocus(), nullptr);

    drive.Click({105, 105});
    drive.PressKey(VK_CONTROL);
    EXPECT_LT(GetKeyState(VK_CONTROL), 0);
    drive.TapKey('C');
    drive.ReleaseKey(VK_CONTROL);
    EXPECT_EQ(GetKeyState(VK_CONTROL), 0);
    drive.TypeText(L"я");
    EXPECT_THAT(child.Take(WM_CHAR), ElementsAre(Note{WM_CHAR, 3, 1}, Note{WM_CHAR, L'я', 1}));
}

TEST_F(Input, AWindowAnswersClicksWhileAnotherThreadIsBusy) {
    WindowThread thread;
    NotingWindow busy;
    const HANDLE done = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    busy.On(WM_LBUTTONDOWN, [&] { WaitForSingleObject(done, INFINITE); });
    thread.Run([&] { busy.Show({400, 100, 500, 200}); });
    drive.Click({450, 150});

    child.On(WM_LBUTTONUP, [&] {
        child.colour = RGB(0, 0, 255);
        InvalidateRect(child.Handle(), nullptr, FALSE);
    });
    drive.Click({125, 125});
    EXPECT_EQ(CaptureScreen().At(125, 125), RGB(0, 0, 255));
    EXPECT_THAT(busy.Take(WM_LBUTTONUP), IsEmpty());
    SetEvent(done);
    drive.Settle();
    EXPECT_EQ(busy.Take(WM_LBUTTONUP).size(), 1u);
    CloseHandle(done);
}

TEST_F(Input, TheCursorIsTheClassesOrAHoldersAndAnArrowOverDisabledWindows) {
    const HCURSOR hand = LoadCursorW(nullptr, IDC_HAND);
    SetCursor(hand);
    SetCapture(child.Handle());
    drive.MoveMouse({125, 125});
    EXPECT_EQ(drive.ShownCursor(), hand);
    ReleaseCapture();
    drive.MoveMouse({126, 125});
    EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_ARROW));

    SetCursor(hand);
    EnableWindow(frame.Handle(), FALSE);
    drive.MoveMouse({127, 125});
    EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_ARROW));
    EXPECT_EQ(LoadCursorW(nullptr, 31999), nullptr);
}

TEST(CursorFile, GivesItsPixelsAndHotSpotAndCutOnesNothing) {
    // clang-format off
    const std::vector<BYTE> file{
        0, 0, 2, 0, 1, 0,                                     // a cursor file with one picture
        1, 2, 0, 0, 0, 0, 1, 0, 56, 0, 0, 0, 22, 0, 0, 0,     // 1 by 2, hot spot (0, 1), 56 bytes at 22
        40, 0, 0, 0, 1, 0, 0, 0, 4, 0, 0, 0, 1, 0, 32, 0,     // its header counts the mask's rows too
        0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
        1, 2, 3, 255, 4, 5, 6, 128,                           // the lower row, the upper row
        0, 0, 0, 0, 0, 0, 0, 0};
    // clang-format on
    const HCURSOR cursor = Platform::CreateCursorFromFile(file);
    const auto picture = Platform::FindIconPicture(cursor);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->hotSpot, (POINT{0, 1}));
    EXPECT_EQ(*picture->pixels.Row(0), 0x80060504);
    EXPECT_EQ(*picture->pixels.Row(1), 0xFF030201);
    EXPECT_TRUE(DestroyCursor(cursor));
    EXPECT_EQ(Platform::CreateCursorFromFile(std::span(file).first(21)), nullptr);
}

} // namespace
