#include "platform/windows/Session.h"

#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowObject.h"
#include "testing/Eventually.h"
#include "testing/FreshProcess.h"

#include <csignal>
#include <gtest/gtest.h>

namespace {

TEST(Session, ItsEndCancelsOpenAndLaterQuestions) {
    Testing::InFreshProcess([] {
        TestDrive drive;
        const CallbackWindow program([](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_ENDSESSION)
                PostQuitMessage(0);
            else if (message == WM_USER)
                EndSession();
            return DefWindowProcW(window, message, wParam, lParam);
        });

        PostMessageW(program.Handle(), WM_USER, 0, 0);
        EXPECT_EQ(MessageBoxW(nullptr, L"Сохранить?", L"", MB_YESNOCANCEL), IDCANCEL);
        EXPECT_EQ(MessageBoxW(nullptr, L"Сохранить?", L"", MB_YESNOCANCEL), IDCANCEL);
        EXPECT_EQ(MessageBoxW(nullptr, L"Удалить?", L"", MB_YESNO), IDNO);
        EXPECT_EQ(MessageBoxW(nullptr, L"Продолжить?", L"", MB_OKCANCEL), IDCANCEL);
    });
}

class SessionSignals : public testing::TestWithParam<int> {};

TEST_P(SessionSignals, EndItInOrderHoweverOftenTheyCome) {
    Testing::InFreshProcess([] {
        signal(GetParam(), SIG_DFL);
        WatchForSessionEnd();
        EXPECT_FALSE(IsSessionEnding());
        raise(GetParam());
        EXPECT_TRUE(Testing::Eventually(IsSessionEnding));
        raise(GetParam());
        raise(GetParam());
    });
}

INSTANTIATE_TEST_SUITE_P(Kinds, SessionSignals, testing::Values(SIGTERM, SIGINT, SIGHUP));

TEST(Session, SignalsIgnoredAtTheStartStaySo) {
    Testing::InFreshProcess([] {
        signal(SIGHUP, SIG_IGN);
        WatchForSessionEnd();
        EXPECT_EQ(signal(SIGHUP, SIG_IGN), SIG_IGN);
    });
}

} // namespace
