#pragma once

#include "platform/windows/Controls.h"

/// A text of one line that acts like a push button and looks like a link. Sends BN_CLICKED.
constexpr const wchar_t* WC_LINK = L"SysLink";
