#pragma once

#include "platform/MulDiv.h"
#include "platform/Rect.h"

// The same place of another rectangle, as of the page on paper and of its picture in the preview.

inline POINT Carried(POINT point, const RECT& from, const RECT& to) {
    return {to.left + MulDiv(point.x - from.left, Width(to), Width(from)),
            to.top + MulDiv(point.y - from.top, Height(to), Height(from))};
}

inline RECT Carried(const RECT& rect, const RECT& from, const RECT& to) {
    const POINT corner = Carried(POINT{rect.left, rect.top}, from, to);
    const POINT opposite = Carried(POINT{rect.right, rect.bottom}, from, to);
    return {corner.x, corner.y, opposite.x, opposite.y};
}
