#pragma once

#include "core/dialogs/ModalDialog.h"
#include "feedback/drafts/DraftField.h"

namespace Feedback {

/// Asks for the name of an organisation that the directory lacks.
class FeedbackNewOrgDialog final : public ModalDialog {
public:
    /// It proposes the name that is kept in the draft.
    FeedbackNewOrgDialog(HWND owner, Draft name) : ModalDialog(owner), m_draft(std::move(name)) {}

    /// Never empty after IDOK.
    const std::wstring& GetName() const { return m_name; }

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnOK() override;

    const Draft m_draft;
    DraftField m_nameField;
    std::wstring m_name;
};

} // namespace Feedback
