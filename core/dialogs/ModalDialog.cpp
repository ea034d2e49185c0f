#include "core/dialogs/ModalDialog.h"

#include "core/Exceptions.h"
#include "core/drawing/WindowPainting.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Input.h"

INT_PTR ModalDialog::DoModal() {
    return RunModal(m_owner ? m_owner : GetActiveWindow());
}

INT_PTR ModalDialog::RunModal(HWND owner) {
    const auto route = [this](HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        m_window = dialog;
        const INT_PTR result = OnMessage(message, wParam, lParam);
        if (message == WM_NCDESTROY)
            m_window = nullptr;
        return result;
    };

    const INT_PTR result = DialogBoxIndirectW(GetTemplate(), owner, route);
    m_window = nullptr;
    if (result == -1)
        throw Tesvil::exception("can't create dialog");
    return result;
}

INT_PTR ModalDialog::OnMessage(UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_INITDIALOG)
        return OnInitDialog();
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED)
        return FALSE;

    switch (const int id = LOWORD(wParam)) {
    case IDOK: OnOK(); break;
    case IDCANCEL: OnCancel(); break;
    default: OnClicked(id);
    }
    return TRUE;
}

void ModalDialog::EndDialog(INT_PTR result) {
    ::EndDialog(m_window, result);
}

RECT ModalDialog::ItemRect(int id) const {
    return RectInParent(Item(id));
}

void ModalDialog::EnableItems(std::initializer_list<int> ids, bool enabled) {
    for (const int id : ids)
        EnableWindow(Item(id), enabled);
}

bool ModalDialog::IsChecked(int id) const {
    return IsDlgButtonChecked(m_window, id) == BST_CHECKED;
}

void ModalDialog::SetChecked(int id, bool checked) {
    CheckDlgButton(m_window, id, checked ? BST_CHECKED : BST_UNCHECKED);
}
