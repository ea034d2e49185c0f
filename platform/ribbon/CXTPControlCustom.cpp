#include "platform/ribbon/CXTPControlCustom.h"

#include "platform/ribbon/CXTPCommandBar.h"
#include "platform/ribbon/CXTPCommandBars.h"
#include "platform/ribbon/input/BarTracker.h"
#include "platform/windows/Input.h"

using Platform::IsInWindow;

CXTPControlCustom::CXTPControlCustom() : CXTPControl(ControlKind::Field) {}

CXTPControlCustom::~CXTPControlCustom() = default;

void CXTPControlCustom::SetHostedWindow(HWND window, HWND focusWindow) {
    if (m_focused)
        SetFocused(false);
    ParkWindow();
    m_watch.reset();

    m_window = window;
    m_focusWindow = focusWindow ? focusWindow : window;
    if (!window)
        return;

    RECT rect{};
    GetWindowRect(window, &rect);
    m_windowSize = {Width(rect), Height(rect)};
    m_home = ::GetParent(window);
    m_watch = std::make_unique<Platform::WindowWatch>(m_focusWindow,
                                                      std::bind_front(&CXTPControlCustom::OnWindowMessage, this));
    EnableWindow(window, IsEnabled());
    PlaceWindow();
}

HWND CXTPControlCustom::GetHostedWindow() const {
    return m_window && IsWindow(m_window) ? m_window : nullptr;
}

void CXTPControlCustom::SetBorders(const RECT& borders) {
    m_borders = borders;
    DelayLayout();
}

bool CXTPControlCustom::IsFocused() const {
    return m_window ? m_focused : CXTPControl::IsFocused();
}

void CXTPControlCustom::SetFocused(bool focused) {
    if (focused && GetParent())
        GetParent()->UpdateLayout();
    if (!m_window)
        return CXTPControl::SetFocused(focused);
    if (focused == m_focused || (focused && !(IsEnabled() && GetCommandBars() && IsWindowVisible(m_window))))
        return;

    m_focused = focused;
    focused ? TakeFocus() : GiveUpFocus();
    Redraw();
    OnFocusChanged(focused);
}

void CXTPControlCustom::TakeFocus() {
    GetParent()->SetSelected(this);
    if (!IsInWindow(GetFocus(), m_window))
        SetFocus(m_focusWindow);
}

void CXTPControlCustom::GiveUpFocus() {
    if (GetCommandBars() && IsInWindow(GetFocus(), m_window))
        GetCommandBars()->GetTracker().GiveFocusBack();
    if (IsSelected())
        GetParent()->SetSelected(nullptr);
}

void CXTPControlCustom::OnWindowMessage(UINT message, WPARAM wParam) {
    const auto other = reinterpret_cast<HWND>(wParam);
    if (message == WM_SETFOCUS && GetCommandBars()) {
        GetCommandBars()->GetTracker().NoteFocusOrigin(other);
        SetFocused(true);
    } else if (message == WM_KILLFOCUS && !IsInWindow(other, m_window)) {
        SetFocused(false);
    }
}

void CXTPControlCustom::OnFocusChanged(bool) {}

void CXTPControlCustom::Copy(const CXTPControl& source, bool recursive) {
    CXTPControl::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const CXTPControlCustom*>(&source))
        m_borders = other->m_borders;
}

void CXTPControlCustom::SetEnabled(bool enabled) {
    if (enabled == IsEnabled())
        return;
    if (!enabled && IsFocused())
        SetFocused(false);

    CXTPControl::SetEnabled(enabled);
    if (m_window)
        EnableWindow(m_window, enabled);
}

void CXTPControlCustom::OnClick(std::optional<POINT>) {
    SetFocused(true);
}

KeyResult CXTPControlCustom::OnHookKeyDown(UINT key, LPARAM) {
    return !m_focused || key == VK_TAB || key == VK_ESCAPE ? KeyResult::NotHandled : KeyResult::ToWindow;
}

bool CXTPControlCustom::OnSetSelected(bool selected) {
    if (m_window)
        SetFocused(selected);
    return true;
}

SIZE CXTPControlCustom::GetSize(HDC) const {
    return {m_borders.left + m_windowSize.cx + m_borders.right, m_borders.top + m_windowSize.cy + m_borders.bottom};
}

void CXTPControlCustom::SetRect(const RECT& rect) {
    CXTPControl::SetRect(rect);
    PlaceWindow();
}

void CXTPControlCustom::Draw(HDC) const {}

RECT CXTPControlCustom::GetHostedRect() const {
    const RECT& rect = GetRect();
    return {rect.left + m_borders.left, rect.top + m_borders.top, rect.right - m_borders.right,
            rect.bottom - m_borders.bottom};
}

void CXTPControlCustom::PlaceWindow() {
    if (IsRectEmpty(&GetRect()) || !GetHostedWindow())
        return ParkWindow();

    if (const HWND bar = GetParent()->Handle(); ::GetParent(m_window) != bar)
        ::SetParent(m_window, bar);
    const RECT rect = GetHostedRect();
    SetWindowPos(m_window, nullptr, rect.left, rect.top, Width(rect), Height(rect),
                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void CXTPControlCustom::ParkWindow() {
    if (!GetHostedWindow())
        return;
    ShowWindow(m_window, SW_HIDE);
    if (::GetParent(m_window) != m_home && IsWindow(m_home))
        ::SetParent(m_window, m_home);
}
