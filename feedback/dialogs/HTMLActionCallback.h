#pragma once

#include "feedback/card/CardController.h"

namespace Feedback {

/// Turns the clicks on a page's elements into the actions that they offer, and lets the user choose from several in a
/// menu. It listens as long as it lives.
class HTMLActionCallback {
public:
    using RunAction = std::function<void(const std::wstring& elementId, ControllerActionType action)>;

    /// Actions chosen in a menu run from the message loop, perhaps after the end of this object.
    HTMLActionCallback(BaseViewThreadContext& context, ComPtr<VeskCore::IVeskHTMLViewControl> view, RunAction run);
    HTMLActionCallback(const HTMLActionCallback&) = delete;
    HTMLActionCallback& operator=(const HTMLActionCallback&) = delete;
    ~HTMLActionCallback();

private:
    class HTMLEventHandler;

    ComPtr<VeskCore::IVeskHTMLViewControl> m_view;
    DWORD m_cookie = 0;
};

} // namespace Feedback
