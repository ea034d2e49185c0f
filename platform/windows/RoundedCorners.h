#pragma once

#include "platform/Types.h"

/// A top-level window without a frame whose corners are cut off round, with a radius of kWindowCornerRadius.
constexpr DWORD WS_EX_ROUNDED = 0x20000000;

constexpr int kWindowCornerRadius = 6;

/// Gives a top-level window such corners with another radius.
void SetCornerRadius(HWND window, double radius);
