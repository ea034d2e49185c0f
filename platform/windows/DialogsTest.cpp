#include "platform/windows/EditControl.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/InputHook.h"
#include "platform/windows/Menus.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/testing/NotingWindow.h"

#include <gmock/gmock.h>

namespace {

constexpr int kUnanswered = -100;

RECT RectOf(HWND window) {
    RECT rect;
    GetWindowRect(window, &rect);
    return rect;
}

POINT Middle(HWND window) {
    const RECT rect = RectOf(window);
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

class ModalLoops : public testing::Test {
protected:
    ModalLoops() {
        thread.Run([&] { owner.Show({0, 0, 800, 600}); });
    }

    void Ask(const std::function<INT_PTR()>& question) {
        answer = kUnanswered;
        thread.Start([this, question] { answer = question(); });
    }

    void Tap(const std::vector<int>& keys) {
        for (const int key : keys)
            drive.TapKey(key);
    }

    /// Items 1, 2 (grayed), a separator, a sub-menu of 4 and 5, and 6.
    void OpenMenu(POINT point) {
        Ask([this, point] {
            const HMENU menu = CreatePopupMenu(), subMenu = CreatePopupMenu();
            AppendMenuW(subMenu, MF_STRING, 4, L"four");
            AppendMenuW(subMenu, MF_STRING, 5, L"five");
            AppendMenuW(menu, MF_CHECKED, 1, L"one\tCtrl+1");
            AppendMenuW(menu, MF_GRAYED, 2, L"two");
            AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
            AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(subMenu), L"more");
            AppendMenuW(menu, MF_STRING, 6, L"six");
            const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD, point.x, point.y, 0, owner.Handle(), nullptr);
            DestroyMenu(menu);
            return chosen;
        });
    }

    TestDrive drive;
    INT_PTR answer = kUnanswered;
    Testing::NotingWindow owner;
    WindowThread thread;
};

TEST_F(ModalLoops, AMessageBoxIsAnsweredByKeys) {
    const std::tuple<UINT, std::vector<int>, int> cases[] = {{MB_OK, {VK_ESCAPE}, IDOK},
                                                             {MB_OKCANCEL, {VK_ESCAPE}, IDCANCEL},
                                                             {MB_YESNO, {VK_ESCAPE, VK_RETURN}, IDYES},
                                                             {MB_YESNO | MB_DEFBUTTON2, {VK_RETURN}, IDNO},
                                                             {MB_YESNOCANCEL, {VK_TAB, VK_SPACE}, IDNO},
                                                             {MB_YESNOCANCEL, {VK_LEFT, VK_RETURN}, IDCANCEL}};
    for (const auto& [type, keys, expected] : cases) {
        Ask([this, type = type] { return MessageBoxW(owner.Handle(), L"Текст", L"Vesk", type); });
        Tap(keys);
        EXPECT_EQ(answer, expected) << type;
    }
}

TEST_F(ModalLoops, AMessageBoxHoldsBackItsOwnerUntilAButtonIsClicked) {
    for (const bool taskModal : {false, true}) {
        Ask([&] {
            return MessageBoxW(taskModal ? nullptr : owner.Handle(), L"A & B", L"Vesk", MB_YESNO | MB_TASKMODAL);
        });
        const HWND box = FindWindowW(WC_DIALOG, L"Vesk");
        EXPECT_EQ(GetWindowTextW(GetDlgItem(box, kMessageBoxTextId)), L"A & B");
        SetForegroundWindow(owner.Handle());
        EXPECT_EQ(GetForegroundWindow(), box);
        drive.Click({5, 5});
        drive.CloseWindow(owner.Handle());
        EXPECT_THAT(owner.Take(WM_LBUTTONDOWN), testing::IsEmpty());

        drive.MoveMouse(Middle(GetDlgItem(box, IDYES)));
        drive.PressButton();
        drive.MoveMouse({5, 5});
        drive.ReleaseButton();
        EXPECT_EQ(answer, kUnanswered);
        drive.Click(Middle(GetDlgItem(box, IDNO)));
        EXPECT_EQ(answer, IDNO);
        EXPECT_TRUE(IsWindowEnabled(owner.Handle()));
        EXPECT_EQ(GetForegroundWindow(), owner.Handle());
    }
}

