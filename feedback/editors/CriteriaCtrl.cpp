#include "feedback/editors/CriteriaCtrl.h"

#include "core/drawing/WindowPainting.h"
#include "platform/Rect.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/ToolTips.h"

namespace Feedback {

CriteriaCtrl::~CriteriaCtrl() {
    DestroyWindow(m_toolTip);
}

bool CriteriaCtrl::SubclassWindow(HWND control) {
    if (!IsWindow(control) || !WindowObject::SubclassWindow(control))
        return false;

    SetWindowLongPtrW(control, GWL_STYLE, GetWindowLongPtrW(control, GWL_STYLE) | SS_NOTIFY);
    m_toolTip = CreateWindowExW(0, TOOLTIPS_CLASS, nullptr, WS_POPUP, 0, 0, 0, 0, control, nullptr, nullptr, nullptr);
    SendMessageW(m_toolTip, TTM_SETMAXTIPWIDTH, 0, Width(WindowRectOf(GetParent(control))) / 2);
    return true;
}

void CriteriaCtrl::SetTooltipText(const std::wstring& text) {
    const TOOLINFOW tool{
        TTF_IDISHWND | TTF_SUBCLASS, Handle(), reinterpret_cast<UINT_PTR>(Handle()), {}, text.c_str(), nullptr};
    SendMessageW(m_toolTip, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
}

LRESULT CriteriaCtrl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_PAINT) {
        OnPaint();
        return 0;
    }
    if (message == WM_DESTROY)
        DestroyWindow(std::exchange(m_toolTip, nullptr));
    return WindowObject::OnMessage(message, wParam, lParam);
}

void CriteriaCtrl::OnPaint() {
    const PaintScope dc(Handle());
    WindowObject::OnMessage(WM_PAINT, reinterpret_cast<WPARAM>(static_cast<HDC>(dc)), 0);

    const HGDIOBJ font = SelectObject(dc, reinterpret_cast<HFONT>(SendMessageW(Handle(), WM_GETFONT, 0, 0)));
    SIZE letter{};
    GetTextExtentPoint32W(dc, L"A", 1, &letter);
    SelectObject(dc, font);

    const RECT client = ClientRectOf(Handle());
    const int line = std::min(letter.cy, client.bottom - 1);
    const HPEN pen = CreatePen(PS_DOT, 1, GetSysColor(COLOR_WINDOWTEXT));
    const HGDIOBJ before = SelectObject(dc, pen);
    MoveToEx(dc, 0, line, nullptr);
    LineTo(dc, client.right, line);
    SelectObject(dc, before);
    DeleteObject(pen);
}

} // namespace Feedback
