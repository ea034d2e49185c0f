#pragma once

#include "core/dialogs/ModalDialog.h"
#include "feedback/dialogs/HTMLActionCallback.h"

namespace Feedback {

/// The editor of a list of rubrics: a field for a free description, and an HTML view that its user fills.
class RubricsEditDlg final : public ModalDialog {
public:
    /// Throws when the view cannot be made.
    RubricsEditDlg(BaseViewThreadContext& context, std::wstring description);

    const ComPtr<VeskCore::IVeskHTMLViewControl>& GetHTMLView() const { return m_view; }
    /// Takes the clicks on the view's elements.
    void SetActionCallback(HTMLActionCallback::RunAction callback);

    /// After IDOK, what the user has left there.
    const std::wstring& GetDescription() const { return m_description; }

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override;

    BaseViewThreadContext& m_context;
    ComPtr<VeskCore::IVeskHTMLViewControl> m_view;
    std::unique_ptr<HTMLActionCallback> m_clicks;
    std::wstring m_description;
};

} // namespace Feedback
