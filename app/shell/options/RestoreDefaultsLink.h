#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "core/text/StringResource.h"
#include "strings/OptionsText.h"

/// Makes the control the link "Установки по умолчанию", whose click comes to the dialog as a button's does.
inline void SetUpRestoreDefaultsLink(VeskUtil::CImageHyperLink& link, HWND control) {
    constexpr COLORREF kBlack = RGB(0, 0, 0);

    link.SubclassWindow(control);
    link.SetLabel(LoadStringResource(OptionsText::kRestoreDefaults));
    link.SetHyperLinkExtendedStyle(HLINK_COMMANDBUTTON | HLINK_IMAGELEFT);
    link.SetColors(kBlack, kBlack);
    link.SetHoverColor(kBlack);
}
