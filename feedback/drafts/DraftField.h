#pragma once

#include "feedback/drafts/Draft.h"
#include "platform/windows/WindowObject.h"

#include <memory>

namespace Feedback {

/// An edit control or a list that keeps its text as a part of a draft: every few seconds, and whenever the user leaves
/// it.
class DraftField final : private WindowObject {
public:
    /// Shows the text that was left there.
    void Attach(HWND control, std::shared_ptr<Draft> draft, std::wstring part = {});
    void Save();

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::shared_ptr<Draft> m_draft;
    std::wstring m_part;
};

} // namespace Feedback
