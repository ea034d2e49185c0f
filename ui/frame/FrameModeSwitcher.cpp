#include "ui/frame/FrameModeSwitcher.h"

#include "app/view/BaseViewThreadContext.h"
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
        m_context.GetPrintPreview().Leave();
    Show(mode);
    if (mode == BaseFrameViewModePrintPreview && !m_context.GetPrintPreview().Enter())
        Show(BaseFrameViewModeStandard);
    m_context.FireOnAfterViewModeChange(m_mode);
}

void FrameModeSwitcher::Show(BaseFrameViewMode mode) {
    m_mode = mode;
    m_context.GetFrame()->ShowPrintPreview(mode == BaseFrameViewModePrintPreview);
}
