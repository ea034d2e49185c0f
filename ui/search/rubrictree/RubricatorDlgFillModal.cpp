#include "ui/search/rubrictree/RubricatorDlgFillModal.h"

#include "ui/search/rubrictree/VeskRubricatorDlg.h"

std::uint32_t RubricatorDlgFillModal::FindRubricByName(std::wstring_view name) const {
    return DataOf(Tree().FindItemByText(name, TVI_ROOT, true)).id;
}

void RubricatorDlgFillModal::OnOk() {
    if (m_dialog && CanChooseSelected())
        m_dialog->Choose(GetSelectedRubricId());
}

void RubricatorDlgFillModal::OnCancel() {
    if (m_dialog)
        m_dialog->Choose(0);
}

void RubricatorDlgFillModal::OnItemActivated(HTREEITEM item) {
    ExpandItem(item);
    if (IsLeafRubric(item) && IsEnabled(item))
        OnOk();
}

void RubricatorDlgFillModal::UpdateOkButton() {
    if (m_dialog)
        EnableWindow(GetDlgItem(m_dialog->Handle(), IDOK), CanChooseSelected());
}
