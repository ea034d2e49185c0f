#pragma once

#include "platform/drawing/WinImage.h"

namespace Testing {

/// In 24 or 32 bits.
inline fipWinImage PlainPicture(SIZE size, COLORREF colour, unsigned bits = 24, BYTE alpha = 255) {
    fipWinImage picture(size.cx, size.cy, bits);
    for (int row = 0; row < size.cy; ++row)
        for (int x = 0; x < size.cx; ++x)
            picture.setPixelColor(x, row, {GetBValue(colour), GetGValue(colour), GetRValue(colour), alpha});
    return picture;
}

} // namespace Testing
