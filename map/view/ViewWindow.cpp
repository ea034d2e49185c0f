#include "map/view/ViewWindow.h"

#include "core/drawing/WindowPainting.h"
#include "map/engine/project/JQObjectFactory.h"
#include "map/view/tools/IJQTool.h"

namespace jqMap {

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
    m_view->Paint(PaintScope(Handle()));
}

} // namespace jqMap
