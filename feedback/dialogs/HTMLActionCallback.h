#pragma once

#include "feedback/card/CardController.h"

namespace Feedback {

/// Turns the clicks on a page's elements into the actions that they offer, and lets the user choose from several in a
/// menu. It listens as long as it lives.
class HTMLActionCallback {
public:
    using RunAction = std::function<void(const std::wstring& elementId, ControllerActionType action)>;

    static constexpr const wchar_t* kDeletionOfItem = L"Feedback.CtrlCmd.Mod.Rem";
    static constexpr const wchar_t* kDeletionOfRubric = L"Feedback.CtrlCmd.Mod.Del";

    /// Actions chosen in a menu run from the message loop, perhaps after the end of this object. The menu's "Удалить"
    /// is counted under the tag `deletion`, which is not copied.
    HTMLActionCallback(BaseViewThreadContext& context, ComPtr<VeskCore::IVeskHTMLViewControl> view,
                       const wchar_t* deletion, RunAction run);
    HTMLActionCallback(const HTMLActionCallback&) = delete;
    HTMLActionCallback& operator=(const HTMLActionCallback&) = delete;
    ~HTMLActionCallback();

private:
    class HTMLEventHandler;

    ComPtr<VeskCore::IVeskHTMLViewControl> m_view;
    DWORD m_cookie = 0;
};

} // namespace Feedback
