#include "plugins/notes/cards/NodeAskDialog.h"

#include "api/util/ApiCall.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "plugins/notes/model/NoteTexts.h"

namespace LumoNotes {
namespace {

constexpr int kText = 207;

const DialogTemplate& Layout() {
    static const DialogTemplate layout{
        .caption = L"Заметка",
        .width = 195,
        .height = 71,
        .items = {{WC_EDIT, L"", kText, WS_TABSTOP | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_WANTRETURN, 0, 0, 195,
                   45},
                  {WC_BUTTON, L"ОК", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 40, 51, 50, 16},
                  {WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, 105, 51, 50, 16}},
        .helpPage = kHelpPage};
    return layout;
}

} // namespace

NodeAskDialog::NodeAskDialog(std::wstring text, std::function<void(std::wstring text)> accept)
    : m_text(std::move(text)), m_accept(std::move(accept)) {
    ReplaceAllText(m_text, L"\n", L"\r\n");
}

void NodeAskDialog::DoModal(HWND owner) {
    DialogBoxIndirectW(Layout(), owner, [this](HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        return HandleMessage(dialog, message, wParam, lParam);
    });
}

INT_PTR NodeAskDialog::HandleMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        SetDlgItemTextW(dialog, kText, m_text.c_str());
        SetWindowPos(dialog, HWND_TOPMOST, m_position.x, m_position.y, 0, 0, SWP_NOSIZE);
        SetFocus(GetDlgItem(dialog, kText));
        return FALSE;
    }
    if (message == WM_DESTROY && !m_isCancelled && IsChanged(dialog)) {
        std::wstring text = GetDlgItemTextW(dialog, kText);
        ReplaceAllText(text, L"\r\n", L"\n");
        ApiCall([&] { m_accept(std::move(text)); });
    }
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED)
        return FALSE;

    const int button = LOWORD(wParam);
    if (button != IDOK && button != IDCANCEL)
        return FALSE;
    if (button == IDCANCEL && !lParam)
        return AskToClose(dialog), TRUE;
    m_isCancelled = button == IDCANCEL;
    EndDialog(dialog, button);
    return TRUE;
}

void NodeAskDialog::AskToClose(HWND dialog) {
    const int answer = IsChanged(dialog) ? MessageBoxW(dialog, L"Сохранить изменения?", Layout().caption.c_str(),
                                                       MB_YESNOCANCEL | MB_ICONQUESTION)
                                         : IDNO;
    // The city may have closed meanwhile.
    if (answer == IDCANCEL || !IsWindow(dialog))
        return;
    m_isCancelled = answer == IDNO;
    EndDialog(dialog, answer);
}

bool NodeAskDialog::IsChanged(HWND dialog) const {
    return GetDlgItemTextW(dialog, kText) != m_text;
}

} // namespace LumoNotes
