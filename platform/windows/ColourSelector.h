#pragma once

#include "platform/windows/ColourPicker.h"

/// A button that shows a colour and drops down a palette: "Авто", which is black, forty colours, and "Другие цвета...",
/// which opens the colour dialog. Its messages and its event are the colour picker's.
constexpr const wchar_t* WC_COLORSELECTOR = L"ColorSelector";
