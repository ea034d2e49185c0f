#include "ui/frame/FrameModeSwitcher.h"

#include "app/view/BaseViewThreadContext.h"

using namespace VeskCore;

void FrameModeSwitcher::SwitchMode(BaseFrameViewMode mode) {
    if (mode == m_mode)
        return;
    if (mode != BaseFrameViewModeStandard && mode != BaseFrameViewModePrintPreview)
        throw std::runtime_error("Bad mode to switch");

    m_context.FireOnBeforeViewModeChange(mode);
    // The frame has no print preview to enter.
    m_mode = BaseFrameViewModeStandard;
    m_context.FireOnAfterViewModeChange(m_mode);
}
