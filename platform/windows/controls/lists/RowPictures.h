#pragma once

#include "platform/drawing/ImageList.h"
#include "platform/windows/Controls.h"
#include "platform/windows/controls/Look.h"

#include <optional>

namespace Platform {

// The numbers of state pictures in a tree or list view.
constexpr UINT kUncheckedPicture = 1;
constexpr UINT kCheckedPicture = 2;

/// What a check box takes of a row's width.
constexpr int kCheckBoxRoom = 20;

constexpr UINT StatePictureOf(UINT state) {
    return (state & INDEXTOSTATEIMAGEMASK(0xF)) / INDEXTOSTATEIMAGEMASK(1);
}

constexpr std::optional<bool> CheckOf(UINT state) {
    return StatePictureOf(state) ? std::optional(StatePictureOf(state) == kCheckedPicture) : std::nullopt;
}

constexpr UINT WithStateBits(UINT state, UINT bits, UINT mask) {
    return (state & ~mask) | (bits & mask);
}

/// What a picture of the list takes of a row, with its margins; nothing for a null list.
inline SIZE PictureRoom(HIMAGELIST list) {
    SIZE size{};
    return list && ImageList_GetIconSize(list, &size.cx, &size.cy) ? SIZE{size.cx + 4, size.cy + 2} : SIZE{};
}

inline void PaintPicture(HDC dc, HIMAGELIST list, int index, POINT centre) {
    SIZE size{};
    if (list && ImageList_GetIconSize(list, &size.cx, &size.cy))
        ImageList_Draw(list, index, dc, centre.x - size.cx / 2, centre.y - size.cy / 2, ILD_TRANSPARENT);
}

} // namespace Platform