TEST_F(ModalLoops, WhoComesBackFromAnotherProgramGetsToTheBoxThatHasComeMeanwhile) {
    Testing::NotingWindow minimised, uppermost, balloon;
    thread.Run([&] {
        balloon.Create({.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_NOACTIVATE});
        minimised.Show({0, 0, 80, 60});
        ShowWindow(minimised.Handle(), SW_MINIMIZE);
        uppermost.Show({0, 0, 80, 60});
    });
    for (const Testing::NotingWindow* window : {&owner, &minimised, &uppermost}) {
        Platform::ReportActivation(GetForegroundWindow(), false);
        drive.Settle();
        Ask([] { return MessageBoxW(GetActiveWindow(), L"", L"Vesk", MB_OK); });
        EXPECT_EQ(GetForegroundWindow(), nullptr);
        EXPECT_TRUE(IsWindowEnabled(balloon.Handle()));

        Platform::ReportActivation(window->Handle(), true);
        drive.Settle();
        EXPECT_EQ(GetForegroundWindow(), FindWindowW(WC_DIALOG, L"Vesk"));
        Tap({VK_RETURN});
        EXPECT_EQ(answer, IDOK);
        EXPECT_TRUE(GetForegroundWindow() == window->Handle() || IsIconic(window->Handle()));
    }

    thread.Run([&] { ShowWindow(minimised.Handle(), SW_HIDE); }); // only its icon is left
    Platform::ReportActivation(GetForegroundWindow(), false);
    drive.Settle();
    Ask([] { return MessageBoxW(GetActiveWindow(), L"", L"Vesk", MB_OK); });
    Platform::ReportCall();
    ShowWindow(minimised.Handle(), SW_RESTORE);
    SetForegroundWindow(minimised.Handle());
    EXPECT_EQ(GetForegroundWindow(), FindWindowW(WC_DIALOG, L"Vesk"));
    Tap({VK_RETURN});
    EXPECT_EQ(answer, IDOK);
    thread.Run([&] {
        minimised.Destroy();
        uppermost.Destroy();
        balloon.Destroy();
    });
}

TEST_F(ModalLoops, WhatATopmostWindowAsksLiesAboveIt) {
    thread.Run([&] { SetWindowPos(owner.Handle(), HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE); });
    Ask([this] { return MessageBoxW(owner.Handle(), L"", L"Vesk", MB_OK); });
    drive.Click(Middle(GetDlgItem(FindWindowW(WC_DIALOG, L"Vesk"), IDOK)));
    EXPECT_EQ(answer, IDOK);
}

TEST_F(ModalLoops, AFileDialogEndsWithItsOwner) {
    wchar_t path[1024] = L"";
    Ask([&] {
        OPENFILENAMEW dialog{owner.Handle(), nullptr, path, std::size(path), 0, nullptr};
        return GetOpenFileNameW(&dialog);
    });
    EXPECT_EQ(answer, kUnanswered);
    PostMessageW(owner.Handle(), WM_CLOSE, 0, 0);
    drive.Settle();
    EXPECT_EQ(answer, FALSE);
}

TEST_F(ModalLoops, MeanwhileTheThreadsOwnLoopGoesOnAndNobodyTakesTheKeyboard) {
    Testing::NotingWindow other;
    int idleTurns = 0;
    std::vector<UINT> handled;
    thread.Run([&] {
        other.Show({900, 0, 1000, 100});
        const auto handle = [&](const MSG& message) {
            handled.push_back(message.message);
            DispatchMessageW(&message);
        };
        Platform::SetThreadLoop({.handle = handle, .onIdle = [&] { return ++idleTurns % 2 != 0; }});
    });
    Ask([this] {
        return MessageBoxW(owner.Handle(), L"", L"outer", MB_OKCANCEL) == IDOK
                   ? MessageBoxW(owner.Handle(), L"", L"inner", MB_OKCANCEL)
                   : kUnanswered;
    });
    EXPECT_EQ(idleTurns, 2);
    PostMessageW(other.Handle(), WM_USER, 0, 0);
    drive.Settle();
    EXPECT_EQ(idleTurns, 4);
    EXPECT_THAT(handled, testing::Contains(WM_USER));

    for (const wchar_t* title : {L"outer", L"inner"}) {
        SetForegroundWindow(owner.Handle());
        EXPECT_EQ(GetWindowTextW(GetForegroundWindow()), title);
        Tap({VK_RETURN});
    }
    EXPECT_EQ(answer, IDOK);
    EXPECT_EQ(GetForegroundWindow(), owner.Handle());
}

