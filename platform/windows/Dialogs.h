#pragma once

#include "platform/windows/Windows.h"

#include <functional>
#include <string>
#include <vector>

constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;
constexpr int IDYES = 6;
constexpr int IDNO = 7;

/// The window class of all dialogs and message boxes.
constexpr const wchar_t* WC_DIALOG = L"#32770";

// Answers to WM_GETDLGCODE, whose wParam is the pressed key and whose lParam the MSG, or both 0
constexpr LRESULT DLGC_WANTARROWS = 0x0001;
constexpr LRESULT DLGC_WANTTAB = 0x0002;
constexpr LRESULT DLGC_WANTALLKEYS = 0x0004;
constexpr LRESULT DLGC_HASSETSEL = 0x0008; ///< coming by Tab selects all its text
constexpr LRESULT DLGC_DEFPUSHBUTTON = 0x0010;
constexpr LRESULT DLGC_UNDEFPUSHBUTTON = 0x0020;
constexpr LRESULT DLGC_RADIOBUTTON = 0x0040;
constexpr LRESULT DLGC_WANTCHARS = 0x0080;
constexpr LRESULT DLGC_STATIC = 0x0100; ///< its mnemonic leads to the next tab stop
constexpr LRESULT DLGC_BUTTON = 0x2000;

/// The style of a child dialog that passes the focus on to its first control. The controls of every child dialog take
/// part in its parent's tab order.
constexpr DWORD DS_CONTROL = 0x0400;

/// A control of a dialog template. It is made a child, and visible unless it is `hidden`.
struct DialogItem {
    std::wstring className;
    std::wstring text;
    int id = 0;
    DWORD style = 0;
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    DWORD exStyle = 0;
    bool hidden = false;
};

/// In dialog units: a quarter of the dialog font's average letter across, an eighth of its height down. The items are
/// in tab order. A top-level dialog opens wholly on the screen: centred on its owner, or where WM_INITDIALOG has moved
/// it. So it does when it grows. Where there is no room for all of it, the user can scroll to the rest; the dialog
/// itself knows nothing of that.
struct DialogTemplate {
    std::wstring caption;
    DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
    int width = 0;
    int height = 0;
    std::vector<DialogItem> items;
    bool inPixels = false; ///< for a layout worked out at run time
    DWORD exStyle = WS_EX_DLGMODALFRAME;
    std::wstring helpPage = {}; ///< The dialog's answer to WM_GETHELPPAGE, as in "search.html#catalogue".
};

/// Returns 0 for a message that it leaves to the dialog, else the message's result. For WM_INITDIALOG, TRUE gives the
/// focus to the first tab stop. Closing the dialog by its frame or by Escape comes as the command IDCANCEL.
using DialogProcedure = std::function<INT_PTR(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam)>;

/// A modeless dialog; its thread's loop calls IsDialogMessageW for it.
HWND CreateDialogIndirectW(const DialogTemplate& layout, HWND parent, DialogProcedure procedure);

/// A modal dialog: disables the owner and runs a loop until EndDialog, whose result it returns. IDCANCEL when WM_QUIT
/// or the dialog's destruction ends the loop, -1 when the dialog cannot be made.
INT_PTR DialogBoxIndirectW(const DialogTemplate& layout, HWND owner, DialogProcedure procedure);
BOOL EndDialog(HWND dialog, INT_PTR result);

/// Handles Tab, arrows, mnemonics, Enter and Escape, and dispatches the dialog's other messages. FALSE for those of
/// other windows.
BOOL IsDialogMessageW(HWND dialog, const MSG* message);

HWND GetDlgItem(HWND dialog, int id);
int GetDlgCtrlID(HWND control);
HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);

LRESULT SendDlgItemMessageW(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
BOOL SetDlgItemTextW(HWND dialog, int id, const wchar_t* text);
std::wstring GetDlgItemTextW(HWND dialog, int id);

/// The state is one of Controls.h's BST_ values.
BOOL CheckDlgButton(HWND dialog, int id, UINT state);
UINT IsDlgButtonChecked(HWND dialog, int id);

/// Checks one of the buttons with the ids from `first` to `last`, and unchecks the others.
BOOL CheckRadioButton(HWND dialog, int first, int last, int checked);

/// From dialog units to pixels.
BOOL MapDialogRect(HWND dialog, RECT* rect);
