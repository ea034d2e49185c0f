#pragma once

#include "platform/windows/Controls.h"

#include <string>

/// A row of tabs, each with a page of which the selected one shows. The pages are windows beside the control, and stay
/// where their owner puts them. Left and Right, Home and End go from tab to tab.
constexpr const wchar_t* WC_TABCONTROL = L"SysTabControl32";

struct TCITEMW {
    std::wstring text;
    HWND page = nullptr;
    bool hidden = false; ///< keeps its index; if it was selected, the first one that shows now is
};

constexpr UINT TCM_GETITEMCOUNT = 0x1304;
constexpr UINT TCM_GETCURSEL = 0x130B;
constexpr UINT TCM_SETCURSEL = 0x130C;  ///< wParam: the index; asks and tells nobody
constexpr UINT TCM_GETITEM = 0x133C;    ///< wParam: the index; lParam: the TCITEMW to fill
constexpr UINT TCM_SETITEM = 0x133D;    ///< lParam: the TCITEMW that replaces it
constexpr UINT TCM_INSERTITEM = 0x133E; ///< wParam: the index, or that of the end; the first tab is selected

// By WM_NOTIFY, when the user chooses another tab
constexpr UINT TCN_SELCHANGE = -551u;
constexpr UINT TCN_SELCHANGING = -552u; ///< an answer other than 0 keeps the page
