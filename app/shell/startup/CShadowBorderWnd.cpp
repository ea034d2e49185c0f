#include "app/shell/startup/CShadowBorderWnd.h"

#include "app/shell/splash/SplashFace.h"
#include "core/drawing/WinImage.h"
#include "core/drawing/WindowPainting.h"

CShadowBorderWnd::CShadowBorderWnd(HWND target, const fipWinImage& picture) {
    m_overlay.Create({.style = WS_POPUP,
                      .exStyle = WS_EX_LAYERED | WS_EX_TRANSPARENT | WS_EX_TOOLWINDOW,
                      .parent = target,
                      .className = kClassName});
    const jqMap::GdiObject bitmap(picture.createBitmap());
    ShowLayeredBitmap(m_overlay.Handle(), nullptr, SizeOf(picture), static_cast<HBITMAP>(bitmap.get()));
    SubclassWindow(target);
    UpdateVisibility();
}

LRESULT CShadowBorderWnd::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // WM_SHOWWINDOW comes before the change; a window that is shown is painted next.
    if (message == WM_SHOWWINDOW && !wParam)
        ShowWindow(m_overlay.Handle(), SW_HIDE);
    else if (message == WM_MOVE || message == WM_SIZE || message == WM_PAINT)
        UpdateVisibility();
    return WindowObject::OnMessage(message, wParam, lParam);
}

void CShadowBorderWnd::UpdateVisibility() const {
    RECT target{};
    GetWindowRect(Handle(), &target);
    const UINT visibility = IsWindowVisible(Handle()) && !IsIconic(Handle()) ? SWP_SHOWWINDOW : SWP_HIDEWINDOW;
    SetWindowPos(m_overlay.Handle(), nullptr, target.left, target.top, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | visibility);
}
