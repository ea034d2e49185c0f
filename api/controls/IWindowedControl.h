#pragma once

#include "platform/objects/Unknown.h"

/// How a control of the API gets into a window of the program. It is never sent to another process.
struct IWindowedControl : IUnknown {
    static constexpr IID kIid{0x0296C983, 0xAA1B, 0x491B, {0xA4, 0x18, 0xD7, 0xA6, 0xC3, 0x7A, 0xC9, 0xF4}};

    /// Makes the control's visible child window, in place of any earlier one. The container moves and sizes it; it ends
    /// with its parent or with the control.
    virtual HRESULT CreateControlWindow(HWND parent, const RECT& rect, HWND* window) = 0;
};
