#pragma once

#include "core/dialogs/ModalDialog.h"

#include <string>

namespace Feedback {

/// Asks for the name of an organisation that the directory lacks.
class FeedbackNewOrgDialog final : public ModalDialog {
public:
    using ModalDialog::ModalDialog;

    /// Never empty after IDOK.
    const std::wstring& GetName() const { return m_name; }

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnOK() override;

    std::wstring m_name;
};

} // namespace Feedback
