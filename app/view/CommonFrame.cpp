#include "app/view/CommonFrame.h"

#include "app/view/OpenFrames.h"

CommonFrame::~CommonFrame() {
    OpenFrames::Instance().UnregisterFrame(*this);
}

LRESULT CommonFrame::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    OpenFrames& frames = OpenFrames::Instance();
    switch (message) {
    case WM_ACTIVATE:
        if (m_closing)
            return 0;
        if (LOWORD(wParam) == WA_INACTIVE)
            break;
        if (!frames.BringRootWindowToFront())
            return 0;
        frames.SetActiveFrame(*this);
        break;

    case WM_CLOSE:
        if (!std::exchange(m_closing, true)) {
            frames.OnFrameClosing(*this);
            Destroy();
        }
        return 0;

    case WM_DESTROY:
        m_closing = true;
        frames.UnregisterFrame(*this);
        break;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}
