#pragma once

#include "platform/windows/WindowObject.h"

namespace LumoLayer {

/// The hints of a window's controls, in the flat look that the platform gives its own.
class TNoShadowHintWindow : public WindowObject {
public:
    explicit TNoShadowHintWindow(HWND owner);

    /// A later text replaces the earlier one.
    void SetHint(HWND control, const wchar_t* text) const;
};

} // namespace LumoLayer
