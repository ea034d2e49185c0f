#pragma once

// The sizes of the bars and their controls, in pixels.

#include "platform/windows/menu/MenuMetrics.h"

namespace Platform::Ribbon {

using namespace MenuMetrics;

constexpr int kSmallIcon = 16;
constexpr int kLargeIcon = 32;
constexpr int kSmallGap = 4;
constexpr int kGap = 8;
constexpr int kCornerRadius = 4;

constexpr int kRowHeight = 24;
constexpr int kRowGap = 2;
constexpr int kRowsInStack = 3;
constexpr int kStackHeight = kRowsInStack * kRowHeight + (kRowsInStack - 1) * kRowGap;

constexpr int kTabRowHeight = 30;
constexpr int kGroupHeight = 96;
constexpr int kGroupTopPadding = 4;
constexpr int kGroupCaptionHeight = 15;

constexpr int kFieldPadding = 6;
constexpr int kArrowWidth = 16; ///< of a drop-down, in a row

} // namespace Platform::Ribbon
