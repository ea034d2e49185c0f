#pragma once

#include "api/idl/BaseView.h"

#include <exception>

class BaseViewThreadContext;

/// Whether a view's frame shows its standard panes or the print preview.
class FrameModeSwitcher {
public:
    explicit FrameModeSwitcher(BaseViewThreadContext& context) : m_context(context) {}

    VeskCore::BaseFrameViewMode GetMode() const { return m_mode; }

    /// Nothing happens for the current mode. Otherwise the context's events tell the mode asked for, and then the one
    /// reached: the standard view when the preview cannot be entered. Throws std::runtime_error for an unknown mode,
    /// and at the end what has kept the preview from opening, unless that is the lack of a printer.
    void SwitchMode(VeskCore::BaseFrameViewMode mode);

    /// For what is to be seen there. A preview whose dialog is open stays.
    void MakeStandardViewVisible();

private:
    void Show(VeskCore::BaseFrameViewMode mode);
    std::exception_ptr EnterPreview();
    void LeavePreview() const;

    BaseViewThreadContext& m_context;
    VeskCore::BaseFrameViewMode m_mode = VeskCore::BaseFrameViewModeStandard;
};
