#pragma once

#include "platform/windows/Controls.h"

/// Two arrows that count a number up and down, from 0 to 100 at first. Its buddy, an edit control, shows the number
/// and may change it; the arrow keys work there. The parent gets WM_VSCROLL with SB_THUMBPOSITION after each step.
constexpr const wchar_t* UPDOWN_CLASS = L"msctls_updown32";

constexpr DWORD UDS_WRAP = 0x01;
constexpr DWORD UDS_ALIGNRIGHT = 0x04; ///< takes its place from the right end of its buddy
constexpr DWORD UDS_AUTOBUDDY = 0x10;  ///< the control before it is its buddy

constexpr UINT UDM_SETBUDDY = 0x0469;   ///< wParam: the edit control
constexpr UINT UDM_SETRANGE32 = 0x046F; ///< from wParam to lParam
constexpr UINT UDM_SETPOS32 = 0x0471;   ///< lParam: the number
constexpr UINT UDM_GETPOS32 = 0x0472;
