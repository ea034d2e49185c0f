#pragma once

#include "platform/windows/MessageCodes.h"

/// Two fingers on a touchpad, or one on the screen, push what lies under them. Like WM_MOUSEWHEEL, but its delta is in
/// pixels. Who can scroll moves its content by them and answers TRUE, also at its end. Where neither the window nor a
/// parent does, the touchpad turns the wheel by whole notches instead, and the finger drags like a mouse: so what goes
/// in steps, and plug-ins, need to know nothing of this.
constexpr UINT WM_SWIPE = 0x0119;

/// Both have a point on the screen.
constexpr bool IsWheelOrSwipe(UINT message) {
    return message == WM_MOUSEWHEEL || message == WM_SWIPE;
}
