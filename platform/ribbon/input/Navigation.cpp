#include "platform/ribbon/input/Navigation.h"

#include "platform/windows/Input.h"

namespace Platform::Ribbon {
namespace {

/// Turned so that the key's direction is to the right.
RECT Turned(const RECT& rect, UINT arrowKey) {
    switch (arrowKey) {
    case VK_LEFT: return {-rect.right, rect.top, -rect.left, rect.bottom};
    case VK_DOWN: return {rect.top, rect.left, rect.bottom, rect.right};
    case VK_UP: return {-rect.bottom, rect.left, -rect.top, rect.right};
    default: return rect;
    }
}

} // namespace

bool CanSelect(const CXTPControl& control) {
    return control.IsEnabled() && control.GetKind() != ControlKind::Label && !(control.GetFlags() & xtpFlagSkipFocus);
}

CXTPControl* FindNeighbour(const CXTPControl& from, std::span<CXTPControl* const> candidates, UINT arrowKey) {
    const RECT start = Turned(from.GetRect(), arrowKey);
    const bool sideways = arrowKey == VK_LEFT || arrowKey == VK_RIGHT;

    CXTPControl* nearest = nullptr;
    std::pair<int, int> leastDistance;
    for (CXTPControl* candidate : candidates) {
        const RECT rect = Turned(candidate->GetRect(), arrowKey);
        const int ahead = rect.left - start.right;
        const int aside = std::max({rect.top - start.bottom + 1, start.top - rect.bottom + 1, 0});
        if (ahead < 0 || (sideways && aside > 0))
            continue;

        if (const std::pair distance{aside, ahead}; !nearest || distance < leastDistance) {
            nearest = candidate;
            leastDistance = distance;
        }
    }
    return nearest;
}

} // namespace Platform::Ribbon
