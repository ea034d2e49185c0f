#pragma once

#include "platform/Types.h"

/// The colours of standard controls, dialogs, menus and tooltips, and behind GetSysColor. The values given here are
/// the platform's own.
struct ControlColours {
    COLORREF window = RGB(255, 255, 255); ///< fields, lists, menus, tooltips, and text on the accent
    COLORREF face = RGB(243, 243, 243);   ///< dialogs and disabled fields
    COLORREF line = RGB(227, 227, 227);   ///< dividing lines
    COLORREF border = RGB(190, 190, 190); ///< of controls; the thumb of a scroll bar
    COLORREF text = RGB(0, 0, 0);
    COLORREF mutedText = RGB(105, 105, 105); ///< hints, shortcuts, arrows
    COLORREF disabledText = RGB(150, 150, 150);
    COLORREF accent = RGB(0, 110, 205); ///< focus, default button, check marks, progress
    COLORREF accentPressed = RGB(0, 88, 164);
    COLORREF hover = RGB(240, 240, 240);
    COLORREF pressed = RGB(220, 220, 220);
    COLORREF selected = RGB(204, 226, 245); ///< behind selected rows and text, which keep their colour

    bool operator==(const ControlColours&) const = default;
};

/// For the whole process, from any thread. All windows are painted anew, and top-level ones get WM_SETTINGCHANGE.
void SetControlColours(const ControlColours& colours);
ControlColours GetControlColours();
