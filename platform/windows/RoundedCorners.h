#pragma once

#include "platform/Types.h"

/// A top-level window without a frame whose corners are cut off round, with a radius of kWindowCornerRadius.
constexpr DWORD WS_EX_ROUNDED = 0x20000000;

constexpr int kWindowCornerRadius = 6;

namespace Platform {

/// How many pixels are missing at each end of a row of such a window.
constexpr int RoundedCornerCut(int row, int height) {
    constexpr int kCuts[kWindowCornerRadius] = {4, 2, 1, 1, 0, 0};
    const int fromEdge = row < height - row ? row : height - 1 - row;
    return fromEdge < kWindowCornerRadius ? kCuts[fromEdge] : 0;
}

} // namespace Platform
