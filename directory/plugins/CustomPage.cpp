#include "directory/plugins/CustomPage.h"

#include "core/drawing/WindowPainting.h"
#include "core/log/Log.h"
#include "platform/windows/HelpPage.h"
#include "platform/windows/Input.h"
#include "ui/frame/VeskPaintManager.h"

using namespace VeskCore;

void CustomPage::Show(bool shown) {
    if (shown && !m_window)
        CreateControl();
    PanePage::Show(shown);
}

void CustomPage::CreateControl() {
    ComPtr<IUnknown> object;
    if (const auto page = GetObject().As<ICustomPage>())
        page->get_Control(object.Receive());

    const auto control = object.As<ICustomPageControl>();
    HWND window = nullptr;
    if (!control || FAILED(control->CreateControlWindow(Handle(), &window)) || !IsChild(Handle(), window)) {
        VeskLog::Log<VeskLog::ERROR>(L"DirectoryPage") << GetTag() << ": the page has no control";
        return;
    }

    m_control = control;
    m_window = window;
    MoveWindowTo(window, ClientRectOf(Handle()));
    ShowWindow(window, SW_SHOWNA);
}

void CustomPage::Close() {
    PanePage::Close();
    m_window = nullptr;
    m_control = nullptr;
}

LRESULT CustomPage::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_PAINT) {
        FillSolidRect(PaintScope(Handle()), ClientRectOf(Handle()), GetVeskPaintManager().GetColours().surface);
        return 0;
    }

    if (m_window && message == WM_SIZE)
        MoveWindowTo(m_window, ClientRectOf(Handle()));
    else if (m_window && message == WM_SETFOCUS)
        SetFocus(m_window);
    else if (m_window && message == WM_GETHELPPAGE)
        return SendMessageW(m_window, message, wParam, lParam);
    return PanePage::OnMessage(message, wParam, lParam);
}
