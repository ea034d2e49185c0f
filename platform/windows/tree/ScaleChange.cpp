#include "platform/MulDiv.h"
#include "platform/drawing/Internal.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/tree/Painting.h"
#include "platform/windows/tree/Placement.h"

using namespace Platform;

namespace {

const Window& FirstOwner(const Window& window) {
    const Window* owner = LookUp(window.owner);
    return owner ? FirstOwner(*owner) : window;
}

/// A window moves as far as the one that it belongs to, so that a menu stays at its button.
RECT PlaceAfter(const Window& window, SIZE screenBefore, SIZE screen) {
    const Window& first = FirstOwner(window);
    if (screen == screenBefore || (window.style & WS_MAXIMIZE))
        return window.GivenRect();
    RECT place = first.GivenRect();
    OffsetRect(&place, MulDiv(place.left, screen.cx, screenBefore.cx) - place.left,
               MulDiv(place.top, screen.cy, screenBefore.cy) - place.top);
    place = first.style & WS_MAXIMIZE ? first.rect : FitOnScreen(place, first.style);
    if (&first == &window)
        return place;
    RECT own = window.GivenRect();
    OffsetRect(&own, place.left - first.rect.left, place.top - first.rect.top);
    return FitOnScreen(own, window.style);
}

/// The size has to change first: the desktop would tell of a mere move with the old one, in new units. It alone places
/// a maximised window, and may have done so already.
void FollowScale(HWND handle, const RECT& place) {
    bool isMaximised = false;
    ChangeWindow(handle, [&](Window& window) {
        Expose(window);
        isMaximised = window.style & WS_MAXIMIZE;
        if (!isMaximised)
            TellDisplay(window, {.move = true, .resize = true});
    });
    if (!isMaximised)
        MoveWindow(handle, place.left, place.top, Width(place), Height(place), FALSE);
    RetargetContexts();
}

} // namespace

void Platform::ReportFineness(Fineness fineness, SIZE screenBefore) {
    const SIZE screen = TheDisplay().ScreenSize();
    SetScreenFineness(fineness);
    SetScreenSize(screen);
    const Lock lock = LockScheduler();
    for (const Window* root : Screen().windows)
        PostCall(*root->queue, [handle = root->handle, place = PlaceAfter(*root, screenBefore, screen)] {
            FollowScale(handle, place);
        });
}
