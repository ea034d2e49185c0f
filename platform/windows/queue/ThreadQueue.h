#pragma once

#include "platform/sync/Scheduler.h"
#include "platform/windows/Messages.h"
#include "platform/windows/display/Display.h"
#include "platform/windows/queue/DisplayEvents.h"

#include <bitset>
#include <deque>
#include <exception>

namespace Platform {

class GuestCode;

/// Work that another thread has sent.
struct SentCall {
    std::function<void()> work;
    Waiter* sender = nullptr; ///< Null when nobody waits for it.
    bool answered = false;
    std::exception_ptr failure;
};

struct Timer {
    HWND window;
    UINT_PTR id;
    TIMERPROC procedure;
    Instant period;
    Instant due;
    std::shared_ptr<GuestCode> guest; ///< Whose code has set it; null for the program's own.
};

/// A thread's messages and input state, guarded by the scheduler's lock. It lives until its thread ends.
struct ThreadQueue {
    Waiter& waiter;

    std::deque<std::shared_ptr<SentCall>> calls;
    std::deque<MSG> posted;
    std::deque<MSG> postedBehindInput;
    std::optional<int> exitCode;
    std::deque<InputEvent> input;
    std::vector<Timer> timers;
    MSG lastRead{};

    HWND active = nullptr;
    HWND focus = nullptr;
    HWND capture = nullptr;
    HWND awaitsMouseLeave = nullptr;
    HWND frameDrag = nullptr;    ///< Its scroll bar or size grip is held: it gets the mouse, ahead of the capture.
    HWND hoveredFrame = nullptr; ///< The pointer is over its border or scroll bars.
    std::bitset<256> keysDown;
    std::wstring typedText; ///< Of the key press read last.
    MSG lastPress{};        ///< The first half of a possible double click.
    /// Where the pointer was when the user pressed a key or a popup opened. Until he moves it from there or presses a
    /// button, he points at no item of a menu or a list.
    std::optional<POINT> restingPointer;
    int swiped = 0; ///< On a touchpad, towards the next notch of the wheel.
    DWORD lastSwipe = 0;
    /// Where a finger is a mouse whose button is held, for what lies under it doesn't scroll.
    HWND draggedByFinger = nullptr;
    int waitsForOthers = 0; ///< While there are any, what the user does next stays unread (AskOthers.h).
    HCURSOR cursor = nullptr;
    CursorLook cursorLook;
};

/// Which messages a reader wants.
struct MessageFilter {
    HWND window = nullptr;
    UINT first = 0;
    UINT last = 0;

    /// Needs the lock.
    bool Accepts(HWND target, UINT message) const;
};

// These need the lock held.

ThreadQueue& CurrentQueue();
ThreadQueue* FindQueue(DWORD threadId);

/// With the time and the pointer's position of now.
MSG StampMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
void Post(ThreadQueue& queue, const MSG& message);

/// The work runs when the thread next answers sent messages.
void PostCall(ThreadQueue& queue, std::function<void()> work);

/// Lets go of the lock while each call runs.
void AnswerCalls(Lock& lock);

/// Blocks until `done`, and answers calls meanwhile. Whoever makes it true wakes the thread.
void AnswerCallsUntil(Lock& lock, const std::function<bool()>& done);

/// Whether reading would find a message, or a call to answer.
bool HasMessage(const MessageFilter& filter);

/// When the calling thread's next accepted timer is due.
Instant NextTimerDue(const MessageFilter& filter);

// These take the lock themselves.

/// Runs the work on the window's thread and waits for it; false, with the last error set, when the window is gone.
bool RunOnWindowThread(HWND window, const std::function<void()>& work);

/// Calls the procedure of a window of the calling thread; 0 when the window is gone.
LRESULT CallProcedure(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);

/// Marks the calling thread as being inside a handler, whose sleeps move the virtual clock. Made under the lock.
class HandlerScope {
public:
    HandlerScope() : m_waiter(CurrentWaiter()) { ++m_waiter.handlerDepth; }
    ~HandlerScope() { --m_waiter.handlerDepth; }
    HandlerScope(const HandlerScope&) = delete;
    HandlerScope& operator=(const HandlerScope&) = delete;

private:
    Waiter& m_waiter;
};

} // namespace Platform
