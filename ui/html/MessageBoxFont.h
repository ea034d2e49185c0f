#pragma once

#include <string>

/// A font as a style sheet names it.
struct PageFont {
    std::wstring face;
    int pixels;
};

/// "Tahoma" of 11 pixels when the system does not tell.
PageFont GetMessageBoxFont();

/// A <style> element to put before a page: where the page leaves them open, it has that font, and the colours of the
/// standard controls for its text and links.
std::wstring SystemLookStyle();