TEST_F(ModalLoops, ADialogSkipsDisabledControlsAndEndsWhenDestroyed) {
    const DialogTemplate layout{.width = 100,
                                .height = 40,
                                .items = {{WC_STATIC, L"", 10, 0, 0, 0, 20, 8},
                                          {WC_BUTTON, L"", 11, WS_TABSTOP, 0, 10, 20, 14},
                                          {WC_BUTTON, L"", 12, WS_TABSTOP | WS_DISABLED, 20, 10, 20, 14},
                                          {WC_BUTTON, L"", 13, WS_TABSTOP, 40, 10, 20, 14}}};
    std::vector<int> commands;
    Ask([&] {
        return DialogBoxIndirectW(layout, owner.Handle(), [&](HWND, UINT message, WPARAM wParam, LPARAM) {
            if (message == WM_COMMAND)
                commands.push_back(LOWORD(wParam));
            return message == WM_INITDIALOG;
        });
    });
    EXPECT_NEAR(Middle(FindWindowW(WC_DIALOG, nullptr)).x, 400, 1);
    Tap({VK_SPACE, VK_TAB, VK_SPACE, VK_TAB, VK_RETURN, VK_ESCAPE});
    EXPECT_THAT(commands, testing::ElementsAre(11, 13, 11, IDCANCEL));
    thread.Run([] { DestroyWindow(FindWindowW(WC_DIALOG, nullptr)); });
    drive.Settle();
    EXPECT_EQ(answer, IDCANCEL);
    EXPECT_EQ(GetForegroundWindow(), owner.Handle());
}

TEST_F(ModalLoops, ADialogThatIsMovedAtItsStartStaysOnTheScreenWithItsOwnFocus) {
    const DialogTemplate layout{.width = 100,
                                .height = 40,
                                .items = {{WC_BUTTON, L"", IDOK, WS_TABSTOP, 0, 10, 20, 14},
                                          {WC_EDIT, L"", 10, WS_TABSTOP | ES_MULTILINE | ES_WANTRETURN, 0, 0, 90, 30}}};
    for (const auto& [wanted, left] : {std::pair{POINT{1900, 1070}, 1720}, {{-20, 300}, 0}, {{300, 300}, 300}}) {
        std::wstring text;
        Ask([&, wanted = wanted] {
            return DialogBoxIndirectW(layout, owner.Handle(),
                                      [&](HWND dialog, UINT message, WPARAM wParam, LPARAM) -> INT_PTR {
                                          if (message == WM_INITDIALOG) {
                                              SetWindowPos(dialog, HWND_TOPMOST, wanted.x, wanted.y, 0, 0, SWP_NOSIZE);
                                              SetFocus(GetDlgItem(dialog, 10));
                                          }
                                          if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) {
                                              text = GetDlgItemTextW(dialog, 10);
                                              EndDialog(dialog, LOWORD(wParam));
                                          }
                                          return 0;
                                      });
        });
        const RECT dialog = RectOf(FindWindowW(WC_DIALOG, nullptr));
        EXPECT_EQ(dialog.left, left);
        EXPECT_LE(dialog.bottom, 1080);
        drive.TypeText(L"да");
        Tap({VK_RETURN});
        drive.TypeText(L"нет");
        Tap({VK_TAB, VK_RETURN});
        EXPECT_EQ(answer, IDOK);
        EXPECT_EQ(text, L"да\r\nнет");
    }
}

class TwoMainWindows : public ModalLoops {
protected:
    TwoMainWindows() {
        thread.Run([&] { other.Show({900, 0, 1000, 100}); });
    }

    void AskOther() {
        otherAnswer = kUnanswered;
        otherAnswer = MessageBoxW(other.Handle(), L"", L"second", MB_OK);
    }

