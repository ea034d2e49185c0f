#pragma once

#include "platform/drawing/ImageList.h"
#include "platform/windows/Controls.h"

#include <string>

/// A row of flat buttons with pictures, captions below them, and hints. Left and Right go along it, Space and Enter
/// press. A pressed button sends its id by WM_COMMAND. Buttons are known by their ids.
constexpr const wchar_t* TOOLBARCLASSNAME = L"ToolbarWindow32";

constexpr UINT BTNS_BUTTON = 0x00;
constexpr UINT BTNS_SEP = 0x01;           ///< a line between groups of buttons
constexpr UINT BTNS_WHOLEDROPDOWN = 0x80; ///< has an arrow, and sends TBN_DROPDOWN in place of its id; Down presses it

struct TBBUTTON {
    int idCommand = 0;
    int iBitmap = -1; ///< in the bar's image list
    UINT fsStyle = BTNS_BUTTON;
    std::wstring text;
    std::wstring hint;
    bool enabled = true;
};

constexpr UINT TB_ENABLEBUTTON = 0x0401; ///< wParam: the id; lParam: whether
constexpr UINT TB_ISBUTTONENABLED = 0x0409;
constexpr UINT TB_SETIMAGELIST = 0x0430; ///< lParam: the list, which stays the caller's
constexpr UINT TB_GETRECT = 0x0433;      ///< wParam: the id; lParam: the RECT to fill, in the client area
constexpr UINT TB_ADDBUTTONS = 0x0444;   ///< wParam: how many; lParam: the first TBBUTTON
constexpr UINT TB_GETMAXSIZE = 0x0453;   ///< lParam: the SIZE to fill: what the buttons take

/// By WM_NOTIFY with a NMTOOLBAR: the owner opens a menu. The button stays pressed until the call returns.
constexpr UINT TBN_DROPDOWN = -710u;

struct NMTOOLBAR {
    NMHDR hdr;
    int iItem;     ///< the button's id
    RECT rcButton; ///< on the screen, as TrackPopupMenuEx wants it
};
