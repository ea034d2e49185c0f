#pragma once

#include "platform/Types.h"

#include <string>

/// Asks a window which page of the program's help tells of it. When the user presses F1, it goes to the window with the
/// focus, and on to those in which this lies and to which it belongs, until one puts a path such as "notes.html" into
/// HelpPageOf(lParam).
constexpr UINT WM_GETHELPPAGE = 0x0053;

inline std::wstring& HelpPageOf(LPARAM lParam) {
    return *reinterpret_cast<std::wstring*>(lParam);
}
