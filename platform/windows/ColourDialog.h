#pragma once

#include "platform/Types.h"

struct CHOOSECOLORW {
    HWND hwndOwner;
    COLORREF rgbResult; ///< shown first; the chosen one, if the result is TRUE
};

/// Lets the user pick any colour, by mouse or by its numbers. Modal; FALSE when cancelled.
BOOL ChooseColorW(CHOOSECOLORW* dialog);
