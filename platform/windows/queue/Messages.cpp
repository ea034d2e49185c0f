#include "platform/windows/Messages.h"

#include "platform/sync/Visit.h"
#include "platform/system/Errors.h"
#include "platform/windows/Input.h"
#include "platform/windows/InputHook.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/queue/InputReader.h"
#include "platform/windows/tree/Painting.h"
#include "platform/windows/tree/Window.h"

using namespace Platform;

namespace {

constexpr UINT kShortestTimerPeriod = 10;

std::deque<MSG>::iterator FindPosted(const MessageFilter& filter) {
    ThreadQueue& queue = CurrentQueue();
    return std::ranges::find_if(queue.posted, [&](const MSG& message) {
        const bool mustWait = queue.waitsForOthers && message.message == WM_CLOSE;
        return !mustWait && filter.Accepts(message.hwnd, message.message);
    });
}

std::optional<MSG> ReadPosted(const MessageFilter& filter, bool remove) {
    ThreadQueue& queue = CurrentQueue();
    if (const auto found = FindPosted(filter); found != queue.posted.end()) {
        const MSG message = *found;
        if (remove)
            queue.posted.erase(found);
        return message;
    }
    if (!queue.exitCode)
        return std::nullopt;
    const MSG quit = StampMessage(nullptr, WM_QUIT, *queue.exitCode);
    if (remove)
        queue.exitCode.reset();
    return quit;
}

/// Comes last, so what is still there is held back (AskOthers.h).
std::optional<MSG> ReadBehindInput(const MessageFilter& filter, bool remove) {
    ThreadQueue& queue = CurrentQueue();
    if (!queue.input.empty() || !queue.posted.empty() || queue.postedBehindInput.empty())
        return std::nullopt;
    const MSG message = queue.postedBehindInput.front();
    if (!filter.Accepts(message.hwnd, message.message))
        return std::nullopt;
    if (remove)
        queue.postedBehindInput.pop_front();
    return message;
}

std::optional<MSG> ReadPaint(const MessageFilter& filter) {
    const HWND window = NextToPaint(filter);
    return window ? std::optional(StampMessage(window, WM_PAINT)) : std::nullopt;
}

Timer* NextTimer(const MessageFilter& filter) {
    Timer* next = nullptr;
    for (Timer& timer : CurrentQueue().timers)
        if (filter.Accepts(timer.window, WM_TIMER) && (!next || timer.due < next->due))
            next = &timer;
    return next;
}

std::optional<MSG> ReadTimer(const MessageFilter& filter, bool remove) {
    Timer* timer = NextTimer(filter);
    const Instant now = Now();
    if (!timer || timer->due > now)
        return std::nullopt;
    if (remove)
        timer->due += ((now - timer->due) / timer->period + 1) * timer->period;
    return StampMessage(timer->window, WM_TIMER, timer->id, reinterpret_cast<LPARAM>(timer->procedure));
}

std::optional<MSG> Read(const MessageFilter& filter, bool remove) {
    Lock lock = LockScheduler();
    CurrentWaiter().tracked = true;
    AnswerCalls(lock);
    std::optional<MSG> message = ReadPosted(filter, remove);
    if (!message)
        message = ReadInput(lock, filter, remove);
    if (!message)
        message = ReadBehindInput(filter, remove);
    if (!message)
        message = ReadPaint(filter);
    if (!message) {
        ShowPaintedPixels(lock);
        message = ReadTimer(filter, remove);
    }
    if (message)
        CurrentQueue().lastRead = *message;
    return message;
}

Timer* FindTimer(ThreadQueue& queue, HWND window, UINT_PTR id) {
    const auto found = std::ranges::find_if(
        queue.timers, [&](const Timer& timer) { return timer.window == window && timer.id == id; });
    return found == queue.timers.end() ? nullptr : &*found;
}

/// The window's queue; without a window, the calling thread's.
ThreadQueue* QueueFor(HWND handle) {
    if (!handle)
        return &CurrentQueue();
    const Window* window = Require(handle);
    return window ? window->queue : nullptr;
}

/// Trusts the timer, not the message, which anybody may have posted.
void CallTimerProcedure(const MSG& message) {
    Lock lock = LockScheduler();
    const Timer* timer = FindTimer(CurrentQueue(), message.hwnd, message.wParam);
    if (!timer || !timer->procedure)
        return;
    const TIMERPROC procedure = timer->procedure;
    const std::shared_ptr<GuestCode> guest = timer->guest;
    const HandlerScope scope;
    lock.unlock();
    GuestCode::RunFor(guest, "a timer", [&] { procedure(message.hwnd, WM_TIMER, message.wParam, message.time); });
}

/// Who puts a finger on a scroll bar wants to drag that.
bool DispatchSwipe(const MSG& swipe) {
    const auto ask = [&](UINT message, WPARAM wParam) {
        return SendMessageW(swipe.hwnd, message, wParam, swipe.lParam);
    };
    const bool isOnBar = (swipe.wParam & MK_LBUTTON) && ask(WM_NCHITTEST, 0) != HTCLIENT;
    const bool isUsed = !isOnBar && ask(WM_SWIPE, swipe.wParam);
    if (!isUsed)
        OnUnusedSwipe(swipe);
    return isUsed;
}

/// The characters of keys that an input method gives no text for.
std::wstring ControlCharacter(WPARAM key, bool control) {
    if (key == VK_BACK || key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE)
        return {static_cast<wchar_t>(key)};
    if (control && key >= 'A' && key <= 'Z')
        return {static_cast<wchar_t>(key - 'A' + 1)};
    return {};
}

} // namespace

