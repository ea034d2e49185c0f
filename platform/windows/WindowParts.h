#pragma once

#include "platform/Types.h"

#include <optional>
#include <string>
#include <vector>

// How a window tells what it consists of, for those who cannot look at it: scripts that play the user. Texts are no
// part of the answer; they are known from being drawn.

/// Something in a window that has a name or a state: a ribbon control, a menu item, a row with a check box, a link.
struct WindowPart {
    RECT rect{};           ///< Client coordinates: as much of it as is not scrolled away. Empty when it doesn't show.
    std::wstring tag;      ///< Of a command, tab, group or page.
    std::optional<int> id; ///< Of a control or command.
    std::wstring link;     ///< An HTML element's href.
    std::wstring anchor;   ///< An HTML element's id.
    bool enabled = true;
    std::optional<bool> checked; ///< Nothing for what can be neither checked, pressed in nor selected.
    bool focused = false;        ///< Keys go to this part now.
};

/// A part that lies inside another comes after it. A text has the state of the last part that holds its middle.
using WindowParts = std::vector<WindowPart>;

/// The window appends its parts to PartsOf(lParam), and changes nothing. Each child window already counts as a part,
/// with its id and whether it is enabled and has the focus; to say more about itself, as a check box or a tagged page
/// does, it appends a part with its whole client rectangle, of which `tag` and `checked` are added to that.
constexpr UINT WM_GETPARTS = 0x003D;

inline WindowParts& PartsOf(LPARAM lParam) {
    return *reinterpret_cast<WindowParts*>(lParam);
}
