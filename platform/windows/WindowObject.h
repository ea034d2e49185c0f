#pragma once

#include "platform/windows/Windows.h"

#include <functional>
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
};

/// An object with a window, whose messages arrive in OnMessage. The window has the arrow cursor and no background.
class WindowObject {
public:
    WindowObject() = default;
    WindowObject(const WindowObject&) = delete;
    WindowObject& operator=(const WindowObject&) = delete;

    /// Destroys the window without telling the object. A class that wants WM_DESTROY calls Destroy in its destructor.
    virtual ~WindowObject();

    /// Makes the window on the calling thread; false on failure.
    bool Create(const WindowOptions& options = {});

    /// Destroys the window, if there is one, on its own thread.
    void Destroy();

    /// Null before Create and after the window has been destroyed.
    HWND Handle() const { return m_window; }

protected:
    /// Calls DefWindowProcW; an override passes on to it what it does not handle.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);

private:
    static LRESULT Route(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    HWND m_window = nullptr;
};

/// A window whose messages go to a function, which calls DefWindowProcW for those it does not handle.
class CallbackWindow final : public WindowObject {
public:
    using Procedure = std::function<LRESULT(HWND window, UINT message, WPARAM wParam, LPARAM lParam)>;

    /// Creates the window; Handle is null when that failed.
    explicit CallbackWindow(Procedure procedure, const WindowOptions& options = {});

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    Procedure m_procedure;
};
