#include "platform/windows/queue/InputReader.h"

#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/tree/Focus.h"
#include "platform/windows/tree/Painting.h"
#include "platform/windows/tree/Window.h"

namespace Platform {
namespace {

DWORD lastInputTime = 0;

constexpr UINT kDoubleClickOffset = WM_LBUTTONDBLCLK - WM_LBUTTONDOWN;
constexpr UINT kReleaseOffset = WM_LBUTTONUP - WM_LBUTTONDOWN;

/// How many pixels of a touchpad's make a notch of the wheel: 5 to 7 mm.
constexpr int kSwipeInNotch = 350;
/// After a longer one, another swipe begins.
constexpr DWORD kLongestRest = 500;

/// From the messages for border and scroll bars to those for the client area.
constexpr UINT kClientOffset = WM_MOUSEMOVE - WM_NCMOUSEMOVE;

// lParam of key messages
constexpr LPARAM kOneRepeat = 1;
constexpr LPARAM kAltContext = LPARAM{1} << 29;
constexpr LPARAM kWasDown = LPARAM{1} << 30;
constexpr LPARAM kReleased = LPARAM{1} << 31;

constexpr std::pair<int, UINT> kHeldBits[] = {{VK_LBUTTON, MK_LBUTTON}, {VK_RBUTTON, MK_RBUTTON},
                                              {VK_MBUTTON, MK_MBUTTON}, {VK_SHIFT, MK_SHIFT},
                                              {VK_CONTROL, MK_CONTROL}, {VK_MENU, kAltHeld}};

bool IsKeyMessage(UINT message) {
    return message >= WM_KEYFIRST && message <= WM_KEYLAST;
}

bool IsFrameMessage(UINT message) {
    return message >= WM_NCMOUSEMOVE && message <= WM_NCMBUTTONDBLCLK;
}

bool IsPress(UINT message) {
    return message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN;
}

bool IsRepeated(const MSG& first, const MSG& second) {
    return first.message == second.message && second.time - first.time < GetDoubleClickTime() &&
           IsSamePlace(first.pt, second.pt);
}

/// Who clicks twice on what closes its window at the first click, as on "Cancel", or opens another above it, means
/// nothing that lies there then.
bool MeetsAnotherWindow(const InputEvent& event) {
    static UINT release = 0; // of the button whose last press did
    if (!IsPress(event.message))
        return event.message == release;

    MSG& last = Screen().lastPress;
    const MSG press{event.window, event.message, 0, 0, event.time, *event.point};
    const bool isAnother = last.hwnd && last.hwnd != event.window;
    release = isAnother && IsRepeated(last, press) ? event.message + kReleaseOffset : 0;
    if (release != 0)
        return true;

    // A press beside a menu closes that too, but is often followed by one that means what lies there.
    const Window& window = *LookUp(event.window);
    const RECT whole = window.WholeRect();
    last = PtInRect(&whole, ClientPoint(window, press.pt)) ? press : MSG{};
    return false;
}

/// A far or busy screen may still show a list that has closed. Who clicks there means nothing below it, and the click
/// must not take the keyboard from a field.
Window* HoveredWindow(const InputEvent& event) {
    Window* root = LookUp(event.window);
    return root && IsOnScreen(*root) && root->IsEnabled()
               ? DescendantAt(*root, event.fingerStart.value_or(*event.point))
               : nullptr;
}

bool IsOnFrame(const Window& window, POINT screenPoint) {
    const POINT point = ClientPoint(window, screenPoint);
    const RECT whole = window.WholeRect();
    const RECT client = window.ShownClientRect();
    return PtInRect(&whole, point) && !PtInRect(&client, point);
}

MSG MouseMessage(const ThreadQueue& queue, const InputEvent& event) {
    const HWND holder = queue.frameDrag ? queue.frameDrag : queue.capture;
    const Window* target = holder ? LookUp(holder) : HoveredWindow(event);
    if (!target)
        return {};
    const bool wheel = IsWheelOrSwipe(event.message);
    const POINT point = event.fingerStart.value_or(*event.point);
    if (!wheel && (queue.frameDrag || (!holder && IsOnFrame(*target, point))))
        return {target->handle, event.message - kClientOffset, HTBORDER, MAKELPARAM(point.x, point.y), event.time,
                point};

    const POINT origin = wheel ? POINT{} : ScreenOrigin(*target);
    MSG message{target->handle,
                event.message,
                MAKEWPARAM(event.held & ~kAltHeld, wheel ? event.code : 0),
                MAKELPARAM(point.x - origin.x, point.y - origin.y),
                event.time,
                *event.point};
    if (IsPress(event.message) && (target->windowClass->style & CS_DBLCLKS) && queue.lastPress.hwnd == message.hwnd &&
        IsRepeated(queue.lastPress, message))
        message.message += kDoubleClickOffset;
    return message;
}

MSG LeaveMessage(const ThreadQueue& queue, const InputEvent& event) {
    if (!IsWithin(LookUp(queue.awaitsMouseLeave), LookUp(event.window)))
        return {};
    return {queue.awaitsMouseLeave, WM_MOUSELEAVE, 0, 0, event.time, *event.point};
}

/// Without a window manager, keys may come to a window that was never told that it is active.
HWND KeyTarget(const ThreadQueue& queue, const InputEvent& event) {
    if (queue.focus)
        return IsEnabledWithAncestors(*LookUp(queue.focus)) ? queue.focus : nullptr;
    const Window* root = LookUp(event.window);
    return root && root->IsEnabled() ? RememberedFocus(*root) : nullptr;
}

MSG KeyMessage(const ThreadQueue& queue, const InputEvent& event) {
    MSG message{
        KeyTarget(queue, event), event.message, static_cast<WPARAM>(event.code), kOneRepeat, event.time, *event.point};
    if (event.message == WM_CHAR)
        return message;
    const bool released = event.message == WM_KEYUP;
    if (((event.held & kAltHeld) || event.code == VK_MENU) && !(event.held & MK_CONTROL))
        message.message = released ? WM_SYSKEYUP : WM_SYSKEYDOWN;
    message.lParam |= (event.held & kAltHeld ? kAltContext : 0) | (released ? kReleased : 0) |
                      (released || queue.keysDown[static_cast<BYTE>(event.code)] ? kWasDown : 0);
    return message;
}

/// Its window is null when nobody gets the event.
MSG MessageFor(const ThreadQueue& queue, const InputEvent& event) {
    if (IsKeyMessage(event.message))
        return KeyMessage(queue, event);
    return event.message == WM_MOUSELEAVE ? LeaveMessage(queue, event) : MouseMessage(queue, event);
}

void NoteKeys(ThreadQueue& queue, const InputEvent& event) {
    if (event.message == WM_KEYDOWN || event.message == WM_KEYUP) {
        queue.keysDown[static_cast<BYTE>(event.code)] = event.message == WM_KEYDOWN;
        queue.typedText = event.text;
    }
    for (const auto& [key, bit] : kHeldBits)
        queue.keysDown[key] = event.held & bit;
}

void NoteHoveredFrame(ThreadQueue& queue, HWND hovered) {
    const HWND before = std::exchange(queue.hoveredFrame, hovered);
    for (const HWND handle : {before, hovered})
        if (Window* window = LookUp(handle); window && before != hovered)
            InvalidateFrame(*window);
}

void NoteMouse(ThreadQueue& queue, const InputEvent& event, const MSG& message) {
    const bool onFrame = IsFrameMessage(message.message);
    NoteHoveredFrame(queue, onFrame ? message.hwnd : nullptr);
    if (IsPress(event.message))
        queue.lastPress = IsPress(message.message) ? message : MSG{};
    if (queue.awaitsMouseLeave && (queue.awaitsMouseLeave != message.hwnd || onFrame))
        Post(queue, StampMessage(std::exchange(queue.awaitsMouseLeave, nullptr), WM_MOUSELEAVE));
    if (message.message == WM_MOUSELEAVE)
        queue.awaitsMouseLeave = nullptr;
}

void NoteRestingPointer(ThreadQueue& queue, const InputEvent& event) {
    std::optional<POINT>& place = queue.restingPointer;
    if (IsKeyMessage(event.message) ? !(event.held & kAnyButton) : place && event.enters)
        place = event.point;
    else if (place && (IsPress(event.message) || !IsSamePlace(*place, *event.point)))
        place.reset();
}

/// Whether it only tells that a menu or a list lies where the pointer rests. A release there is that of the press which
/// has opened it.
bool ComesFromRestingPointer(const ThreadQueue& queue, const InputEvent& event, const MSG& message) {
    Window* window = LookUp(message.hwnd);
    return queue.restingPointer && window && (RootOf(*window).exStyle & WS_EX_NOACTIVATE) &&
           (event.message == WM_MOUSEMOVE || IsPress(event.message - kReleaseOffset));
}

/// What goes before a mouse message unless the mouse is captured.
void AnnounceMouse(const InputEvent& event, MSG& message) {
    const HWND target = message.hwnd;
    int part = HTCLIENT;
    if (IsFrameMessage(message.message))
        message.wParam = part = static_cast<int>(CallProcedure(target, WM_NCHITTEST, 0, message.lParam));
    const LPARAM hit = MAKELPARAM(part, event.message);
    const auto root = reinterpret_cast<WPARAM>(event.window);
    if (IsPress(event.message) && CallProcedure(target, WM_MOUSEACTIVATE, root, hit) != MA_NOACTIVATE &&
        GetForegroundWindow() != event.window)
        Activate(event.window);
    CallProcedure(target, WM_SETCURSOR, reinterpret_cast<WPARAM>(target), hit);
}

void Consume(Lock& lock, const InputEvent& event, MSG& message) {
    ThreadQueue& queue = CurrentQueue();
    NoteKeys(queue, event);
    NoteRestingPointer(queue, event);
    if (IsKeyMessage(event.message))
        return;
    const bool rests = ComesFromRestingPointer(queue, event, message);
    NoteMouse(queue, event, message);
    if (!queue.capture && !queue.frameDrag && event.message != WM_MOUSELEAVE && !IsWheelOrSwipe(event.message)) {
        queue.lastRead = message;
        lock.unlock();
        AnnounceMouse(event, message);
        lock.lock();
    }
    if (rests)
        message.message = WM_NULL;
}

/// Makes a mouse's event of that of a finger which drags.
void FollowFinger(ThreadQueue& queue, InputEvent& event) {
    if (!event.fingerStart || event.window != queue.draggedByFinger)
        return;
    const bool ends = !(event.held & MK_LBUTTON);
    event.message = ends ? WM_LBUTTONUP : WM_MOUSEMOVE;
    if (ends)
        queue.draggedByFinger = nullptr;
    event.fingerStart.reset();
}

/// Of the mouse's way only the end counts, and a key that is held while others are asked counts once.
bool ReplacesLast(const ThreadQueue& queue, const InputEvent& event) {
    const InputEvent& last = queue.input.back();
    const bool isHeldKey = queue.waitsForOthers && event.message == WM_KEYDOWN && event.code == last.code;
    const bool isWay = event.message == WM_MOUSEMOVE && event.enters == last.enters;
    return event.message == last.message && (isWay || isHeldKey);
}

std::deque<InputEvent>::iterator EndOfReadable(ThreadQueue& queue) {
    return queue.waitsForOthers ? std::ranges::find_if(queue.input, BeginsAction) : queue.input.end();
}

/// Drops the events before it that nobody gets.
std::deque<InputEvent>::iterator FindAccepted(ThreadQueue& queue, const MessageFilter& filter) {
    while (queue.input.begin() != EndOfReadable(queue) && !MessageFor(queue, queue.input.front()).hwnd) {
        NoteKeys(queue, queue.input.front());
        NoteHoveredFrame(queue, nullptr);
        if (queue.input.front().message == WM_MOUSEMOVE)
            ShowArrow(queue);
        queue.input.pop_front();
    }
    const auto end = EndOfReadable(queue);
    const auto found = std::find_if(queue.input.begin(), end, [&](const InputEvent& event) {
        const MSG message = MessageFor(queue, event);
        return message.hwnd && filter.Accepts(message.hwnd, message.message);
    });
    return found == end ? queue.input.end() : found;
}

} // namespace

std::optional<MSG> ReadInput(Lock& lock, const MessageFilter& filter, bool remove) {
    ThreadQueue& queue = CurrentQueue();
    const auto found = FindAccepted(queue, filter);
    if (found == queue.input.end())
        return std::nullopt;
    const InputEvent event = *found;
    MSG message = MessageFor(queue, event);
    if (remove) {
        queue.input.erase(found);
        Consume(lock, event, message);
    }
    return message;
}

bool IsSamePlace(POINT first, POINT second) {
    return std::abs(second.x - first.x) * 2 <= GetSystemMetrics(SM_CXDOUBLECLK) &&
           std::abs(second.y - first.y) * 2 <= GetSystemMetrics(SM_CYDOUBLECLK);
}

bool BeginsAction(const InputEvent& event) {
    if (event.message == WM_KEYDOWN)
        return event.code != kForeignKey && ModifierOfKey(event.code) == 0;
    constexpr UINT kActions[] = {WM_CHAR, WM_LBUTTONDOWN, WM_RBUTTONDOWN, WM_MBUTTONDOWN, WM_MOUSEWHEEL, WM_SWIPE};
    return std::ranges::count(kActions, event.message) != 0;
}

bool HasInput(const MessageFilter& filter) {
    ThreadQueue& queue = CurrentQueue();
    const auto found = FindAccepted(queue, filter);
    return found != queue.input.end();
}

void OnUnusedSwipe(const MSG& swipe) {
    InputEvent event{.message = WM_LBUTTONDOWN,
                     .window = GetAncestor(swipe.hwnd, GA_ROOT),
                     .held = LOWORD(swipe.wParam),
                     .point = PointFromLParam(swipe.lParam),
                     .time = swipe.time};
    Lock lock = LockScheduler();
    ThreadQueue& queue = CurrentQueue();
    if (event.held & MK_LBUTTON) {
        queue.draggedByFinger = event.window;
        for (InputEvent& later : queue.input)
            FollowFinger(queue, later);
        queue.input.push_front({WM_MOUSEMOVE, event.window, event.held, 0, swipe.pt, {}, swipe.time});
        queue.input.push_front(event);
        return;
    }

    const int delta = GET_WHEEL_DELTA_WPARAM(swipe.wParam);
    const bool goesOn = swipe.time - std::exchange(queue.lastSwipe, swipe.time) < kLongestRest;
    queue.swiped = goesOn && (delta < 0) == (queue.swiped < 0) ? queue.swiped + delta : delta;
    const int notches = std::exchange(queue.swiped, queue.swiped % kSwipeInNotch) / kSwipeInNotch;
    lock.unlock();
    event.message = WM_MOUSEWHEEL;
    event.code = notches < 0 ? -WHEEL_DELTA : WHEEL_DELTA;
    for (int notch = 0; notch < std::abs(notches); ++notch)
        ReportInput(event);
}

UINT ModifierOfKey(int key) {
    const auto found = std::ranges::find(kHeldBits, key, &std::pair<int, UINT>::first);
    return found == std::end(kHeldBits) ? 0 : found->second;
}

DWORD LastInputTime() {
    return lastInputTime;
}

void ReportInput(InputEvent event) {
    if (IsPress(event.message) || event.message == WM_KEYDOWN)
        ReportCall(); // perhaps on a popup, which doesn't take the keyboard
    const Lock lock = LockScheduler();
    event.point = Screen().pointer = event.point.value_or(Screen().pointer);
    event.time = lastInputTime = GetTickCount();
    const Window* window = LookUp(event.window);
    if (!window || MeetsAnotherWindow(event))
        return;
    ThreadQueue& queue = *window->queue;
    if (event.message == WM_SWIPE && !event.fingerStart)
        event.held = WithHeld(event.held, MK_LBUTTON, false); // which would make it a finger's
    FollowFinger(queue, event);
    if (!queue.input.empty() && ReplacesLast(queue, event))
        queue.input.pop_back();
    if (queue.waitsForOthers && BeginsAction(event))
        Post(queue, StampMessage(nullptr, WM_NULL)); // what is held back doesn't wake the loop
    queue.input.push_back(std::move(event));
    Wake(queue.waiter);
}

} // namespace Platform
