#pragma once

#include "platform/windows/Controls.h"

/// A field of at least 110 pixels that shows a colour, lets it be typed as "#RRGGBB", and drops down a palette.
constexpr const wchar_t* WC_COLORPICKER = L"ColorPicker";

constexpr UINT CPM_SETCOLOR = 0x0401; ///< lParam: the colour
constexpr UINT CPM_GETCOLOR = 0x0402;

/// By WM_COMMAND: the user has chosen another colour.
constexpr int CPN_SELENDOK = 1;
