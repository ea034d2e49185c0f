#include "ui/search/popup/PopupCtrlEdit.h"

#include "platform/windows/EditControl.h"

bool HasSelection(HWND edit) {
    DWORD start = 0;
    DWORD end = 0;
    SendMessageW(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    return start != end;
}

bool PopupCtrlEdit::Create(HWND parent) {
    const DWORD style = WS_CHILD | WS_TABSTOP | ES_AUTOHSCROLL | m_extraStyle;
    if (!WindowObject::Create({.style = style, .parent = parent, .baseClass = RICHEDIT_CLASS}))
        return false;

    SendMessageW(Handle(), EM_SETEVENTMASK, 0, ENM_CHANGE | ENM_KEYEVENTS);
    SetHint(m_hint);
    return true;
}

void PopupCtrlEdit::SetText(const std::wstring& text) {
    if (!Handle())
        return;
    m_programmaticText = true;
    SetWindowTextW(Handle(), text.c_str());
}

void PopupCtrlEdit::SelectAll() const {
    SendMessageW(Handle(), EM_SETSEL, 0, -1);
}

void PopupCtrlEdit::MoveCaretToEnd() const {
    const auto end = static_cast<LONG>(GetWindowTextW(Handle()).size());
    const CHARRANGE range{end, end};
    SendMessageW(Handle(), EM_EXSETSEL, 0, reinterpret_cast<LPARAM>(&range));
}

void PopupCtrlEdit::SetHint(std::wstring hint) {
    m_hint = std::move(hint);
    SendMessageW(Handle(), EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(m_hint.c_str()));
}

LRESULT PopupCtrlEdit::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_SETTEXT && !std::exchange(m_programmaticText, false))
        return FALSE;
    if (const auto answer = m_filter(message, wParam, lParam))
        return *answer;
    if (message == WM_COMMAND)
        OnCommand(LOWORD(wParam));
    return WindowObject::OnMessage(message, wParam, lParam);
}

void PopupCtrlEdit::OnCommand(UINT command) const {
    static constexpr std::pair<UINT, UINT> kMessages[] = {
        {ID_EDIT_CLEAR, WM_CLEAR}, {ID_EDIT_CLEAR_ALL, WM_CLEAR}, {ID_EDIT_COPY, WM_COPY}, {ID_EDIT_CUT, WM_CUT},
        {ID_EDIT_PASTE, WM_PASTE}, {ID_EDIT_UNDO, WM_UNDO},       {ID_EDIT_REDO, EM_REDO}};

    if (command == ID_EDIT_SELECT_ALL || command == ID_EDIT_CLEAR_ALL)
        SelectAll();
    for (const auto& [id, message] : kMessages)
        if (id == command)
            SendMessageW(Handle(), message, 0, 0);
}
