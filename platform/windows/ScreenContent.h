#pragma once

// What the user can see on the screen, in words. ProgramDrive reads it. All places are on the screen.

#include "platform/drawing/Cells.h"
#include "platform/windows/WindowParts.h"

/// Letters that belong together: a caption, a line drawn in several styles, a wrapped paragraph.
struct ShownText {
    std::wstring text;       ///< A run of white space is one blank, a wrap is "\n".
    std::vector<RECT> cells; ///< One for each element of the text; empty ones for blanks and wraps.
    bool cutAtStart = false; ///< Letters before it were drawn, but can't be seen.
    bool cutAtEnd = false;
};

struct ShownPart : WindowPart {
    POINT middle{}; ///< Of the rectangle; where that is covered, of the largest piece that shows.
};

/// A top-level window, without what is clipped, painted over or covered.
struct ShownWindow {
    HWND handle = nullptr;
    RECT rect{};
    bool hasTitleBar = false;
    std::wstring title;
    std::vector<ShownText> texts; ///< From top to bottom, then from left to right.
    std::vector<ShownPart> parts; ///< The window itself and its descendants too; what lies on another comes after it.
};

/// A window's answer to WM_GETPLANE.
struct ShownPlane {
    int scale = 0;
    std::optional<POINT> place; ///< Nothing when that point doesn't show.
};
