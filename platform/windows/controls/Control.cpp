#include "platform/windows/controls/Control.h"

#include "platform/windows/Desktop.h"
#include "platform/windows/controls/Look.h"

namespace Platform {

Control::Control(HWND window) : m_window(window), m_font(MessageFont()) {}

LRESULT Control::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: OnPaint(); return 0;
    case WM_GETFONT: return reinterpret_cast<LRESULT>(m_font);
    case WM_SETFONT: m_font = wParam ? reinterpret_cast<HFONT>(wParam) : MessageFont(); [[fallthrough]];
    case WM_SETTEXT:
    case WM_ENABLE:
    case WM_SETFOCUS:
    case WM_KILLFOCUS: Repaint(); break;
    }
    return DefWindowProcW(m_window, message, wParam, lParam);
}

void Control::PaintBackground(HDC dc, const RECT& client, UINT question) const {
    const auto brush = reinterpret_cast<HBRUSH>(
        SendMessageW(GetParent(m_window), question, reinterpret_cast<WPARAM>(dc), reinterpret_cast<LPARAM>(m_window)));
    FillRect(dc, &client, brush ? brush : GetSysColorBrush(COLOR_BTNFACE));
}

DWORD Control::Style() const {
    return static_cast<DWORD>(GetWindowLongPtrW(m_window, GWL_STYLE));
}

COLORREF Control::TextColour(COLORREF whenEnabled) const {
    return IsWindowEnabled(m_window) ? whenEnabled : GetSysColor(COLOR_GRAYTEXT);
}

void Control::Repaint() const {
    InvalidateRect(m_window, nullptr, TRUE);
}

void Control::OnPaint() {
    PAINTSTRUCT paint;
    RECT client;
    const HDC dc = BeginPaint(m_window, &paint);
    GetClientRect(m_window, &client);
    SelectObject(dc, m_font);
    Paint(dc, client);
    EndPaint(m_window, &paint);
}

std::shared_ptr<Control> FindControl(HWND handle) {
    return AskWindow(handle, [](const Window& window) { return window.control; });
}

void AttachControl(HWND handle, std::shared_ptr<Control> control) {
    ChangeWindow(handle, [&](Window& window) { window.control = std::move(control); });
}

LRESULT CallControl(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const std::shared_ptr<Control> control = FindControl(window);
    return control ? control->OnMessage(message, wParam, lParam) : DefWindowProcW(window, message, wParam, lParam);
}

} // namespace Platform
