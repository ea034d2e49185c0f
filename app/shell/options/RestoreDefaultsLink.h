#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "core/text/StringResource.h"

/// Makes the control the link "Установки по умолчанию", whose click comes to the dialog as a button's does.
inline void SetUpRestoreDefaultsLink(VeskUtil::CImageHyperLink& link, HWND control) {
    constexpr UINT kTextRestoreDefaults = 815;
    constexpr COLORREF kBlack = RGB(0, 0, 0);

    link.SubclassWindow(control);
    link.SetLabel(LoadStringResource(kTextRestoreDefaults));
    link.SetHyperLinkExtendedStyle(HLINK_COMMANDBUTTON | HLINK_IMAGELEFT);
    link.SetColors(kBlack, kBlack);
    link.SetHoverColor(kBlack);
}
