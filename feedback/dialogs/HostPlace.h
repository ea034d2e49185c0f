#pragma once

#include "platform/Types.h"

// Where a feedback dialog stands, in pixels of the screen.

namespace Feedback {

/// Where a dialog without a start position opens.
enum class HostPlacement {
    Centered = 0,     ///< over the frame
    BesideView = 1,   ///< at the map's side of the directory's column
    AtViewCorner = 2, ///< over the column, as far as the frame has room
};

/// What the place depends on.
struct HostSurroundings {
    RECT screen; ///< without the desktop's bars
    RECT frame;
    RECT column; ///< the directory's
    bool isColumnLeft;
};

RECT RectAt(POINT corner, SIZE size);

/// Always wholly on the screen, if it has the room.
RECT FindHostPlace(HostPlacement placement, SIZE size, const HostSurroundings& around);
/// The same, or else the first place on the screen that leaves the area uncovered.
RECT FindHostPlaceBeside(const RECT& area, HostPlacement placement, SIZE size, const HostSurroundings& around);

} // namespace Feedback
