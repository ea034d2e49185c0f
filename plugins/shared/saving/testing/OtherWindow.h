#pragma once

#include "platform/sync/NamedLock.h"

/// Saves all the time, or hangs: it holds the lock of that name.
class OtherWindow {
public:
    explicit OtherWindow(const wchar_t* lock)
        : m_thread(CreateThread([=, this] {
              const Platform::NamedLock held(lock);
              SetEvent(m_saves);
              WaitForSingleObject(m_ends, INFINITE);
          })) {
        WaitForSingleObject(m_saves, INFINITE);
    }
    ~OtherWindow() {
        SetEvent(m_ends);
        WaitForSingleObject(m_thread, INFINITE);
        for (const HANDLE each : {m_saves, m_ends, m_thread})
            CloseHandle(each);
    }
    OtherWindow(const OtherWindow&) = delete;
    OtherWindow& operator=(const OtherWindow&) = delete;

private:
    const HANDLE m_saves = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    const HANDLE m_ends = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    const HANDLE m_thread;
};
