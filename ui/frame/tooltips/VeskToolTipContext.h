#pragma once

#include "platform/ribbon/CXTPToolTipContext.h"

namespace XTPExt {

/// The tooltips of one frame.
class VeskToolTipContext final : public CXTPToolTipContext {
public:
    using CXTPToolTipContext::CXTPToolTipContext;
    using CXTPToolTipContext::ShowTip;

    /// Shows or updates a tip at once. Both rectangles are in the window's client area.
    void ShowTip(HWND window, const RECT& tool, const RECT& bounds, std::wstring title, std::wstring text) {
        ShowTip(window, {.title = std::move(title), .text = std::move(text), .tool = tool}, bounds);
    }
};

} // namespace XTPExt
