#pragma once

#include "platform/windows/Controls.h"

/// A bar that fills from the left; its range is 0 to 100 at first.
constexpr const wchar_t* PROGRESS_CLASS = L"msctls_progress32";

constexpr UINT PBM_SETPOS = 0x0402;     ///< wParam: the position; answers the one before
constexpr UINT PBM_SETRANGE32 = 0x0406; ///< from wParam to lParam
constexpr UINT PBM_GETPOS = 0x0408;
