#pragma once

#include "platform/sync/Clock.h"
#include "platform/windows/Input.h"
#include "platform/windows/ScreenPicture.h"
#include "platform/windows/Windows.h"

#include <functional>
#include <string_view>

enum class MouseButton { Left, Right, Middle };

/// Plays the user and the clock for windows without a display, on a screen of 1920 by 1080. One at a time.
///
/// Every input call settles before it returns. The windows may live on the test's own thread; but a handler that runs
/// a loop of its own (a drag, a menu, a modal dialog) would then never return to the test: make such windows on a
/// WindowThread. Points are on the screen, so a window at (0, 0) needs no conversion.
class TestDrive {
public:
    TestDrive();
    virtual ~TestDrive();

    /// Until every thread is idle. Time passes only for handlers that sleep.
    virtual void Settle();

    /// Fires timers and ends time-outs in their order, settling after each, in no real time.
    void Advance(DWORD milliseconds);

    void MoveMouse(POINT point);
    void PressButton(MouseButton button = MouseButton::Left);
    void ReleaseButton(MouseButton button = MouseButton::Left);

    /// Two clicks at one place make a double click unless GetDoubleClickTime has passed between them. When the first
    /// has closed its window, the second is nobody's.
    void Click(POINT point, MouseButton button = MouseButton::Left);

    /// Positive is away from the user.
    void TurnWheel(int notches);

    /// `text` is what the key types.
    void PressKey(int key, std::wstring_view text = {});
    void ReleaseKey(int key);
    void TapKey(int key);
    void TypeText(std::wstring_view text);

    /// What the user does with a top-level window's frame.
    void ResizeWindow(HWND window, SIZE size);
    void CloseWindow(HWND window);

    /// The cursor set by the thread of the window under the pointer.
    HCURSOR ShownCursor() const;

private:
    void SendButton(MouseButton button, bool down);
    void SendKey(int key, bool down, std::wstring_view text = {});
    HWND MouseWindow() const;

    VirtualClock m_clock;
    UINT m_held = 0;
    HWND m_pressedWindow = nullptr;
    HWND m_hoveredWindow = nullptr;
};

/// The uppermost top-level window of this process with that class and text; null matches any.
HWND FindWindowW(const wchar_t* className, const wchar_t* text);

/// What of the window waits to be painted. False when that is nothing.
BOOL GetUpdateRect(HWND window, RECT* rect, BOOL erase);

/// A thread with a message loop. Its end posts WM_QUIT and waits; windows left over are destroyed.
class WindowThread {
public:
    WindowThread();
    ~WindowThread();
    WindowThread(const WindowThread&) = delete;
    WindowThread& operator=(const WindowThread&) = delete;

    /// Runs the function on the thread, inside whatever loop it is in, and waits for it. Exceptions come through.
    void Run(const std::function<void()>& work);

    /// For a function that stays in a loop of its own: starts it on the thread, and settles.
    void Start(std::function<void()> work);

private:
    HANDLE m_thread = nullptr;
    HWND m_window = nullptr;
};
