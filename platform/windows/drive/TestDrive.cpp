#include "platform/windows/TestDrive.h"

#include "platform/windows/WindowObject.h"
#include "platform/windows/tree/Window.h"

#include <cwchar>

using namespace Platform;

namespace {

/// In the order of MouseButton.
constexpr ButtonCodes kButtons[] = {kLeftButton, kRightButton, kMiddleButton};

/// Moves the clock to the next thing that is due, at most to `end`; false when it already is there.
bool StepClock(Instant end) {
    const Lock lock = LockScheduler();
    if (Now() >= end)
        return false;
    MoveClockTo(std::min({end, NearestDeadline(), NextTimerDue({})}));
    return true;
}

void DestroyOwnWindows() {
    Lock lock = LockScheduler();
    const std::vector<HWND> windows = TopLevelWindowsOf(CurrentQueue());
    lock.unlock();
    std::ranges::for_each(windows, DestroyWindow);
}

} // namespace

TestDrive::TestDrive() {
    const Lock lock = LockScheduler();
    Screen().driven = true;
    Screen().pointer = {};
    Screen().lastPress = {};
    CurrentQueue().keysDown.reset();
}

TestDrive::~TestDrive() {
    const Lock lock = LockScheduler();
    Screen().driven = false;
}

void TestDrive::Settle() {
    SettleWindows();
}

void TestDrive::Advance(DWORD milliseconds) {
    const Instant end = DeadlineAfter(milliseconds);
    do
        Settle();
    while (StepClock(end));
}

void TestDrive::MoveMouse(POINT point) {
    Settle();
    SetCursorPos(point.x, point.y);
    const HWND window = MouseWindow();
    if (const HWND left = std::exchange(m_hoveredWindow, window); left != window)
        ReportInput({.message = WM_MOUSELEAVE, .window = left, .held = m_held});
    ReportInput({.message = WM_MOUSEMOVE, .window = window, .held = m_held});
    Settle();
}

void TestDrive::PressButton(MouseButton button) {
    SendButton(button, true);
}

void TestDrive::ReleaseButton(MouseButton button) {
    SendButton(button, false);
}

void TestDrive::Click(POINT point, MouseButton button) {
    MoveMouse(point);
    PressButton(button);
    ReleaseButton(button);
}

void TestDrive::TurnWheel(int notches) {
    ReportInput({.message = WM_MOUSEWHEEL, .window = MouseWindow(), .held = m_held, .code = notches * WHEEL_DELTA});
    Settle();
}

void TestDrive::PressKey(int key, std::wstring_view text) {
    SendKey(key, true, text);
}

void TestDrive::ReleaseKey(int key) {
    SendKey(key, false);
}

void TestDrive::TapKey(int key) {
    PressKey(key);
    ReleaseKey(key);
}

void TestDrive::TypeText(std::wstring_view text) {
    for (const int unit : text)
        ReportInput({.message = WM_CHAR, .window = GetForegroundWindow(), .held = m_held, .code = unit});
    Settle();
}

void TestDrive::ResizeWindow(HWND window, SIZE size) {
    RECT rect;
    GetWindowRect(window, &rect);
    ReportPlacement(window, {rect.left, rect.top, rect.left + size.cx, rect.top + size.cy});
    Settle();
}

void TestDrive::CloseWindow(HWND window) {
    ReportCloseRequest(window);
    Settle();
}

HCURSOR TestDrive::ShownCursor() const {
    return AskWindow(MouseWindow(), [](const Window& window) { return window.queue->cursor; });
}

void TestDrive::SendButton(MouseButton button, bool down) {
    const ButtonCodes& codes = kButtons[static_cast<int>(button)];
    m_pressedWindow = MouseWindow();
    m_held = WithHeld(m_held, codes.held, down);
    ReportInput({.message = down ? codes.down : codes.up, .window = m_pressedWindow, .held = m_held});
    Settle();
}

void TestDrive::SendKey(int key, bool down, std::wstring_view text) {
    m_held = WithHeld(m_held, ModifierOfKey(key), down);
    ReportInput({.message = down ? WM_KEYDOWN : WM_KEYUP,
                 .window = GetForegroundWindow(),
                 .held = m_held,
                 .code = key,
                 .text = std::wstring(text)});
    Settle();
}

/// As on a display, the window in which a button went down keeps the mouse until all buttons are up.
HWND TestDrive::MouseWindow() const {
    const Lock lock = LockScheduler();
    if (Screen().pointerGrab)
        return Screen().pointerGrab;
    if ((m_held & kAnyButton) && LookUp(m_pressedWindow))
        return m_pressedWindow;
    const Window* window = TopLevelAt(Screen().pointer);
    return window ? window->handle : nullptr;
}

HWND FindWindowW(const wchar_t* className, const wchar_t* text) {
    const Lock lock = LockScheduler();
    for (const Window* window : Screen().windows)
        if (!window->messageOnly && (!text || window->text == text) &&
            (!className || wcscasecmp(window->windowClass->name.c_str(), className) == 0))
            return window->handle;
    return nullptr;
}

BOOL GetUpdateRect(HWND handle, RECT* rect, BOOL) {
    const RECT bounds = AskWindow(handle, [](const Window& window) {
        Region area = window.update;
        area.Intersect(window.ShownClientRect());
        return area.Bounds();
    });
    if (rect)
        *rect = bounds;
    return !IsRectEmpty(&bounds);
}

WindowThread::WindowThread() {
    const HANDLE started = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    const auto serve = [this, started] {
        WindowObject window;
        window.Create({.parent = HWND_MESSAGE});
        m_window = window.Handle();
        SetEvent(started);
        RunMessageLoop();
        DestroyOwnWindows();
    };
    m_thread = CreateThread(serve);
    if (m_thread)
        WaitForSingleObject(started, INFINITE);
    CloseHandle(started);
    if (!m_thread)
        throw std::runtime_error("can't start a thread");
}

WindowThread::~WindowThread() {
    PostMessageW(m_window, WM_QUIT, 0, 0);
    WaitForSingleObject(m_thread, INFINITE);
    CloseHandle(m_thread);
}

void WindowThread::Run(const std::function<void()>& work) {
    if (!RunOnWindowThread(m_window, work))
        throw std::logic_error("the thread's loop has ended");
}

void WindowThread::Start(std::function<void()> work) {
    if (!ChangeWindow(m_window, [&](const Window& window) { PostCall(*window.queue, std::move(work)); }))
        throw std::logic_error("the thread's loop has ended");
    SettleWindows();
}
