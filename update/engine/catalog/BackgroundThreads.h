#pragma once

#include "update/engine/threads/DirectoryWatcher.h"
#include "update/engine/threads/Thread.h"

// Each calls back on a thread that runs for its whole life, or until the callback throws.

namespace UpdateUtil {

/// Calls back after a minute, and then every twenty.
class AutoUpdateReminder {
public:
    explicit AutoUpdateReminder(std::function<void()> onTime);

private:
    void Run() const;

    const std::function<void()> m_onTime;
    Thread m_thread;
};

namespace Helpers {

/// Tells when the marks of the installed packages have changed.
class LazyDirectoryWatcherThread {
public:
    explicit LazyDirectoryWatcherThread(std::function<void()> onChange);
    ~LazyDirectoryWatcherThread() { m_thread.Stop(); }

private:
    void Run();

    const std::function<void()> m_onChange;
    Thread m_thread;
    /// Made before the thread starts, so that no change is missed.
    SettledChangeWaiter m_waiter;
};

} // namespace Helpers
} // namespace UpdateUtil
