#include "platform/windows/Session.h"

#include "platform/sync/Sync.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/tree/Window.h"

#include <atomic>
#include <csignal>
#include <mutex>
#include <semaphore.h>
#include <thread>

namespace {

constexpr int kSignals[] = {SIGTERM, SIGINT, SIGHUP};
/// One end may be told of twice, as that of a terminal by the shell and by the system, and users press Ctrl+C again.
constexpr std::chrono::seconds kTimeToEnd{30};

std::atomic<bool> ending;

/// Signalled at the end.
HANDLE EndEvent() {
    static const HANDLE event = CreateEventW(nullptr, /*manualReset*/ TRUE, /*initialState*/ FALSE, nullptr);
    return event;
}

/// A signal handler may not take the windows' lock, so it only wakes a thread.
sem_t signalled;

/// What was ignored when the program started, as by nohup, stays so.
void HandleUnlessIgnored(int signal, void (*handler)(int)) {
    struct sigaction action {};
    sigaction(signal, nullptr, &action);
    if (action.sa_handler == SIG_IGN)
        return;
    action = {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART;
    sigaction(signal, &action, nullptr);
}

void EndSessionWhenSignalled() {
    while (sem_wait(&signalled) != 0) {
    }
    EndSession();
    std::this_thread::sleep_for(kTimeToEnd);
    for (const int signal : kSignals)
        HandleUnlessIgnored(signal, SIG_DFL);
}

} // namespace

void WatchForSessionEnd() {
    static std::once_flag started;
    std::call_once(started, [] {
        sem_init(&signalled, 0, 0);
        std::thread(EndSessionWhenSignalled).detach();

        for (const int signal : kSignals)
            HandleUnlessIgnored(signal, [](int) { sem_post(&signalled); });
        std::signal(SIGPIPE, SIG_IGN); // to write to a reader that has gone only fails
    });
}

void EndSession() {
    if (ending.exchange(true)) // at the end of a session the display goes too
        return;
    SetEvent(EndEvent());
    EnumWindows([](HWND window) {
        PostMessageW(window, WM_ENDSESSION, TRUE, 0);
        return true;
    });
}

bool IsSessionEnding() {
    return ending;
}

bool SleepInSession(DWORD milliseconds) {
    return WaitForSingleObject(EndEvent(), milliseconds) == WAIT_TIMEOUT;
}

bool HasUser() {
    const bool hasDisplay = HasDisplay();
    const Platform::Lock lock = Platform::LockScheduler();
    return hasDisplay || Platform::Screen().driven;
}
