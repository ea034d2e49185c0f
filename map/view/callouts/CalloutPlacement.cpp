#include "map/view/callouts/CalloutPlacement.h"

#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/Rect.h"

namespace jqMap {
namespace {

constexpr int kTailLength = 23;
constexpr int kLeftOfAnchor = 65;
constexpr int kWindowMargin = 10; ///< keeps the buttons off the border where the map pans

/// What is too long begins where the range does.
int StartWithin(int start, int length, int low, int high) {
    return std::max(std::min(start, high - length), low);
}

POINT ChooseCorner(SIZE box, POINT anchor, const RECT& area) {
    const int x = StartWithin(anchor.x - std::min(kLeftOfAnchor, box.cx / 3), box.cx, area.left, area.right);
    const int y = StartWithin(anchor.y - box.cy / 2, box.cy, area.top, area.bottom);
    if (const int above = anchor.y - kTailLength - box.cy; above >= area.top)
        return {x, above};
    if (const int below = anchor.y + kTailLength; below + box.cy <= area.bottom)
        return {x, below};
    const bool right = area.right - anchor.x >= anchor.x - area.left;
    const int beside = right ? anchor.x + kTailLength : anchor.x - kTailLength - box.cx;
    return {StartWithin(beside, box.cx, area.left, area.right), y};
}

} // namespace

void PlaceBesideAnchor(JQCallout& callout, const RECT& freeArea) {
    callout.SetContentRect(callout.GetContentRect());
    const RECT box = callout.GetOuterRect();
    const POINT corner =
        ChooseCorner({Width(box), Height(box)}, callout.GetAnchorPixel(), Grown(freeArea, -kWindowMargin));
    callout.MoveBy(corner.x - box.left, corner.y - box.top, false);
    callout.SetPlaced(true);
}

} // namespace jqMap
