#include "feedback/drafts/DraftField.h"

#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"

namespace Feedback {
namespace {

constexpr UINT_PTR kSavingTimer = 0x4446;
constexpr UINT kSavingInterval = 3000;

} // namespace

void DraftField::Attach(HWND edit, Draft draft) {
    if (!draft.Text().empty()) {
        SetWindowTextW(edit, draft.Text().c_str());
        SendMessageW(edit, EM_SETSEL, static_cast<WPARAM>(-1), -1);
    }
    m_draft.emplace(std::move(draft));
    SubclassWindow(edit);
}

void DraftField::Forget() {
    if (m_draft)
        m_draft->Save({});
    m_draft.reset();
}

void DraftField::Save() {
    if (m_draft)
        m_draft->Save(GetWindowTextW(Handle()));
}

LRESULT DraftField::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETFOCUS: SetTimer(Handle(), kSavingTimer, kSavingInterval, nullptr); break;
    case WM_KILLFOCUS:
        KillTimer(Handle(), kSavingTimer);
        Save();
        break;
    case WM_TIMER:
        if (wParam != kSavingTimer)
            break;
        Save();
        return 0;
    case WM_DESTROY: Save(); break;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

} // namespace Feedback
