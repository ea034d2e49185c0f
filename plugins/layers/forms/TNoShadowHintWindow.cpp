#include "plugins/layers/forms/TNoShadowHintWindow.h"

#include "platform/windows/ToolTips.h"

namespace LumoLayer {

TNoShadowHintWindow::TNoShadowHintWindow(HWND owner) {
    Create({.style = WS_POPUP, .parent = owner, .baseClass = TOOLTIPS_CLASS});
}

void TNoShadowHintWindow::SetHint(HWND control, const wchar_t* text) const {
    const TOOLINFOW tool{.uFlags = TTF_IDISHWND | TTF_SUBCLASS,
                         .hwnd = GetParent(control),
                         .uId = reinterpret_cast<UINT_PTR>(control),
                         .rect = {},
                         .lpszText = text,
                         .lpszTitle = nullptr};
    SendMessageW(Handle(), TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
}

} // namespace LumoLayer
