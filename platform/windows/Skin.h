#pragma once

#include "platform/Types.h"

/// The colours of standard controls, dialogs, menus and tooltips, and behind GetSysColor. Programs that have no theme,
/// such as the installer and the notifier, keep the values given here. They equal the theme file's [Palette].
struct ControlColours {
    COLORREF window = RGB(255, 255, 255); ///< fields, lists, menus, tooltips, and text on the accent
    COLORREF face = RGB(245, 247, 248);   ///< dialogs and disabled fields
    COLORREF line = RGB(225, 229, 233);   ///< dividing lines
    COLORREF border = RGB(195, 202, 209); ///< of controls; the thumb of a scroll bar
    COLORREF text = RGB(35, 41, 47);
    COLORREF mutedText = RGB(106, 115, 125); ///< hints, shortcuts, arrows
    COLORREF disabledText = RGB(163, 171, 179);
    COLORREF accent = RGB(23, 121, 138); ///< focus, default button, check marks, progress
    COLORREF accentPressed = RGB(17, 96, 110);
    COLORREF hover = RGB(238, 242, 244);
    COLORREF pressed = RGB(223, 230, 234);
    COLORREF selected = RGB(223, 240, 243); ///< behind selected rows and text, which keep their colour

    bool operator==(const ControlColours&) const = default;
};

/// For the whole process, from any thread. All windows are painted anew, and top-level ones get WM_SETTINGCHANGE.
void SetControlColours(const ControlColours& colours);
ControlColours GetControlColours();
