#include "plugins/notes/cards/NodeAskDialog.h"

#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "plugins/notes/model/NoteTexts.h"

namespace LumoNotes {
namespace {

constexpr int kText = 207;

const DialogTemplate& Layout() {
    static const DialogTemplate layout{
        .caption = L"Заметка",
        .width = 195,
        .height = 71,
        .items = {
            {WC_EDIT, L"", kText, WS_TABSTOP | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_WANTRETURN, 0, 0, 195, 45},
            {WC_BUTTON, L"ОК", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 40, 51, 50, 16},
            {WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, 105, 51, 50, 16}}};
    return layout;
}

} // namespace

NodeAskDialog::NodeAskDialog(std::wstring text) : m_text(std::move(text)) {
    ReplaceAllText(m_text, L"\n", L"\r\n");
}

INT_PTR NodeAskDialog::DoModal(HWND owner) {
    return DialogBoxIndirectW(Layout(), owner, [this](HWND dialog, UINT message, WPARAM wParam, LPARAM) {
        return HandleMessage(dialog, message, wParam);
    });
}

INT_PTR NodeAskDialog::HandleMessage(HWND dialog, UINT message, WPARAM wParam) {
    if (message == WM_INITDIALOG) {
        SetDlgItemTextW(dialog, kText, m_text.c_str());
        SetWindowPos(dialog, HWND_TOPMOST, m_position.x, m_position.y, 0, 0, SWP_NOSIZE);
        SetFocus(GetDlgItem(dialog, kText));
        return FALSE;
    }
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED)
        return FALSE;

    const int button = LOWORD(wParam);
    if (button != IDOK && button != IDCANCEL)
        return FALSE;
    if (button == IDOK)
        m_text = GetDlgItemTextW(dialog, kText);
    EndDialog(dialog, button);
    return TRUE;
}

std::wstring NodeAskDialog::GetText() const {
    std::wstring text = m_text;
    ReplaceAllText(text, L"\r\n", L"\n");
    return text;
}

} // namespace LumoNotes
