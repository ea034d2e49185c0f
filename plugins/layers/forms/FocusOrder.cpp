#include "plugins/layers/forms/FocusOrder.h"

#include "platform/windows/ComboBox.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/Input.h"

#include <algorithm>

namespace LumoLayer {
namespace {

/// The edit control in a combo box, or the control itself.
HWND WindowWithFocus(HWND control) {
    COMBOBOXINFO parts{};
    SendMessageW(control, CB_GETCOMBOBOXINFO, 0, reinterpret_cast<LPARAM>(&parts));
    return parts.hwndItem ? parts.hwndItem : control;
}

bool LeadsOn(WPARAM key) {
    return key == VK_RETURN || (key == VK_TAB && !IsKeyHeld(VK_SHIFT));
}

} // namespace

void FocusOrder::Attach(std::vector<HWND> controls, bool selectsText) {
    m_controls = std::move(controls);
    m_selectsText = selectsText;
    for (const HWND control : m_controls)
        m_stops.emplace_back(*this, control).SubclassWindow(WindowWithFocus(control));
}

void FocusOrder::GoOnFrom(HWND control) const {
    std::vector<HWND> others = m_controls;
    std::ranges::rotate(others, std::ranges::find(others, control) + 1);
    const auto next =
        std::ranges::find_if(others, [](HWND other) { return IsWindowVisible(other) && IsWindowEnabled(other); });
    if (next == others.end())
        return;
    SetFocus(*next);
    if (GetClassNameW(*next) == WC_EDIT)
        SendMessageW(*next, EM_SETSEL, 0, m_selectsText ? -1 : 0);
}

LRESULT FocusOrder::Stop::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CHAR && (wParam == L'\r' || wParam == L'\t'))
        return 0;
    // A dropped list wants Enter for itself.
    const bool isWanted = (message == WM_GETDLGCODE || message == WM_KEYDOWN) && LeadsOn(wParam) &&
                          !(WindowObject::OnMessage(WM_GETDLGCODE, wParam, 0) & DLGC_WANTALLKEYS);
    if (isWanted && message == WM_GETDLGCODE)
        return WindowObject::OnMessage(message, wParam, lParam) | DLGC_WANTALLKEYS;
    if (!isWanted)
        return WindowObject::OnMessage(message, wParam, lParam);
    m_order.GoOnFrom(m_control);
    return 0;
}

} // namespace LumoLayer
