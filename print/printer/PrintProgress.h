#pragma once

#include "core/file/UniqueHandle.h"

#include <atomic>

/// Tells the user how far a job is, if that takes longer than a second, and lets the user cancel it. The window has a
/// thread of its own, for the job keeps the caller's busy.
class PrintProgress {
public:
    /// The window opens in the middle of the active one.
    explicit PrintProgress(UINT pageCount);
    ~PrintProgress();
    PrintProgress(const PrintProgress&) = delete;
    PrintProgress& operator=(const PrintProgress&) = delete;

    // Both answer false once the user has cancelled the job.
    bool BeginPage();
    bool BeginSending();

    bool IsCancelled() const { return m_cancelled; }

private:
    void RunWindow(POINT centre);
    INT_PTR OnMessage(HWND dialog, UINT message, WPARAM wParam, POINT centre);
    void Show(HWND dialog) const;
    bool Update(UINT page);

    const UINT m_pageCount;
    std::atomic<UINT> m_page = 0; ///< From 1; beyond the last while the job is being sent.
    std::atomic<bool> m_cancelled = false;
    std::atomic<HWND> m_window = nullptr;
    const Tesvil::unique_handle m_ended;
    Tesvil::unique_handle m_thread;
};
