#pragma once

#include "platform/windows/Controls.h"

/// A button that shows a colour, and drops down a palette with a field for any other colour as "#RRGGBB".
constexpr const wchar_t* WC_COLORPICKER = L"ColorPicker";

constexpr UINT CPM_SETCOLOR = 0x0401; ///< lParam: the colour
constexpr UINT CPM_GETCOLOR = 0x0402;

/// By WM_COMMAND: the user has chosen another colour.
constexpr int CPN_SELENDOK = 1;
