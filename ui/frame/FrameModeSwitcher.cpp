#include "ui/frame/FrameModeSwitcher.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/log/Log.h"
#include "platform/windows/Input.h"
#include "print/VeskPrintPreview.h"
#include "ui/frame/VeskBaseViewFrame.h"

using namespace VeskCore;

void FrameModeSwitcher::SwitchMode(BaseFrameViewMode mode) {
    if (mode == m_mode)
        return;
    if (mode != BaseFrameViewModeStandard && mode != BaseFrameViewModePrintPreview)
        throw std::runtime_error("Bad mode to switch");

    m_context.FireOnBeforeViewModeChange(mode);
    if (m_mode == BaseFrameViewModePrintPreview)
        LeavePreview();
    Show(mode);
    const std::exception_ptr failure = mode == BaseFrameViewModePrintPreview ? EnterPreview() : nullptr;
    m_context.FireOnAfterViewModeChange(m_mode);
    if (failure)
        std::rethrow_exception(failure);
}

void FrameModeSwitcher::MakeStandardViewVisible() {
    if (m_mode != BaseFrameViewModeStandard && IsWindowEnabled(m_context.GetFrame()->Handle()))
        SwitchMode(BaseFrameViewModeStandard);
}

void FrameModeSwitcher::Show(BaseFrameViewMode mode) {
    m_mode = mode;
    if (VeskBaseViewFrame* frame = m_context.GetFrame())
        frame->ShowPrintPreview(mode == BaseFrameViewModePrintPreview);
}

std::exception_ptr FrameModeSwitcher::EnterPreview() try {
    const bool entered = m_context.GetPrintPreview().Enter();
    if (!entered)
        Show(BaseFrameViewModeStandard);
    else if (m_mode == BaseFrameViewModeStandard) // somebody has switched back while it was telling the user something
        LeavePreview();
    return nullptr;
} catch (...) {
    LeavePreview();
    Show(BaseFrameViewModeStandard);
    return std::current_exception();
}

/// Whatever fails there, the user comes back.
void FrameModeSwitcher::LeavePreview() const try {
    m_context.GetPrintPreview().Leave();
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"FrameModeSwitcher") << error.what();
}
