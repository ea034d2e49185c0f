#pragma once

#include "platform/windows/tree/Window.h"

namespace Platform {

// These need the lock held.

/// Invalidates all of a window that has just appeared or changed, and gives a top-level one pixels of its size.
void Expose(Window& window);

/// Only border and scroll bars.
void InvalidateFrame(Window& window);

/// Invalidates what a visible child covers, before it moves or disappears.
void InvalidateBeneath(Window& window);

/// The calling thread's first accepted window with an update area: parents come before their children.
HWND NextToPaint(const MessageFilter& filter);

/// Shows all that the calling thread has drawn; lets go of the lock for that.
void ShowPaintedPixels(Lock& lock);

// These take the lock themselves.

/// Sends WM_PAINT to a window of the calling thread. A window that does not paint is not asked again.
void SendPaint(HWND window);

/// Lets the calling thread's open device contexts follow their windows' new places.
void RetargetContexts();

} // namespace Platform
