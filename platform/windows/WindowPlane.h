#pragma once

#include "platform/Types.h"

#include <optional>

/// What a window that shows a plane with coordinates of its own, at some scale, says about it.
struct WindowPlane {
    POINT point{};              ///< The question: a point of the plane.
    std::optional<POINT> place; ///< Where it is in client coordinates, also when outside the window.
    int scale = 0;              ///< The N of 1:N.
};

/// lParam is a WindowPlane to fill in. Other windows leave it alone.
constexpr UINT WM_GETPLANE = 0x003E;
