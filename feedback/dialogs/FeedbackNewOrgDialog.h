#pragma once

#include "core/dialogs/ModalDialog.h"
#include "feedback/drafts/DraftField.h"

namespace Feedback {

/// Asks for the name of an organisation that the directory lacks. It proposes what the user has typed there before, or
/// else the one whose questionnaire he has not sent yet.
class FeedbackNewOrgDialog final : public ModalDialog {
public:
    /// Empty when the user has cancelled.
    static std::wstring Ask(HWND owner, City& city);

private:
    FeedbackNewOrgDialog(HWND owner, City& city);

    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnOK() override;

    const std::shared_ptr<Draft> m_typed;
    const std::shared_ptr<Draft> m_questionnaire;
    DraftField m_nameField;
    std::wstring m_name;
};

} // namespace Feedback
