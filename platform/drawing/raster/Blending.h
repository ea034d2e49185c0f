#pragma once

#include "platform/drawing/raster/Surface.h"

#include <algorithm>

namespace Platform {

constexpr unsigned kOpaque = 255;
constexpr int kAlphaShift = 24;
constexpr Pixel kEvenBytes = 0x00FF00FF;

constexpr unsigned AlphaOf(Pixel pixel) {
    return pixel >> kAlphaShift;
}

constexpr bool IsBlack(Pixel pixel) {
    return (pixel & kColourBits) == 0;
}

/// All four channels times `factor` / 255, rounded.
constexpr Pixel Scaled(Pixel pixel, unsigned factor) {
    const auto scaleTwo = [factor](Pixel channels) {
        const Pixel product = (channels & kEvenBytes) * factor + 0x00800080;
        return (product + (product >> 8 & kEvenBytes)) >> 8 & kEvenBytes;
    };
    return scaleTwo(pixel) | scaleTwo(pixel >> 8) << 8;
}

constexpr Pixel Premultiplied(Pixel pixel) {
    return Scaled(pixel | kAlphaBits, AlphaOf(pixel));
}

inline bool HasAlpha(const Surface& surface) {
    for (int y = 0; y < surface.Height(); ++y) {
        if (std::any_of(surface.Row(y), surface.Row(y) + surface.Width(), AlphaOf))
            return true;
    }
    return false;
}

/// Replaces every pixel by `change(pixel, x, y)`.
template <class Change>
void ChangePixels(Surface& surface, Change change) {
    for (int y = 0; y < surface.Height(); ++y) {
        Pixel* row = surface.Row(y);
        for (int x = 0; x < surface.Width(); ++x)
            row[x] = change(row[x], x, y);
    }
}

/// Makes the picture transparent where the mask, which may be null or smaller, is not black, and opaque elsewhere.
inline void SetAlphaFromMask(Surface& picture, const Surface* mask) {
    const double scale = mask ? mask->fineness.PixelsInUnit() / picture.fineness.PixelsInUnit() : 1;
    ChangePixels(picture, [=](Pixel pixel, int x, int y) {
        const int column = static_cast<int>(x * scale), row = static_cast<int>(y * scale);
        const bool hidden = mask && column < mask->Width() && row < mask->Height() && !IsBlack(mask->Row(row)[column]);
        return hidden ? pixel & kColourBits : pixel | kAlphaBits;
    });
}

} // namespace Platform
