#include "ui/search/rubrictree/RubricatorDlgFillModal.h"

#include "api/idl/IRubricatorController.h"
#include "api/util/ApiCall.h"
#include "ui/search/rubrics/Rubrics.h"
#include "ui/search/rubrictree/VeskRubricatorDlg.h"

RubricatorDlgFillModal::RubricatorDlgFillModal(VeskHidden::IRubricatorController* controller)
    : m_controller(controller) {}

RubricatorDlgFillModal::~RubricatorDlgFillModal() = default;

bool RubricatorDlgFillModal::IsRubricAllowed(std::uint32_t rubric) {
    const auto row = m_controller ? GetRubricRow(Context(), rubric) : nullptr;
    return !row || Ask(m_controller.Get(), &VeskHidden::IRubricatorController::IsRubricAvailable, row);
}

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
