#include "platform/windows/controls/Control.h"

#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowObject.h"

namespace Platform {

Control::Control(HWND window) : m_window(window) {
    SetFont(nullptr);
}

LRESULT Control::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT:
    case WM_PRINTCLIENT: wParam ? PaintInto(reinterpret_cast<HDC>(wParam)) : OnPaint(); return 0;
    case WM_GETFONT: return reinterpret_cast<LRESULT>(m_font);
    case WM_MOUSEMOVE: OnMouseMove(PointFromLParam(lParam)); break;
    case WM_MOUSELEAVE: Show(m_hot, false); break;
    case WM_SETFONT: SetFont(reinterpret_cast<HFONT>(wParam)); [[fallthrough]];
    case WM_SETTEXT:
    case WM_ENABLE:
    case WM_SETFOCUS:
    case WM_KILLFOCUS: Repaint(); break;
    }
    return DefWindowProcW(m_window, message, wParam, lParam);
}

COLORREF Control::Background() const {
    return GetSysColor(IsEnabled() ? COLOR_WINDOW : COLOR_BTNFACE);
}

void Control::PaintBackground(HDC dc, const RECT& client, UINT question) const {
    FillRect(dc, &client, AskParentForBrush(m_window, dc, question));
}

void Control::AskParentToDraw(HDC dc, const RECT& rect, UINT state, int item, UINT_PTR data) const {
    const auto id = static_cast<UINT>(GetDlgCtrlID(m_window));
    DRAWITEMSTRUCT drawing{id,  static_cast<UINT>(item), state | (IsEnabled() ? 0 : ODS_DISABLED), m_window, dc, rect,
                           data};
    const int saved = SaveDC(dc);
    TellParent(WM_DRAWITEM, id, reinterpret_cast<LPARAM>(&drawing));
    RestoreDC(dc, saved);
}

LRESULT Control::TellParent(UINT message, WPARAM wParam, LPARAM lParam) const {
    return TellParentOf(m_window, message, wParam, lParam);
}

void Control::SendCommand(int event) const {
    TellParent(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(m_window), event), reinterpret_cast<LPARAM>(m_window));
}

LRESULT Control::SendNotify(UINT code, NMHDR& header) const {
    header = {m_window, static_cast<UINT_PTR>(GetDlgCtrlID(m_window)), code};
    return TellParent(WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

LRESULT Control::SendNotify(UINT code) const {
    NMHDR header{};
    return SendNotify(code, header);
}

DWORD Control::Style() const {
    return static_cast<DWORD>(GetWindowLongPtrW(m_window, GWL_STYLE));
}

RECT Control::Client() const {
    RECT client;
    GetClientRect(m_window, &client);
    return client;
}

bool Control::IsEnabled() const {
    return IsWindowEnabled(m_window);
}

bool Control::HasFocus() const {
    return GetFocus() == m_window;
}

Mood Control::CurrentMood() const {
    return {.enabled = IsEnabled(), .hot = m_hot && IsEnabled(), .focused = HasFocus()};
}

COLORREF Control::TextColour(COLORREF whenEnabled) const {
    return IsEnabled() ? whenEnabled : GetSysColor(COLOR_GRAYTEXT);
}

int Control::TextWidth(std::wstring_view text) const {
    return MeasureText(text, DT_SINGLELINE | DT_NOPREFIX, 0, m_font).cx;
}

void Control::Repaint() const {
    InvalidateRect(m_window, nullptr, TRUE);
}

void Control::LetGoOfMouse() const {
    if (GetCapture() == m_window)
        ReleaseCapture();
}

void Control::SetFont(HFONT font) {
    m_font = font ? font : MessageFont();
    m_lineHeight = std::max(1, MeasureText(L" ", DT_SINGLELINE, 0, m_font).cy);
}

void Control::OnMouseMove(POINT point) {
    const RECT client = Client();
    Show(m_hot, PtInRect(&client, point));
    const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, m_window};
    TrackMouseEvent(&request);
}

void Control::OnPaint() {
    PAINTSTRUCT paint;
    PaintInto(BeginPaint(m_window, &paint));
    EndPaint(m_window, &paint);
}

void Control::PaintInto(HDC dc) {
    const int saved = SaveDC(dc);
    SelectObject(dc, m_font);
    Paint(dc, Client());
    RestoreDC(dc, saved);
}

LRESULT TellParentOf(HWND control, UINT message, WPARAM wParam, LPARAM lParam) {
    if (const std::optional<LRESULT> answer = WindowObject::Reflect(control, message, wParam, lParam))
        return *answer;
    return SendMessageW(GetParent(control), message, wParam, lParam);
}

HBRUSH AskParentForBrush(HWND control, HDC dc, UINT question) {
    const LRESULT brush =
        TellParentOf(control, question, reinterpret_cast<WPARAM>(dc), reinterpret_cast<LPARAM>(control));
    return brush ? reinterpret_cast<HBRUSH>(brush) : GetSysColorBrush(COLOR_BTNFACE);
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

std::wstring TextAt(LPARAM parameter) {
    return parameter ? reinterpret_cast<const wchar_t*>(parameter) : L"";
}

} // namespace Platform
