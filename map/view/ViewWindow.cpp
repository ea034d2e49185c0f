#include "map/view/ViewWindow.h"

#include "map/engine/project/JQObjectFactory.h"
#include "map/view/tools/IJQTool.h"

namespace jqMap {
namespace {

class PaintContext {
public:
    explicit PaintContext(HWND window) : m_window(window) { BeginPaint(window, &m_paint); }
    PaintContext(const PaintContext&) = delete;
    PaintContext& operator=(const PaintContext&) = delete;
    ~PaintContext() { EndPaint(m_window, &m_paint); }

    HDC Get() const { return m_paint.hdc; }

private:
    HWND m_window;
    PAINTSTRUCT m_paint{};
};

} // namespace

ViewWindow::ViewWindow() : m_view(CreateMapView()) {}

ViewWindow::~ViewWindow() {
    Destroy();
}

ILogoLayerHost* ViewWindow::GetLogoLayerHost() const {
    return dynamic_cast<ILogoLayerHost*>(m_view.get());
}

LRESULT ViewWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
        m_view->SetWindow(Handle());
        m_view->Create(nullptr, GetWindowTextW(Handle()), true, kToolIdentify);
        return 0;
    case WM_DESTROY:
        // The tools stay until the object goes: this may be happening inside the message loop of a drag.
        m_view->SetNotificationSink(nullptr);
        m_view->SetProject(nullptr);
        m_view->SetWindow(nullptr);
        return 0;
    case WM_SIZE: m_view->OnSize(wParam, LOWORD(lParam), HIWORD(lParam)); return 0;
    case WM_PAINT: OnPaint(); return 0;
    case WM_CONTEXTMENU: return WindowObject::OnMessage(message, wParam, lParam);
    }
    if (m_view->WindowProc(message, wParam, lParam))
        return message == WM_SETCURSOR;
    return WindowObject::OnMessage(message, wParam, lParam);
}

void ViewWindow::OnPaint() {
    const PaintContext context(Handle());
    m_view->Paint(context.Get());
}

} // namespace jqMap
