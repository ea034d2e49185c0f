#pragma once

#include "platform/sync/Sync.h"

namespace Platform {

/// Holds the mutex of that name, unless another goes on holding it. Where nobody can make one, it keeps nobody out.
class NamedLock {
public:
    explicit NamedLock(const wchar_t* name, DWORD milliseconds = 10'000)
        : m_mutex(CreateMutexW(nullptr, FALSE, name)),
          m_isRefused(WaitForSingleObject(m_mutex, milliseconds) == WAIT_TIMEOUT) {}
    NamedLock(const NamedLock&) = delete;
    NamedLock& operator=(const NamedLock&) = delete;
    ~NamedLock() {
        ReleaseMutex(m_mutex);
        CloseHandle(m_mutex);
    }

    /// Another holds it.
    bool IsRefused() const { return m_isRefused; }

private:
    const HANDLE m_mutex;
    const bool m_isRefused;
};

} // namespace Platform
