#pragma once

#include "platform/sync/Sync.h"

namespace Platform {

/// Holds the mutex of that name. One that isn't free in time is done without, for its holder may hang.
class NamedLock {
public:
    explicit NamedLock(const wchar_t* name, DWORD milliseconds = 10'000) : m_mutex(CreateMutexW(nullptr, FALSE, name)) {
        WaitForSingleObject(m_mutex, milliseconds);
    }
    NamedLock(const NamedLock&) = delete;
    NamedLock& operator=(const NamedLock&) = delete;
    ~NamedLock() {
        ReleaseMutex(m_mutex);
        CloseHandle(m_mutex);
    }

private:
    const HANDLE m_mutex;
};

} // namespace Platform
