#pragma once

#include "feedback/drafts/Draft.h"
#include "platform/windows/WindowObject.h"

#include <optional>

namespace Feedback {

/// An edit control of a report that keeps its text as a draft: every few seconds, and whenever the user leaves it.
class DraftField final : private WindowObject {
public:
    /// Shows the text that was left there.
    void Attach(HWND edit, Draft draft);
    /// The report has been sent.
    void Forget();

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Save();

    std::optional<Draft> m_draft;
};

} // namespace Feedback
