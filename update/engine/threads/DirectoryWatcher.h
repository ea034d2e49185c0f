#pragma once

#include "platform/Types.h"

#include <string>

// Each is for one thread. Their waits throw Tesvil::exception "Stop Event Triggered" when that event is set.

namespace UpdateUtil::Helpers {

/// Tells of files that come, go or are renamed in and below a folder. One that cannot be watched never changes.
class DirectoryWatcher {
public:
    DirectoryWatcher(const std::wstring& folder, HANDLE stopEvent);
    ~DirectoryWatcher() { Close(); }

    DirectoryWatcher(const DirectoryWatcher&) = delete;
    DirectoryWatcher& operator=(const DirectoryWatcher&) = delete;

    /// False when the time has passed without a change.
    bool Wait(DWORD milliseconds);

private:
    void Close();

    const HANDLE m_stopEvent;
    HANDLE m_notification;
};

/// Makes one change of a burst, such as an installation.
class SettledChangeWaiter {
public:
    SettledChangeWaiter(const std::wstring& folder, HANDLE stopEvent) : m_watcher(folder, stopEvent) {}

    /// Returns a second after the last change; always true.
    bool WaitForSettledChange();

private:
    DirectoryWatcher m_watcher;
};

} // namespace UpdateUtil::Helpers
