#include "app/view/CommonFrame.h"

#include "app/shell/VeskApp.h"

CommonFrame::~CommonFrame() {
    VeskApp::Instance().UnregisterFrame(*this);
}

LRESULT CommonFrame::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    VeskApp& app = VeskApp::Instance();
    switch (message) {
    case WM_ACTIVATE:
        if (m_closing)
            return 0;
        if (LOWORD(wParam) == WA_INACTIVE)
            break;
        if (!app.BringRootWindowToFront())
            return 0;
        app.SetActiveFrame(*this);
        break;

    case WM_CLOSE:
        if (!std::exchange(m_closing, true)) {
            app.OnFrameClosing(*this);
            Destroy();
        }
        return 0;

    case WM_DESTROY:
        m_closing = true;
        app.UnregisterFrame(*this);
        break;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}
