#pragma once

#include <string>

/// A font as a style sheet names it.
struct PageFont {
    std::wstring face;
    int pixels;
};

/// "Tahoma" of 11 pixels when the system does not tell.
PageFont GetMessageBoxFont();
