#include "ui/dialogs/HtmlWindow.h"

#include "core/Exceptions.h"
#include "core/drawing/WindowPainting.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/Messages.h"
#include "platform/windows/Swipe.h"

namespace CoolRubricator {

HtmlWindow::HtmlWindow(HWND placeholder, std::shared_ptr<IImageMap> images, PageCallback page, ActionCallback action,
                       DWORD style)
    : m_page(std::move(page)), m_action(std::move(action)) {
    if (!Create({.style = style | WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN,
                 .rect = RectInParent(placeholder),
                 .parent = GetParent(placeholder)}))
        throw Tesvil::exception("Can't create the HTML window");

    m_view.SetImages(std::move(images));
    m_view.SetEventHandler(this);
    Render();
}

void HtmlWindow::Render() {
    Show(m_page());
}

void HtmlWindow::Show(const std::wstring& page) {
    m_view.SetContent(page);
    const RECT client = ClientRectOf(Handle());
    m_view.Refresh(true, {Width(client), Height(client)});
    InvalidateRect(Handle(), nullptr, TRUE);
}

int HtmlWindow::GetScrollPosition() const {
    return m_view.GetRootElement().ScrollInfo().position.y;
}

void HtmlWindow::SetScrollPosition(int y) {
    const HtmlElement root = m_view.GetRootElement();
    root.SetScrollPosition({root.ScrollInfo().position.x, y});
}

LRESULT HtmlWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_ERASEBKGND: return TRUE;
    case WM_PAINT: Paint(); return 0;
    case WM_GETPARTS: m_view.AddParts(PartsOf(lParam), {}); return 0;
    case WM_MOUSEMOVE: Forward(message, wParam, lParam); return 0;

    case WM_SETCURSOR:
        if (reinterpret_cast<HWND>(wParam) != Handle() || LOWORD(lParam) != HTCLIENT)
            break;
        Forward(message, wParam, GetMessagePos());
        return TRUE;

    case WM_LBUTTONDOWN:
        if (const RECT client = ClientRectOf(Handle()); !PtInRect(&client, point))
            break;
        SetFocus(Handle());
        SetCapture(Handle());
        Forward(message, 0, lParam);
        return 0;

    case WM_LBUTTONUP: OnButtonUp(point); return 0;

    case WM_MOUSEWHEEL: wParam = MAKEWPARAM(0, HIWORD(wParam)); [[fallthrough]];
    case WM_SWIPE:
        ScreenToClient(Handle(), &point);
        if (Forward(message, wParam, MAKELPARAM(point.x, point.y)))
            return TRUE;
        break; // what lies around it may scroll
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void HtmlWindow::OnButtonUp(POINT point) {
    const bool pressedHere = GetCapture() == Handle();
    ReleaseCapture();
    if (!Forward(WM_LBUTTONUP, 0, MAKELPARAM(point.x, point.y)) && pressedHere)
        OnUnusedClick(point);
}

void HtmlWindow::Paint() {
    const PaintScope dc(Handle());
    const RECT client = ClientRectOf(Handle());
    FillSolidRect(dc, client, GetSysColor(COLOR_WINDOW));
    m_view.Paint(dc, 0, 0, Width(client), Height(client));
}

bool HtmlWindow::Forward(UINT message, WPARAM wParam, LPARAM lParam) {
    return m_view.HandleMouseMessage(ClientRectOf(Handle()), message, wParam, lParam);
}

} // namespace CoolRubricator
