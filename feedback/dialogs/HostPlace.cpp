#include "feedback/dialogs/HostPlace.h"

#include "platform/windows/Desktop.h"

#include <algorithm>

namespace Feedback {
namespace {

POINT FindCorner(HostPlacement placement, SIZE size, const HostSurroundings& around) {
    const auto& [screen, frame, column, isColumnLeft] = around;
    switch (placement) {
    case HostPlacement::BesideView: return {isColumnLeft ? column.right : column.left - size.cx, column.top};
    case HostPlacement::AtViewCorner:
        return {std::min(column.left, frame.right - size.cx), std::min(column.top, frame.bottom - size.cy)};
    default: return {(frame.left + frame.right - size.cx) / 2, (frame.top + frame.bottom - size.cy) / 2};
    }
}

} // namespace

RECT RectAt(POINT corner, SIZE size) {
    return {corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
}

RECT FindHostPlace(HostPlacement placement, SIZE size, const HostSurroundings& around) {
    return MoveInto(around.screen, RectAt(FindCorner(placement, size, around), size));
}

RECT FindHostPlaceBeside(const RECT& area, HostPlacement placement, SIZE size, const HostSurroundings& around) {
    const RECT usual = FindHostPlace(placement, size, around);
    for (const POINT corner : {POINT{usual.left, usual.top},
                               {area.left - size.cx, usual.top},
                               {area.right, usual.top},
                               {usual.left, area.bottom},
                               {usual.left, area.top - size.cy}}) {
        const RECT place = MoveInto(around.screen, RectAt(corner, size));
        if (RECT covered{}; !IntersectRect(&covered, &area, &place))
            return place;
    }
    return usual;
}

} // namespace Feedback
