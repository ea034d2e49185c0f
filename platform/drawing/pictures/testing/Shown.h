#pragma once

#include "platform/drawing/pictures/Formats.h"

namespace Testing {

inline Platform::FileBytes BytesOf(const std::string& file) {
    return {reinterpret_cast<const BYTE*>(file.data()), file.size()};
}

/// Rows from the top: the first letters of the eight full colours (K is black), or a point where it is clear. Of a
/// picture in squares of that size, a letter for each.
inline std::string Shown(const fipWinImage& picture, unsigned square = 1) {
    std::string text;
    for (unsigned row = picture.getHeight() / square; row-- > 0;) {
        for (unsigned x = 0; x < picture.getWidth(); x += square) {
            const RGBQUAD colour = picture.getPixelColor(x, row * square);
            const int full = colour.rgbRed / 128 * 4 + colour.rgbGreen / 128 * 2 + colour.rgbBlue / 128;
            text += colour.rgbReserved == 0 ? '.' : "KBGCRMYW"[full];
        }
        text += row > 0 ? "/" : "";
    }
    return text;
}

} // namespace Testing
