#pragma once

#include "platform/Types.h"

#include <string>
#include <vector>

/// Pixels as the user would see them. What is painted but not yet shown is not in them: call SettleWindows first.
struct ScreenPicture {
    int width = 0;
    int height = 0;
    std::vector<DWORD> pixels; ///< 0x00RRGGBB, row by row from the top

    /// Throws std::out_of_range outside the picture.
    COLORREF At(int x, int y) const;

    /// The path is UTF-8.
    bool SavePng(const std::string& path) const;

    bool operator==(const ScreenPicture&) const = default;
};

/// Where no window is.
constexpr COLORREF kDesktopColour = RGB(0x3A, 0x4A, 0x5C);

/// All visible windows of this process, composed.
ScreenPicture CaptureScreen();

/// A part of that picture, also where it lies beyond the screen.
ScreenPicture CaptureArea(const RECT& area);
ScreenPicture CaptureWindow(HWND window);

/// Dispatches the calling thread's messages until it has none and every other thread waits. WM_QUIT is dropped.
void SettleWindows();
