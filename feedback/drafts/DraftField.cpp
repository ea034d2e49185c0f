#include "feedback/drafts/DraftField.h"

#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"

namespace Feedback {
namespace {

constexpr UINT_PTR kSavingTimer = 0x4446;

} // namespace

void DraftField::Attach(HWND control, std::shared_ptr<Draft> draft, std::wstring part) {
    m_draft = std::move(draft);
    m_part = std::move(part);
    if (const std::wstring text = m_draft->Text(m_part); !text.empty()) {
        SetWindowTextW(control, text.c_str());
        SendMessageW(control, EM_SETSEL, static_cast<WPARAM>(-1), -1);
    }
    SubclassWindow(control);
}

void DraftField::Save() {
    m_draft->Keep(GetWindowTextW(Handle()), m_part);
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
