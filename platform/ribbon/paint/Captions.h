#pragma once

#include "platform/ribbon/CXTPControl.h"

namespace Platform::Ribbon {

/// Without the marks of mnemonics, and without blanks at its ends.
std::wstring PlainCaption(std::wstring_view caption);

/// The caption that shows a text as it is.
std::wstring WithoutMnemonic(std::wstring_view text);

std::wstring_view Trimmed(std::wstring_view text);

/// What the control's place and style make of it.
bool ShowsCaption(const CXTPControl& control);
CXTPImagePtr ShownImage(const CXTPControl& control);

/// The keyboard is in use on the control's bar: mnemonics are underlined, and the selection has a ring.
bool ShowsKeyboardCues(const CXTPControl& control);

/// For DrawTextW.
UINT PrefixFormat(const CXTPControl& control);

} // namespace Platform::Ribbon
