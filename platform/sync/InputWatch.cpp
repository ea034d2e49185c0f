#include "platform/sync/InputWatch.h"

#include "platform/sync/Scheduler.h"

#include <string>
#include <sys/epoll.h>
#include <sys/inotify.h>
#include <thread>
#include <unistd.h>

namespace Platform {
namespace {

/// Events that are alike are merged while they wait to be read, and then wake nobody.
void DropEvents(int notifier) {
    char events[4096];
    while (read(notifier, events, sizeof events) > 0) {
    }
}

int ChangeNotifier() {
    static const int notifier = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    return notifier;
}

[[noreturn]] void WakeForever(int watcher) {
    for (epoll_event event;;) {
        epoll_wait(watcher, &event, 1, -1);
        DropEvents(ChangeNotifier());
        const Lock lock = LockScheduler();
        WakeObjectWaiters();
    }
}

int StartWatcher() {
    const int watcher = epoll_create1(EPOLL_CLOEXEC);
    if (watcher >= 0)
        std::thread(WakeForever, watcher).detach();
    return watcher;
}

/// Negative in a forked process, which has the descriptor, but not the thread.
int Watcher() {
    static const int watcher = StartWatcher();
    static const pid_t owner = getpid();
    return getpid() == owner ? watcher : -1;
}

} // namespace

bool WakeOnInput(int descriptor) {
    epoll_event event{.events = EPOLLIN | EPOLLET, .data = {}};
    return epoll_ctl(Watcher(), EPOLL_CTL_ADD, descriptor, &event) == 0;
}

bool WakeOnChange(int file) {
    static const bool isWatched = WakeOnInput(ChangeNotifier());
    const std::string path = "/proc/self/fd/" + std::to_string(file);
    return isWatched && Watcher() >= 0 && inotify_add_watch(ChangeNotifier(), path.c_str(), IN_MODIFY) >= 0;
}

} // namespace Platform
