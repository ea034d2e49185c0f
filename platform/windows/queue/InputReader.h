#pragma once

#include "platform/windows/queue/ThreadQueue.h"

namespace Platform {

/// The calling thread's first accepted input, as the message that it makes now. Needs the lock, and lets go of it
/// while a removed mouse message activates its window and sets the cursor.
std::optional<MSG> ReadInput(Lock& lock, const MessageFilter& filter, bool remove);

/// When any came last for a window of this program; 0 before the first. Needs the lock.
DWORD LastInputTime();

/// Whether the user begins something with it: the press of a key or button, a character, or a turn of the wheel. Shift
/// and its like begin nothing, for they also switch the layout or the program.
bool BeginsAction(const InputEvent& event);

/// Whether a hand that doesn't mean to move may have come from one point to the other.
bool IsSamePlace(POINT first, POINT second);

/// What no window has scrolled by becomes the wheel's or the mouse's.
void OnUnusedSwipe(const MSG& swipe);

/// Needs the lock.
bool HasInput(const MessageFilter& filter);

} // namespace Platform
