#pragma once

#include "platform/drawing/Text.h"

struct CHOOSEFONTW {
    HWND hwndOwner;
    LOGFONTW* lpLogFont; ///< shown first; the chosen one, if the result is TRUE
    COLORREF rgbColors;  ///< likewise
    int nSizeMin = 6;    ///< points, as is the other
    int nSizeMax = 72;
};

/// Lets the user pick a font of whole points with its colour and effects. The chosen height is negative: that of the
/// letters. Modal; FALSE when cancelled.
BOOL ChooseFontW(CHOOSEFONTW* dialog);
