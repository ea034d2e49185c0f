#pragma once

#include "platform/html/boxes/Box.h"

namespace Platform::Html {

/// One thing to draw.
struct DisplayItem {
    /// Surface is the background, the borders and the picture of a box, or of its stretch on one line.
    enum class Kind : BYTE { Surface, Text, Marker };

    Kind kind;
    Box* box;
    const Box* frame;
    RECT place; ///< On the page, with nothing scrolled.
    std::wstring_view text;
    bool hasStart = true; ///< False where an inline element goes on from the line before.
    bool hasEnd = true;
    Remainder remainder{}; ///< Of a text's place.
};

using DisplayList = std::vector<DisplayItem>;

/// All that can be seen of a page whose boxes have their places, the lowest first. Drawing, hit tests and page cuts
/// all go by it. It holds until the next layout. `room` is for how many items to expect.
DisplayList MakeDisplayList(Box& root, std::size_t room);

} // namespace Platform::Html
