#include "platform/system/Errors.h"
#include "platform/windows/Broadcast.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/testing/NotingWindow.h"

#include <gmock/gmock.h>
#include <thread>

namespace {

using testing::ElementsAre;
using Testing::NotingWindow;

TEST(Messages, EightPostingThreadsLoseAndReorderNothing) {
    constexpr int kThreads = 8;
    constexpr int kEach = 2000;
    WindowObject window;
    window.Create({.parent = HWND_MESSAGE});
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < kThreads; ++thread)
        threads.emplace_back([&, thread] {
            for (int number = 0; number < kEach; ++number)
                PostMessageW(window.Handle(), WM_USER, thread, number);
        });

    std::array<int, kThreads> next{};
    for (int count = 0; count < kThreads * kEach; ++count) {
        MSG message{};
        ASSERT_EQ(GetMessageW(&message, window.Handle(), 0, 0), TRUE);
        ASSERT_EQ(message.lParam, next.at(message.wParam)++);
    }
}

TEST(Messages, AreReadAsPostedThenQuitThenPaintThenTimers) {
    TestDrive drive;
    NotingWindow window;
    const HWND handle = window.Show({0, 0, 10, 10});
    SetTimer(handle, 1, 10, nullptr);
    Sleep(100);
    PostQuitMessage(7);
    PostMessageW(handle, WM_USER, 0, 0);
    PostMessageW(handle, WM_USER + 1, 0, 0);

    MSG message{};
    ASSERT_TRUE(PeekMessageW(&message, nullptr, WM_USER + 1, WM_APP, PM_NOREMOVE));
    EXPECT_EQ(message.message, WM_USER + 1);
    std::vector<UINT> order;
    for (; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE); DispatchMessageW(&message))
        order.push_back(message.message);
    EXPECT_THAT(order, ElementsAre(WM_USER, WM_USER + 1, WM_QUIT, WM_PAINT, WM_TIMER));
}

TEST(Messages, AWaitingSenderAnswersWhatIsSentBack) {
    const CallbackWindow here([](HWND, UINT, WPARAM wParam, LPARAM) { return static_cast<LRESULT>(wParam + 1); });
    WindowThread thread;
    std::optional<CallbackWindow> there;
    thread.Run([&] {
        there.emplace([&](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_APP)
                throw std::runtime_error("refused");
            return message == WM_USER ? SendMessageW(here.Handle(), WM_USER, wParam * 10, 0)
                                      : DefWindowProcW(window, message, wParam, lParam);
        });
    });
    EXPECT_EQ(SendMessageW(there->Handle(), WM_USER, 4, 0), 41);
    EXPECT_THROW(SendMessageW(there->Handle(), WM_APP, 0, 0), std::runtime_error);
    EXPECT_FALSE(DestroyWindow(there->Handle()));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
}

TEST(Messages, ASenderIsLetGoWhenTheWindowsThreadEnds) {
    const VirtualClock clock;
    WindowObject window;
    const HANDLE thread = CreateThread([&] {
        window.Create();
        Sleep(1000);
    });
    Sleep(1);
    ASSERT_TRUE(IsWindow(window.Handle()));
    EXPECT_EQ(SendMessageW(window.Handle(), WM_NCCREATE, 0, 0), 0);
    EXPECT_FALSE(PostMessageW(window.Handle(), WM_USER, 0, 0));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_WINDOW_HANDLE);
    CloseHandle(thread);
}

TEST(Messages, ABroadcastReachesAllWindowsAndWaitsForBusyOnesNoLongerThanTold) {
    TestDrive drive;
    WindowThread quickThread, busyThread;
    NotingWindow here, quick, busy;
    here.Create();
    quickThread.Run([&] { quick.Create(); });
    busyThread.Run([&] { busy.Create(); });
    quick.On(WM_USER, [&] { SendMessageW(here.Handle(), WM_USER + 1, 0, 0); });
    busy.On(WM_APP, [] { Sleep(3000); });
    const auto broadcast = [] {
        const DWORD start = GetTickCount();
        EXPECT_TRUE(SendMessageTimeoutW(HWND_BROADCAST, WM_USER, 1, 2, SMTO_ABORTIFHUNG, 1000, nullptr));
        return GetTickCount() - start;
    };
    const Testing::Note note{WM_USER, 1, 2};

    EXPECT_EQ(broadcast(), 0u);
    EXPECT_TRUE(here.Got(note) && here.Got({WM_USER + 1, 0, 0}) && quick.Got(note) && busy.Got(note));

    busy.Take(WM_USER);
    quick.Take(WM_USER);
    PostMessageW(busy.Handle(), WM_APP, 0, 0);
    Sleep(1);
    EXPECT_EQ(broadcast(), 1000u);
    EXPECT_TRUE(quick.Got(note));
    EXPECT_FALSE(busy.Got(note));
    drive.Advance(2000);
    EXPECT_TRUE(busy.Got(note));
}

TEST(Messages, TimersOfAllThreadsFireInOrderWhileAHandlerSleeps) {
    TestDrive drive;
    WindowThread thread;
    const DWORD start = GetTickCount();
    std::vector<std::string> ticks;
    const auto note = [&](const char* name) { ticks.push_back(name + std::to_string(GetTickCount() - start)); };
    NotingWindow here, there;
    here.On(WM_TIMER, [&] { note("here "); });
    there.On(WM_TIMER, [&] { note("there "); });
    there.On(WM_USER, [&] { Sleep(100); });
    here.Create();
    thread.Run([&] { there.Create(); });
    SetTimer(here.Handle(), 1, 70, nullptr);
    SetTimer(there.Handle(), 1, 50, nullptr);

    drive.Advance(105);
    PostMessageW(there.Handle(), WM_USER, 0, 0);
    drive.Settle();
    EXPECT_TRUE(KillTimer(here.Handle(), 1));
    drive.Advance(45);
    EXPECT_THAT(ticks, ElementsAre("there 50", "here 70", "there 100", "here 140", "there 205", "there 250"));
}

TEST(Messages, AWaitEndsAtAnObjectAMessageOrItsTimeOut) {
    TestDrive drive;
    drive.Settle();
    const HANDLE event = CreateEventW(nullptr, FALSE, TRUE, nullptr);
    const DWORD start = GetTickCount();
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &event, FALSE, 5000, QS_ALLINPUT), WAIT_OBJECT_0);
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &event, FALSE, 5000, QS_ALLINPUT), WAIT_TIMEOUT);
    const UINT_PTR timer = SetTimer(nullptr, 0, 30, nullptr);
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &event, FALSE, INFINITE, QS_ALLINPUT), WAIT_OBJECT_0 + 1);
    EXPECT_EQ(GetTickCount() - start, 5030u);
    KillTimer(nullptr, timer);
    CloseHandle(event);
}

} // namespace
