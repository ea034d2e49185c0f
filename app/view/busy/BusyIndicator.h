#pragma once

#include "core/file/UniqueHandle.h"
#include "platform/Types.h"

#include <mutex>

/// Shows that the program is working. Its window has a thread of its own, so it goes on turning while the UI thread
/// reads no messages; that thread starts with the first work, unless nobody sees the windows. Any thread may call, and
/// none waits for the window. Use the guards of ScopedBusyIndicator.h.
class BusyIndicator {
public:
    BusyIndicator() = default;
    ~BusyIndicator() { Stop(); }

    void BeginWork(POINT centre);
    void EndWork();
    void BeginPause();
    void EndPause();

    /// Ends the thread. The next work starts another.
    void Stop();

private:
    void StartThread();
    void Post(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;

    std::mutex m_mutex;
    Tesvil::unique_handle m_thread;
    HWND m_window = nullptr;
    int m_works = 0;
    int m_pauses = 0;
};