    /// Each way in which a handler is called.
    std::vector<std::function<void()>> WaysToAskOther() {
        const auto byTimer = [this] {
            thread.Run([this] { AskOtherByTimer(); });
            drive.Advance(10);
        };
        const auto bySentMessage = [this] { thread.Start([this] { AskOther(); }); };
        const auto byInputHook = [this] {
            std::optional<InputHook> hook;
            thread.Run([&] {
                hook.emplace([this](const MSG& message) {
                    if (message.message == WM_LBUTTONDOWN)
                        AskOther();
                    return message.message == WM_LBUTTONDOWN;
                });
            });
            drive.Click({950, 50});
            thread.Run([&] { hook.reset(); });
        };
        return {byTimer, bySentMessage, byInputHook};
    }

    void AskOtherByTimer() {
        static TwoMainWindows* test;
        test = this;
        SetTimer(other.Handle(), 1, 10, [](HWND window, UINT, UINT_PTR timer, DWORD) {
            KillTimer(window, timer);
            test->AskOther();
        });
    }

    void Answer(const wchar_t* title) {
        drive.Advance(GetDoubleClickTime());
        drive.Click(Middle(GetDlgItem(FindWindowW(WC_DIALOG, title), IDOK)));
    }

    Testing::NotingWindow other;
    INT_PTR otherAnswer = kUnanswered;
};

TEST_F(TwoMainWindows, EachDialogIsAnsweredByItself) {
    for (const std::function<void()>& askOther : WaysToAskOther()) {
        for (const bool firstEndsFirst : {true, false}) {
            Ask([this] { return MessageBoxW(owner.Handle(), L"", L"first", MB_OKCANCEL); });
            askOther();
            Answer(firstEndsFirst ? L"first" : L"second");
            EXPECT_EQ(answer, firstEndsFirst ? IDOK : kUnanswered);
            EXPECT_EQ(otherAnswer, firstEndsFirst ? kUnanswered : IDOK);
            EXPECT_EQ(IsWindowEnabled(owner.Handle()), firstEndsFirst);
            EXPECT_EQ(IsWindowEnabled(other.Handle()), !firstEndsFirst);

            Answer(firstEndsFirst ? L"second" : L"first");
            EXPECT_EQ(answer + otherAnswer, IDOK + IDOK);
            EXPECT_TRUE(IsWindowEnabled(owner.Handle()) && IsWindowEnabled(other.Handle()));
        }
    }
}

TEST_F(TwoMainWindows, AMenuEndsWhenTheOtherAsksAndLongWorkGoesOn) {
    OpenMenu({10, 10});
    thread.Run([this] { AskOtherByTimer(); });
    drive.Advance(10);
    EXPECT_EQ(answer, 0);
    EXPECT_EQ(FindWindowW(WC_MENU, nullptr), nullptr);
    Answer(L"second");
    EXPECT_EQ(otherAnswer, IDOK);

    Ask([this] {
        AskOtherByTimer();
        Sleep(10);
        Platform::HandleWaitingMessages();
        return IDOK;
    });
    EXPECT_EQ(answer, IDOK);
    EXPECT_EQ(otherAnswer, kUnanswered);
    Answer(L"second");
    EXPECT_EQ(otherAnswer, IDOK);
}

TEST_F(ModalLoops, ADialogThatEndsBeneathOneOfItsOwnDisappearsAtOnce) {
    Ask([this] { return MessageBoxW(owner.Handle(), L"", L"beneath", MB_OKCANCEL); });
    thread.Start([this] { MessageBoxW(owner.Handle(), L"", L"above", MB_OK); });
    const HWND beneath = FindWindowW(WC_DIALOG, L"beneath"), above = FindWindowW(WC_DIALOG, L"above");
    EndDialog(beneath, IDOK);
    drive.Settle();
    EXPECT_FALSE(IsWindowVisible(beneath));
    EnableWindow(owner.Handle(), TRUE);
    EXPECT_FALSE(IsWindowEnabled(owner.Handle()));
    EXPECT_EQ(answer, kUnanswered);
    drive.Click(Middle(GetDlgItem(above, IDOK)));
    EXPECT_EQ(answer, IDOK);
    EXPECT_TRUE(IsWindowEnabled(owner.Handle()));
}

