#include "ui/dialogs/ElementDialog.h"

#include "core/drawing/WindowPainting.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Swipe.h"
#include "ui/html/view/ElementHTMLite.h"

ElementDialog::~ElementDialog() {
    SetElement(nullptr);
}

void ElementDialog::SetElement(std::shared_ptr<ElementHTMLite> element) {
    if (m_element)
        m_element->SetEventHandler(nullptr);
    m_element = std::move(element);
    if (m_element)
        m_element->SetEventHandler(this);
}

void ElementDialog::ResizeClient(SIZE size) {
    const RECT client = ClientRectOf(Handle());
    const int dx = size.cx - Width(client), dy = size.cy - Height(client);
    RECT window{};
    GetWindowRect(Handle(), &window);
    SetWindowPos(Handle(), nullptr, window.left - dx / 2, window.top - dy / 2, Width(window) + dx, Height(window) + dy,
                 SWP_NOZORDER | SWP_NOACTIVATE);
}

INT_PTR ElementDialog::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!m_element)
        return ModalDialog::OnMessage(message, wParam, lParam);

    switch (message) {
    case WM_ERASEBKGND: return TRUE;
    case WM_PAINT:
        if (wParam) {
            PaintElement(reinterpret_cast<HDC>(wParam));
        } else {
            const PaintScope dc(Handle());
            FillSolidRect(dc, ClientRectOf(Handle()), GetSysColor(COLOR_BTNFACE));
            PaintElement(dc);
        }
        return TRUE;

    case WM_GETPARTS: m_element->AddParts(PartsOf(lParam), {m_elementRect.left, m_elementRect.top}); return TRUE;

    case WM_SWIPE:
    case WM_MOUSEWHEEL: {
        POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        ScreenToClient(Handle(), &point);
        return m_element->HandleMouseMessage(m_elementRect, message, wParam, MAKELPARAM(point.x, point.y));
    }
    case WM_SETCURSOR:
        // A button asks its parent first.
        if (reinterpret_cast<HWND>(wParam) != Handle())
            return FALSE;
        [[fallthrough]];
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP: return m_element->HandleMouseMessage(m_elementRect, message, wParam, lParam);

    default: return ModalDialog::OnMessage(message, wParam, lParam);
    }
}

void ElementDialog::PaintElement(HDC dc) {
    m_element->Paint(dc, m_elementRect.left, m_elementRect.top, Width(m_elementRect), Height(m_elementRect));
}

void ElementDialog::OnInvalidate(const RECT& area) {
    RECT rect = area;
    OffsetRect(&rect, m_elementRect.left, m_elementRect.top);
    if (Handle())
        InvalidateRect(Handle(), &rect, TRUE);
}