bool Platform::HasMessage(const MessageFilter& filter) {
    const ThreadQueue& queue = CurrentQueue();
    return !queue.calls.empty() || ReadPosted(filter, false) || HasInput(filter) || ReadBehindInput(filter, false) ||
           NextToPaint(filter) || NextTimerDue(filter) <= Now();
}

Instant Platform::NextTimerDue(const MessageFilter& filter) {
    const Timer* timer = NextTimer(filter);
    return timer ? timer->due : kNever;
}

BOOL PostMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const Lock lock = LockScheduler();
    ThreadQueue* queue = QueueFor(window);
    if (queue)
        Post(*queue, StampMessage(window, message, wParam, lParam));
    return queue != nullptr;
}

BOOL PostThreadMessageW(DWORD threadId, UINT message, WPARAM wParam, LPARAM lParam) {
    const Lock lock = LockScheduler();
    ThreadQueue* queue = FindQueue(threadId);
    if (!queue)
        return Fail(ERROR_INVALID_PARAMETER);
    Post(*queue, StampMessage(nullptr, message, wParam, lParam));
    return TRUE;
}

void PostQuitMessage(int exitCode) {
    const Lock lock = LockScheduler();
    CurrentQueue().exitCode = exitCode;
}

LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    LRESULT result = 0;
    RunOnWindowThread(window, [&] { result = CallProcedure(window, message, wParam, lParam); });
    return result;
}

BOOL GetMessageW(MSG* message, HWND window, UINT first, UINT last) {
    const MessageFilter filter{window, first, last};
    while (!PeekMessageW(message, window, first, last, PM_REMOVE)) {
        if (ResumeWaitingHandler())
            continue;
        Lock lock = LockScheduler();
        if (window && !Require(window))
            return -1;
        if (!HasMessage(filter))
            Block(lock, Pause::Idle, NextTimerDue(filter));
    }
    return message->message != WM_QUIT;
}

BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    const std::optional<MSG> read = Read({window, first, last}, remove & PM_REMOVE);
    if (!read)
        return FALSE;
    *message = *read;
    if ((remove & PM_REMOVE) && OfferToInputHooks(*read))
        message->message = WM_NULL;
    return TRUE;
}

BOOL TranslateMessage(const MSG* message) {
    if (message->message != WM_KEYDOWN)
        return FALSE;
    const Lock lock = LockScheduler();
    ThreadQueue& queue = CurrentQueue();
    std::wstring text = std::exchange(queue.typedText, {});
    if (text.empty())
        text = ControlCharacter(message->wParam, queue.keysDown[VK_CONTROL]);
    for (const wchar_t unit : text)
        Post(queue, StampMessage(message->hwnd, WM_CHAR, unit, message->lParam));
    return TRUE;
}

LRESULT DispatchMessageW(const MSG* message) {
    if (message->message == WM_TIMER && message->lParam)
        CallTimerProcedure(*message);
    else if (message->message == WM_PAINT)
        SendPaint(message->hwnd);
    else if (message->message == WM_SWIPE)
        return DispatchSwipe(*message);
    else if (message->hwnd)
        return SendMessageW(message->hwnd, message->message, message->wParam, message->lParam);
    return 0;
}

int RunMessageLoop() {
    MSG message{};
    while (GetMessageW(&message, nullptr, 0, 0)) {
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    return static_cast<int>(message.wParam);
}

DWORD GetMessagePos() {
    const Lock lock = LockScheduler();
    const POINT point = CurrentQueue().lastRead.pt;
    return MAKELONG(point.x, point.y);
}

LONG GetMessageTime() {
    const Lock lock = LockScheduler();
    return static_cast<LONG>(CurrentQueue().lastRead.time);
}

DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* objects, BOOL waitAll, DWORD milliseconds, DWORD mask) {
    if (waitAll || mask != QS_ALLINPUT) {
        SetLastError(ERROR_NOT_SUPPORTED);
        return WAIT_FAILED;
    }
    ObjectWait wait({objects, count});
    if (!wait.IsValid())
        return WAIT_FAILED;
    const Instant deadline = DeadlineAfter(milliseconds);
    Lock lock = LockScheduler();
    for (ShowPaintedPixels(lock);; wait.BlockUntil(lock, deadline, NextTimerDue({}))) {
        if (const DWORD result = wait.TryAcquire(); result != WAIT_TIMEOUT)
            return result;
        if (HasMessage({}))
            return WAIT_OBJECT_0 + count;
        if (Now() >= deadline)
            return WAIT_TIMEOUT;
    }
}

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure) {
    static UINT_PTR lastThreadTimerId = 0;
    const Lock lock = LockScheduler();
    ThreadQueue* queue = QueueFor(window);
    if (!queue)
        return 0;
    Timer* timer = FindTimer(*queue, window, id);
    if (!timer) {
        id = window ? id : ++lastThreadTimerId;
        timer = &queue->timers.emplace_back();
    }
    const std::chrono::milliseconds period(std::max(milliseconds, kShortestTimerPeriod));
    *timer = {window, id, procedure, period, Now() + period, GuestCode::GetRunning()};
    Wake(queue->waiter);
    return id ? id : 1;
}

BOOL KillTimer(HWND window, UINT_PTR id) {
    const Lock lock = LockScheduler();
    ThreadQueue* queue = QueueFor(window);
    const Timer* timer = queue ? FindTimer(*queue, window, id) : nullptr;
    if (timer)
        queue->timers.erase(queue->timers.begin() + (timer - queue->timers.data()));
    return timer != nullptr;
}
