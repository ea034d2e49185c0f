#pragma once

#include "platform/windows/Windows.h"

#include <functional>
#include <optional>
#include <string>

/// How a WindowObject's window is made. The defaults give a hidden top-level window.
struct WindowOptions {
    std::wstring text;
    DWORD style = 0;
    DWORD exStyle = 0;
    RECT rect{};           ///< on the screen; for a child, in its parent
    bool centred = false;  ///< a top-level window takes only the size of `rect`, in the middle of the screen
    HWND parent = nullptr; ///< the parent of a WS_CHILD, else the owner, or HWND_MESSAGE
    int id = 0;
    UINT classStyle = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW;
    std::wstring className; ///< for FindWindowW; the first window of a name settles its class style
    std::wstring baseClass; ///< a standard control to make and subclass; the object misses the messages of its creation
};

/// An object with a window, whose messages arrive in OnMessage. The window has the arrow cursor and no background.
class WindowObject {
public:
    WindowObject() = default;
    WindowObject(const WindowObject&) = delete;
    WindowObject& operator=(const WindowObject&) = delete;

    /// Destroys the window without telling the object. A class that wants WM_DESTROY calls Destroy in its destructor.
    /// A window that was only subclassed lives on.
    virtual ~WindowObject();

    /// Makes the window on the calling thread; false on failure.
    bool Create(const WindowOptions& options = {});

    /// Destroys the window, if there is one, on its own thread.
    void Destroy();

    /// Takes the messages of an existing window of the calling thread ahead of its procedure, and of the objects that
    /// have subclassed it before. False when the object has a window already.
    bool SubclassWindow(HWND window);
    void UnsubclassWindow();

    /// Offers a control's message for its parent to the objects of the control's window, the latest first.
    static std::optional<LRESULT> Reflect(HWND control, UINT message, WPARAM wParam, LPARAM lParam);

    /// Null before Create and after the window has been destroyed.
    HWND Handle() const { return m_window; }

protected:
    /// Calls DefWindowProcW, or what was subclassed; an override passes on to it what it does not handle.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);

    /// Sees what a subclassed standard control sends to its parent (WM_COMMAND, WM_NOTIFY, WM_DRAWITEM, WM_MEASUREITEM,
    /// the WM_CTLCOLOR messages) before the parent does. With an answer, the parent is not asked.
    virtual std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam);

private:
    static LRESULT Route(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    static void Finish(HWND window);

    HWND m_window = nullptr;
    bool m_ownsWindow = false;
    WindowObject* m_next = nullptr; ///< The object that had the window before,
    WNDPROC m_procedure = nullptr;  ///< or else the procedure that had.
};

/// A window whose messages go to a function, which calls DefWindowProcW for those it does not handle.
class CallbackWindow final : public WindowObject {
public:
    using Procedure = std::function<LRESULT(HWND window, UINT message, WPARAM wParam, LPARAM lParam)>;

    /// Creates the window; Handle is null when that failed.
    explicit CallbackWindow(Procedure procedure, const WindowOptions& options = {});

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    Procedure m_callback;
};
