#include "app/shell/HelpKey.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/OpenFrames.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/HelpPage.h"
#include "platform/windows/Input.h"
#include "ui/help/CHelpSvc.h"

#include <algorithm>

namespace {

/// It lives as long as its window.
std::shared_ptr<CHelpSvc> GetHelpWithoutCity() {
    static std::weak_ptr<CHelpSvc> shown;
    std::shared_ptr<CHelpSvc> help = shown.lock();
    if (!help)
        shown = help = std::make_shared<CHelpSvc>();
    return help;
}

} // namespace

bool TakeHelpKey(const MSG& message) {
    const bool isHelpKey = message.message == WM_KEYDOWN && message.wParam == VK_F1;
    // An open menu and a drag have the mouse, and then the keys are theirs.
    if (!isHelpKey || GetCapture() || IsKeyHeld(VK_CONTROL) || IsKeyHeld(VK_SHIFT))
        return false;

    std::wstring page;
    HWND top = nullptr;
    for (HWND window = message.hwnd; window; window = GetParent(window)) {
        if (page.empty())
            SendMessageW(window, WM_GETHELPPAGE, 0, reinterpret_cast<LPARAM>(&page));
        top = window;
    }
    const auto frames = OpenFrames::Instance().GetFrames();
    const auto frame = std::ranges::find(frames, top, &CommonFrame::Handle);
    // A dialog without an owner may have its page too.
    const bool hasFrame = frame != frames.end();
    if (hasFrame ? (*frame)->IsClosing() || (page.empty() && IsWindowEnabled(top)) : page.empty())
        return false;

    BaseViewThreadContext* city = hasFrame ? (*frame)->GetViewContext() : nullptr;
    const auto help = city ? city->GetHelp() : GetHelpWithoutCity();
    help->ShowHelp(page.c_str(), CHelpSvc::GetProgramHelpPath());
    if (!city)
        help->KeepHelpWindow();
    return true;
}
