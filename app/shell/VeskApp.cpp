#include "app/shell/VeskApp.h"

#include "app/view/CommonFrame.h"
#include "core/Exceptions.h"
#include "platform/windows/Input.h"

#include <algorithm>

VeskApp& VeskApp::Instance() {
    static VeskApp app;
    return app;
}

void VeskApp::RegisterFrame(CommonFrame& frame) {
    if (std::ranges::count(m_frames, &frame))
        throw Tesvil::exception("frame already added");
    m_frames.push_back(&frame);
}

void VeskApp::UnregisterFrame(CommonFrame& frame) {
    std::erase(m_frames, &frame);
}

void VeskApp::SetActiveFrame(CommonFrame& frame) {
    if (std::erase(m_frames, &frame))
        m_frames.push_back(&frame);
}

void VeskApp::OnFrameClosing(CommonFrame&) {}

bool VeskApp::BringRootWindowToFront() const {
    if (!m_startUpDialog)
        return true;
    SetForegroundWindow(m_startUpDialog);
    return false;
}
