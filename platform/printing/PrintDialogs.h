#pragma once

#include "platform/Results.h"
#include "platform/printing/Printers.h"

// The dialogs start with the printer that `devMode` names, or with the default one when it names none. They list that
// printer even while the print system does not answer.

struct PAGESETUPDLGW {
    HWND hwndOwner = nullptr;
    DEVMODEW devMode;
    RECT rtMargin{}; ///< In hundredths of a millimetre.
};

/// Lets the user choose printer, paper, orientation and margins. FALSE, with nothing changed, when it is cancelled.
BOOL PageSetupDlgW(PAGESETUPDLGW* dialog);

constexpr DWORD PD_PAGENUMS = 0x2;   ///< On return: `pageRanges` are to be printed.
constexpr DWORD PD_NOPAGENUMS = 0x8; ///< The user has no choice of pages.
constexpr DWORD PD_RETURNDC = 0x100;
constexpr DWORD PD_CURRENTPAGE = 0x400000; ///< On return: only the current page is to be printed.

constexpr DWORD PD_RESULT_CANCEL = 0;
constexpr DWORD PD_RESULT_PRINT = 1;
constexpr DWORD PD_RESULT_APPLY = 2; ///< The settings are to be kept, but nothing printed.

struct PRINTPAGERANGE {
    DWORD nFromPage;
    DWORD nToPage;

    bool operator==(const PRINTPAGERANGE&) const = default;
};

struct PRINTDLGEXW {
    HWND hwndOwner = nullptr;
    DEVMODEW devMode; ///< With the copies, which the print system makes.
    DWORD Flags = 0;
    DWORD nMinPage = 1;
    DWORD nMaxPage = 1;

    std::vector<PRINTPAGERANGE> pageRanges; ///< In the user's order, and all within the two limits.
    DWORD dwResultAction = PD_RESULT_CANCEL;
    HDC hDC = nullptr; ///< For PD_RETURNDC and the action print; the caller deletes it. Null when there can be none.
};

/// Lets the user choose printer, pages and copies. S_OK for each of the three actions.
HRESULT PrintDlgExW(PRINTDLGEXW* dialog);
