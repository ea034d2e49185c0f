#include "platform/windows/tree/Window.h"

#include "platform/system/Errors.h"
#include "platform/windows/Controls.h"
#include "platform/windows/RoundedCorners.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/tree/Placement.h"

#include <unordered_map>

namespace Platform {
namespace {

/// Above the numbers that stand for places, such as HWND_BOTTOM.
constexpr UINT_PTR kFirstHandle = 0x10000;

std::unordered_map<HWND, std::unique_ptr<Window>>& AllWindows() {
    static auto& windows = *new std::unordered_map<HWND, std::unique_ptr<Window>>; // static objects have windows
    return windows;
}

void Forget(const Window& window) {
    ThreadQueue& queue = *window.queue;
    const HWND handle = window.handle;
    std::erase_if(queue.posted, [&](const MSG& message) { return message.hwnd == handle; });
    std::erase_if(queue.timers, [&](const Timer& timer) { return timer.window == handle; });
    for (HWND* role : {&queue.active, &queue.focus, &queue.capture, &queue.awaitsMouseLeave, &queue.frameDrag,
                       &queue.hoveredFrame, &Screen().foreground, &Screen().pointerGrab})
        if (*role == handle)
            *role = nullptr;
    if (window.frame.onDisplay)
        TheDisplay().RemoveFrame(handle);
}

bool StaysOnTop(const Window* window) {
    return window->exStyle & WS_EX_TOPMOST;
}

void RaiseOwnedWindows(HWND owner) {
    const std::vector<Window*> lowestFirst(Screen().windows.rbegin(), Screen().windows.rend());
    for (Window* window : lowestFirst)
        if (window->owner == owner)
            Restack(*window, HWND_TOP);
}

bool TakesMouse(const Window& child) {
    return child.Covers() && child.IsEnabled() &&
           (!(child.windowClass->style & kMouseTransparent) || (child.style & SS_NOTIFY));
}

/// WS_CAPTION holds the same bit.
bool HasBorderStyle(const Window& window) {
    return (window.style & WS_CAPTION) == WS_BORDER;
}

} // namespace

bool Window::HasFieldBorder() const {
    return (exStyle & WS_EX_CLIENTEDGE) || (parent && HasBorderStyle(*this) && (windowClass->style & kFieldBorder));
}

int Window::BorderWidth() const {
    const bool rounded = HasFieldBorder() || (HasBorderStyle(*this) && (exStyle & WS_EX_ROUNDED));
    return rounded ? kRoundedBorderWidth : HasBorderStyle(*this) ? 1 : 0;
}

double Window::CornerRadius() const {
    return frame.cornerRadius == 0 && (exStyle & WS_EX_ROUNDED) ? kWindowCornerRadius : frame.cornerRadius;
}

RECT Window::ClientRect() const {
    const int borders = 2 * BorderWidth();
    return frame.whole.cx ? RECT{0, 0, frame.whole.cx - borders, frame.whole.cy - borders} : ShownClientRect();
}

RECT Window::ShownClientRect() const {
    const int borders = 2 * BorderWidth();
    return MakeRect(frame.scrolled, {Width(rect) - borders - (style & WS_VSCROLL ? kScrollBarWidth : 0),
                                     Height(rect) - borders - (style & WS_HSCROLL ? kScrollBarWidth : 0)});
}

RECT Window::WholeRect() const {
    const int border = BorderWidth();
    return MakeRect({frame.scrolled.x - border, frame.scrolled.y - border}, {Width(rect), Height(rect)});
}

RECT Window::GivenRect() const {
    return frame.whole.cx ? MakeRect({rect.left, rect.top}, frame.whole) : rect;
}

ScreenState& Screen() {
    static auto& screen = *new ScreenState;
    return screen;
}

Window* LookUp(HWND handle) {
    const auto found = AllWindows().find(handle);
    return found == AllWindows().end() ? nullptr : found->second.get();
}

Window* Require(HWND handle) {
    Window* window = LookUp(handle);
    if (!window)
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return window;
}

Window& AddWindow(std::unique_ptr<Window> made) {
    static UINT_PTR nextHandle = kFirstHandle;
    Window& window = *made;
    window.handle = reinterpret_cast<HWND>(nextHandle++);
    AllWindows().emplace(window.handle, std::move(made));
    Siblings(window).push_back(&window);
    if (!window.parent)
        Restack(window, HWND_TOP);
    return window;
}

std::vector<std::unique_ptr<Window>> RemoveWindowTree(Window& window) {
    std::vector<std::unique_ptr<Window>> removed;
    while (!window.children.empty())
        std::ranges::move(RemoveWindowTree(*window.children.back()), std::back_inserter(removed));
    Forget(window);
    std::erase(Siblings(window), &window);
    removed.push_back(std::move(AllWindows().extract(window.handle).mapped()));
    return removed;
}

std::vector<Window*>& Siblings(const Window& window) {
    return window.parent ? window.parent->children : Screen().windows;
}

void Restack(Window& window, HWND insertAfter) {
    std::vector<Window*>& siblings = Siblings(window);
    std::erase(siblings, &window);
    auto place = insertAfter == HWND_BOTTOM ? siblings.end() : siblings.begin();
    if (const auto above = std::ranges::find(siblings, insertAfter, &Window::handle); above != siblings.end())
        place = above + 1;
    siblings.insert(place, &window);
    if (window.parent)
        return;
    std::ranges::stable_partition(siblings, StaysOnTop);
    if (insertAfter == HWND_TOP || insertAfter == HWND_TOPMOST)
        RaiseOwnedWindows(window.handle);
}

Window& RootOf(Window& window) {
    return window.parent ? RootOf(*window.parent) : window;
}

std::vector<HWND> HandlesOf(const std::vector<Window*>& windows) {
    std::vector<HWND> handles;
    std::ranges::transform(windows, std::back_inserter(handles), &Window::handle);
    return handles;
}

std::vector<HWND> TopLevelWindowsOf(const ThreadQueue& queue) {
    std::vector<HWND> handles;
    for (const Window* window : Screen().windows)
        if (window->queue == &queue)
            handles.push_back(window->handle);
    return handles;
}

bool IsWithin(const Window* window, const Window* ancestor) {
    return window && (window == ancestor || IsWithin(window->parent, ancestor));
}

bool IsVisibleWithAncestors(const Window& window) {
    return window.HasVisibleStyle() && (!window.parent || IsVisibleWithAncestors(*window.parent));
}

bool IsEnabledWithAncestors(const Window& window) {
    return window.IsEnabled() && (!window.parent || IsEnabledWithAncestors(*window.parent));
}

bool IsOnScreen(const Window& window) {
    return window.HasVisibleStyle() && !(window.style & WS_MINIMIZE) && (!window.parent || IsOnScreen(*window.parent));
}

POINT ScreenOrigin(const Window& window) {
    const POINT base = window.parent ? ScreenOrigin(*window.parent) : POINT{};
    return {base.x + window.ClientOffset().x, base.y + window.ClientOffset().y};
}

POINT ClientPoint(const Window& window, POINT screenPoint) {
    const POINT origin = ScreenOrigin(window);
    return {screenPoint.x - origin.x, screenPoint.y - origin.y};
}

Window* DescendantAt(Window& window, POINT point) {
    const POINT inside = ClientPoint(window, point);
    if (const RECT client = window.ShownClientRect(); !PtInRect(&client, inside))
        return &window;
    for (Window* child : window.children)
        if (TakesMouse(*child) && PtInRect(&child->rect, inside))
            return DescendantAt(*child, point);
    return &window;
}

Window* TopLevelAt(POINT point) {
    for (Window* window : Screen().windows)
        if (IsOnScreen(*window) && window->Covers() && PtInRect(&window->rect, point))
            return window;
    return nullptr;
}

void TellDisplay(Window& window, FrameRequests requests) {
    Frame& frame = window.frame;
    if (window.parent || !(frame.onDisplay || (window.HasVisibleStyle() && frame.front)))
        return;
    if (!std::exchange(frame.onDisplay, true))
        requests.move = requests.resize = requests.changeShowState = true;
    SizeLimits limits = frame.sizeLimits;
    if (frame.whole.cx)
        limits.least = {}; // it scrolls
    const FrameState state{.style = window.style,
                           .exStyle = window.exStyle,
                           .title = window.text,
                           .owner = window.owner,
                           .beneath = frame.beneath,
                           .rect = window.rect,
                           .cornerRadius = window.CornerRadius(),
                           .restoredRect = frame.restoredRect,
                           .sizeLimits = limits,
                           .cursor = window.queue->cursorLook,
                           .icon = frame.icon ? frame.icon : Screen().defaultIcon,
                           .grabsPointer = Screen().pointerGrab == window.handle,
                           .pixels = frame.front};
    TheDisplay().UpdateFrame(window.handle, state, requests);
}

} // namespace Platform
