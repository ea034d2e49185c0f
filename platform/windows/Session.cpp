#include "platform/windows/Session.h"

#include "platform/windows/Desktop.h"
#include "platform/windows/tree/Window.h"

#include <atomic>
#include <csignal>
#include <mutex>
#include <semaphore.h>
#include <thread>

namespace {

std::atomic<bool> ending;

/// A signal handler may not take the windows' lock, so it only wakes a thread.
sem_t signalled;

void EndSessionWhenSignalled() {
    while (sem_wait(&signalled) != 0) {
    }
    EndSession();
}

} // namespace

void WatchForSessionEnd() {
    static std::once_flag started;
    std::call_once(started, [] {
        sem_init(&signalled, 0, 0);
        std::thread(EndSessionWhenSignalled).detach();

        struct sigaction action {};
        action.sa_handler = [](int) { sem_post(&signalled); };
        action.sa_flags = SA_RESTART | SA_RESETHAND;
        sigaction(SIGTERM, &action, nullptr);
    });
}

void EndSession() {
    if (ending.exchange(true)) // at the end of a session the display goes too
        return;
    EnumWindows([](HWND window) {
        PostMessageW(window, WM_ENDSESSION, TRUE, 0);
        return true;
    });
}

bool IsSessionEnding() {
    return ending;
}

bool HasUser() {
    const bool hasDisplay = HasDisplay();
    const Platform::Lock lock = Platform::LockScheduler();
    return hasDisplay || Platform::Screen().driven;
}
