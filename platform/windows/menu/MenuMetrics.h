#pragma once

/// The sizes that the plain menus and those of the ribbon share, in pixels.
namespace Platform::MenuMetrics {

constexpr int kMenuRowHeight = 26;
constexpr int kMenuPadding = 5;        ///< with the border
constexpr int kMenuSignWidth = 30;     ///< the column of icons and check marks
constexpr int kMenuArrowWidth = 24;    ///< the column of the arrows of sub-menus
constexpr int kSeparatorThickness = 9; ///< the line with the room on both sides
constexpr int kScrollSignHeight = 14;
constexpr int kNarrowestMenu = 150;
constexpr int kWidestMenu = 600;

} // namespace Platform::MenuMetrics