TEST_F(ModalLoops, WhatADialogsHandlerThrowsComesOutOfThatDialogAlone) {
    Testing::NotingWindow other;
    thread.Run([&] { other.Show({900, 0, 1000, 100}); });
    Ask([this] { return MessageBoxW(owner.Handle(), L"", L"first", MB_OK); });
    bool caught = false;
    thread.Start([&] {
        try {
            DialogBoxIndirectW({.width = 50, .height = 20}, other.Handle(), [](HWND, UINT message, WPARAM, LPARAM) {
                return message == WM_USER ? throw std::runtime_error("") : 0;
            });
        } catch (const std::runtime_error&) {
            caught = true;
        }
    });
    EnumWindows([&](HWND window) { return !PostMessageW(window, WM_USER, 0, 0); }); // the uppermost
    drive.Settle();
    EXPECT_TRUE(caught);
    EXPECT_TRUE(IsWindowEnabled(other.Handle()));
    EXPECT_EQ(answer, kUnanswered);
    drive.Click(Middle(GetDlgItem(FindWindowW(WC_DIALOG, L"first"), IDOK)));
    EXPECT_EQ(answer, IDOK);
}

TEST_F(ModalLoops, QuitEndsNestedLoopsOneAfterTheOther) {
    Ask([&] { return MessageBoxW(owner.Handle(), L"", L"", MB_OKCANCEL); });
    OpenMenu({10, 10});
    PostMessageW(owner.Handle(), WM_QUIT, 0, 0);
    drive.Settle();
    EXPECT_EQ(owner.Handle(), nullptr);
}

TEST_F(ModalLoops, AMenuIsWorkedByKeys) {
    const std::pair<std::vector<int>, int> cases[] = {{{VK_DOWN, VK_RETURN}, 1},
                                                      {{VK_UP, VK_RETURN}, 6},
                                                      {{VK_DOWN, VK_DOWN, VK_RIGHT, VK_DOWN, VK_RETURN}, 5},
                                                      {{VK_UP, VK_UP, VK_RETURN, VK_ESCAPE, VK_DOWN, VK_RETURN}, 6},
                                                      {{VK_RETURN, VK_ESCAPE}, 0}};
    for (const auto& [keys, expected] : cases) {
        OpenMenu({10, 10});
        Tap(keys);
        EXPECT_EQ(answer, expected);
    }
    EXPECT_THAT(owner.Take(WM_KEYDOWN), testing::IsEmpty());
}

TEST_F(ModalLoops, AMenuIsWorkedByTheMouseAndStaysOnTheScreen) {
    OpenMenu({1900, 1070});
    const RECT menu = RectOf(FindWindowW(WC_MENU, nullptr));
    EXPECT_EQ(menu.right, 1900);
    EXPECT_EQ(menu.bottom, 1070);
    drive.Click({menu.left + 50, menu.top + 45});
    EXPECT_EQ(answer, kUnanswered);
    drive.MoveMouse({menu.left + 50, menu.bottom - 45});
    const RECT subMenu = RectOf(FindWindowW(WC_MENU, nullptr));
    EXPECT_LT(subMenu.left, menu.left);
    drive.Click({subMenu.left + 50, subMenu.top + 15});
    EXPECT_EQ(answer, 4);

    OpenMenu({10, 10});
    drive.Click({1000, 1000});
    EXPECT_EQ(answer, 0);
    EXPECT_EQ(FindWindowW(WC_MENU, nullptr), nullptr);
}

TEST_F(ModalLoops, AFingerScrollsAMenuOrClosesIt) {
    OpenMenu({10, 10});
    const auto pushFrom = [&](POINT start) {
        Platform::ReportInput({.message = WM_SWIPE,
                               .window = FindWindowW(WC_MENU, nullptr),
                               .held = MK_LBUTTON,
                               .code = 10,
                               .point{{1000, 1000}},
                               .fingerStart = start});
        drive.Settle();
    };
    pushFrom({20, 20});
    EXPECT_EQ(answer, kUnanswered);
    pushFrom({900, 900});
    EXPECT_EQ(answer, 0);
}

TEST(MessageBox, DoesNotWaitWhenNobodyCanAnswer) {
    testing::internal::CaptureStderr();
    EXPECT_EQ(MessageBoxW(nullptr, L"Удалить?", L"Vesk", MB_YESNO), IDNO);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Vesk: Удалить?\n");
}

} // namespace
