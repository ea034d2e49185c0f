#pragma once

#include "platform/windows/ScreenContent.h"
#include "tools/probe/drive/Script.h"

namespace Probe::Drive {

/// The top-level windows, the uppermost first.
using Screen = std::vector<ShownWindow>;

/// A place where a target shows.
struct Match {
    HWND window = nullptr; ///< The top-level one; null for a point of the desktop.
    RECT rect{};
    POINT middle{};
    WindowPart part;      ///< Has its state.
    bool isWhole = true;  ///< Not a piece of a longer text.
    bool isTitle = false; ///< Has no place in the window.
};

/// In the order in which scripts count them. Not for a point of the map, which only its window can place.
std::vector<Match> FindMatches(const Screen& screen, const Target& target);

/// The one that the target's "[N]" names. Without that the first, though not a title before its own window's text.
std::optional<Match> ChooseMatch(const std::vector<Match>& matches, const Target& target);

bool HasState(const WindowPart& part, State state);

/// What the step `texts` prints.
std::string ListTexts(const Screen& screen);

} // namespace Probe::Drive
