#pragma once

#include <memory>

class BaseViewThreadContext;
class DialogThread;

/// The farewell window of a city that is closing: one of its pictures, in turn, over a bar that fills in five seconds.
/// While another frame stays open, that has the keyboard, but for an Escape that it has no use for. After the last one
/// the next program has it, until the user clicks the picture. It ends when another city closes.
/// The window has a thread of its own; this object is the UI thread's hold on it, and its end closes the window.
class ShutDownDlg {
public:
    class Window;

    /// Returns when the window is shown. There is none when the city has no farewell pictures, nobody would see it, the
    /// session is ending or anything fails. The context must outlive the result.
    static std::unique_ptr<ShutDownDlg> Start(BaseViewThreadContext& context);

    /// For Escape. False when no farewell window shows.
    static bool CloseLast();

    ShutDownDlg();
    ~ShutDownDlg();

    /// Tells the window that the work is done, and dispatches messages until its bar is full or the user has closed it.
    /// A WM_QUIT ends the wait, and stays queued.
    void Finish();

private:
    const std::unique_ptr<DialogThread> m_thread;
};
