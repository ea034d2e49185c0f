#pragma once

// The window tree, guarded by the scheduler's lock. A Window may be gone as soon as the lock is let go, unless the
// caller is its own thread and has called no window procedure since.

#include "platform/drawing/raster/Region.h"
#include "platform/drawing/raster/Surface.h"
#include "platform/system/Errors.h"
#include "platform/windows/Windows.h"
#include "platform/windows/queue/ThreadQueue.h"

class WindowObject;

namespace Platform {

class Control;
class GuestCode;
struct FrameBars;

// Class styles of the layer's own controls
constexpr UINT kMouseTransparent = 0x80000000; ///< Without SS_NOTIFY, the mouse goes to the window beneath.
constexpr UINT kFieldBorder = 0x40000000;      ///< A child's WS_BORDER means WS_EX_CLIENTEDGE.

constexpr int kScrollBarWidth = 10;

constexpr DWORD kShowStateBits = WS_MINIMIZE | WS_MAXIMIZE;

struct WindowClass {
    std::wstring name;
    UINT style;
    WNDPROC procedure;
    HCURSOR cursor;
    HBRUSH background;
};

/// What only top-level windows have.
struct Frame {
    std::shared_ptr<Surface> back;      ///< Painted by the window's thread alone.
    std::shared_ptr<FrontBuffer> front; ///< Null until the window is first shown.
    Region unshown;                     ///< Painted, but not yet in the front buffer.
    double cornerRadius = 0;            ///< From SetCornerRadius.
    RECT restoredRect{};
    SizeLimits sizeLimits;
    SIZE given{};     ///< A dialog's size as the program wants it, whatever the desktop makes of that.
    SIZE whole{};     ///< Of a dialog that shows only a part of itself; else empty.
    POINT scrolled{}; ///< The point of its client area that shows at the upper left.
    std::shared_ptr<const IconPicture> icon;
    HWND lastFocus = nullptr;
    HWND beneath = nullptr; ///< See FrameState.
    bool onDisplay = false;
    bool hiddenWithOwner = false;
    std::optional<RECT> reportedRect; ///< By the display, and not yet taken over.
    std::optional<DWORD> reportedShowState;
};

struct Window {
    HWND handle = nullptr;
    const WindowClass* windowClass = nullptr;
    WNDPROC procedure = nullptr;
    std::shared_ptr<GuestCode> guest; ///< Whose code has made it; null for the program's own.
    ThreadQueue* queue = nullptr;
    DWORD style = 0;
    DWORD exStyle = 0;
    std::wstring text;
    RECT rect{}; ///< In the parent; on the screen without one.
    Window* parent = nullptr;
    HWND owner = nullptr;
    std::vector<Window*> children; ///< The uppermost first.
    bool messageOnly = false;
    bool beingDestroyed = false;

    /// How many DisabledWindows hold it. What EnableWindow sets meanwhile is only its style: the window can be used
    /// when that allows it and nobody holds it any more.
    int timesHeld = 0;

    LONG_PTR id = 0;
    LONG_PTR userData = 0;
    WindowObject* object = nullptr;  ///< The one that has subclassed it last.
    std::shared_ptr<FrameBars> bars; ///< Null until they are needed.
    std::shared_ptr<Control> control;

    Region update; ///< In client coordinates; it may reach into border and scroll bars.
    bool needsErase = false;
    bool awaitsBeginPaint = false;
    Frame frame;

    bool HasFieldBorder() const;
    int BorderWidth() const;
    double CornerRadius() const;
    RECT ClientRect() const;
    /// All of it, but for a dialog that is larger than the screen has room for.
    RECT ShownClientRect() const;

    /// What shows, with border and scroll bars, in client coordinates.
    RECT WholeRect() const;

    /// `rect`, or of such a dialog what the program has made of it.
    RECT GivenRect() const;

    /// Where the client area begins in the coordinates of `rect`.
    POINT ClientOffset() const {
        return {rect.left + BorderWidth() - frame.scrolled.x, rect.top + BorderWidth() - frame.scrolled.y};
    }

    /// Whether what lies beneath its rectangle is out of sight.
    bool Covers() const { return HasVisibleStyle() && !(exStyle & WS_EX_TRANSPARENT); }

    bool IsEnabled() const { return !(style & WS_DISABLED) && timesHeld == 0; }
    bool HasVisibleStyle() const { return (style & WS_VISIBLE) && !messageOnly; }
};

/// What all threads share.
struct ScreenState {
    std::vector<Window*> windows; ///< The top-level ones, the uppermost first.
    POINT pointer{};
    std::shared_ptr<const IconPicture> defaultIcon;
    HWND foreground = nullptr;
    HWND pointerGrab = nullptr; ///< Gets the mouse wherever it is.
    MSG lastPress{};            ///< Of a button on a top-level window.
    bool driven = false;        ///< A test drive plays the user.
};

// Everything below needs the lock held.

ScreenState& Screen();

/// Null when the window does not exist. Require also sets the last error then.
Window* LookUp(HWND handle);
Window* Require(HWND handle);

/// Gives the window a handle that was never used before, and a place: uppermost on the screen, lowest in a parent.
Window& AddWindow(std::unique_ptr<Window> window);

/// Takes the window and its descendants out of the tree and the queue. Destroy them after letting go of the lock.
[[nodiscard]] std::vector<std::unique_ptr<Window>> RemoveWindowTree(Window& window);

std::vector<Window*>& Siblings(const Window& window);

/// Puts the window before or, for HWND_BOTTOM or a sibling, behind others. Owned windows stay above their owner.
void Restack(Window& window, HWND insertAfter);

Window& RootOf(Window& window);
std::vector<HWND> HandlesOf(const std::vector<Window*>& windows);
std::vector<HWND> TopLevelWindowsOf(const ThreadQueue& queue);

/// Whether it is the ancestor or lies below it; false when either is null.
bool IsWithin(const Window* window, const Window* ancestor);
bool IsVisibleWithAncestors(const Window& window);
bool IsEnabledWithAncestors(const Window& window);

/// Visible, and not in a minimised window.
bool IsOnScreen(const Window& window);

/// Of the client area.
POINT ScreenOrigin(const Window& window);
POINT ClientPoint(const Window& window, POINT screenPoint);

/// The deepest window that takes the mouse at a screen point; at least the window itself.
Window* DescendantAt(Window& window, POINT point);
Window* TopLevelAt(POINT point);

/// Brings the display up to date with a top-level window, unless that was never shown.
void TellDisplay(Window& window, FrameRequests requests = {});

/// For a mouse over a window that does not answer it.
void ShowArrow(ThreadQueue& queue);

/// Takes the lock, and answers what `ask` says of the window; a default value when the window does not exist.
template <class Ask>
auto AskWindow(HWND handle, Ask ask) {
    const Lock lock = LockScheduler();
    Window* window = Require(handle);
    return window ? ask(*window) : decltype(ask(*window)){};
}

/// Takes the lock, and lets `change` work on the window; false when that does not exist.
template <class Change>
bool ChangeWindow(HWND handle, Change change) {
    return AskWindow(handle, [&](Window& window) {
        change(window);
        return true;
    });
}

} // namespace Platform
