#pragma once

#include "core/file/UniqueHandle.h"
#include "core/system/PostponedExec.h"
#include "platform/Types.h"

#include <atomic>
#include <functional>

/// Runs one modal dialog on a thread of its own, so that it stays alive while the UI thread works. The UI thread owns
/// this object and may send to the dialog; the dialog only ever posts to the UI thread.
class DialogThread {
public:
    DialogThread();
    /// Ends a dialog that is still there, waits for its thread, and runs what that has posted.
    ~DialogThread();

    /// Runs the function on the new thread, and returns when it has called Publish or has ended. Its errors are logged.
    void Start(std::function<void()> runDialog);

    /// Null when no dialog has come up.
    HWND GetDialog() const { return m_dialog; }

    /// Dispatches messages until the dialog's thread has ended or the event, which may be null, is set. False when it
    /// meets WM_QUIT first, which stays queued.
    bool WaitPumpingMessages(HANDLE event = nullptr) const;

    // For the dialog's thread

    /// Until this call the UI thread stands still, and what belongs to it may be read.
    void Publish(HWND dialog);
    void PostToUiThread(std::function<void()> work) { m_posted.Post(std::move(work)); }

private:
    VeskCommon::PostponedExec m_posted;
    const Tesvil::unique_handle m_published;
    Tesvil::unique_handle m_thread;
    std::atomic<HWND> m_dialog = nullptr;
};
