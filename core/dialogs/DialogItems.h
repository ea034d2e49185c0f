#pragma once

#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"

/// The usual controls of a dialog template, with the styles that the keyboard needs.
namespace DialogItems {

/// The id of a control that is never asked for.
constexpr int kNoId = -1;

/// In the template's units.
struct Place {
    int x;
    int y;
    int width;
    int height;
};

inline DialogItem Make(const wchar_t* className, int id, std::wstring text, Place place, DWORD style) {
    return {className, std::move(text), id, style, place.x, place.y, place.width, place.height};
}

inline DialogItem Label(int id, std::wstring text, Place place, DWORD style = SS_LEFT) {
    return Make(WC_STATIC, id, std::move(text), place, style);
}

inline DialogItem Button(int id, std::wstring text, Place place) {
    return Make(WC_BUTTON, id, std::move(text), place, WS_TABSTOP | (id == IDOK ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON));
}

inline DialogItem CheckBox(int id, std::wstring text, Place place, DWORD style = 0) {
    return Make(WC_BUTTON, id, std::move(text), place, WS_TABSTOP | BS_AUTOCHECKBOX | style);
}

inline DialogItem Radio(int id, std::wstring text, Place place) {
    return Make(WC_BUTTON, id, std::move(text), place, WS_TABSTOP | BS_AUTORADIOBUTTON);
}

inline DialogItem GroupBox(std::wstring text, Place place) {
    return Make(WC_BUTTON, kNoId, std::move(text), place, BS_GROUPBOX);
}

inline DialogItem Edit(int id, Place place, DWORD style = 0) {
    return Make(WC_EDIT, id, {}, place, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL | style);
}

inline DialogItem Hidden(DialogItem item) {
    item.hidden = true;
    return item;
}

} // namespace DialogItems
