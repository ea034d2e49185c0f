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

    /// Gets the description every few seconds as it has been typed so far.
    void SetTypingCallback(std::function<void(const std::wstring& description)> callback) {
        m_onTyped = std::move(callback);
    }

    /// False when the user has cancelled. One that is closed with the city takes over what has been typed.
    bool Run();
    /// After that, what the user has left there.
    const std::wstring& GetDescription() const { return m_description; }

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnCancel() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::wstring GetTypedText() const;
    void AskToClose();

    BaseViewThreadContext& m_context;
    ComPtr<VeskCore::IVeskHTMLViewControl> m_view;
    std::unique_ptr<HTMLActionCallback> m_clicks;
    std::function<void(const std::wstring&)> m_onTyped;
    std::wstring m_description;
    bool m_isListTouched = false;
    bool m_isCancelled = false;
};

} // namespace Feedback
