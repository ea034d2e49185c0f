#pragma once

#include "platform/objects/Unknown.h"

namespace VeskHidden {

struct IRibbonGroupPriv : IUnknown {
    static constexpr IID kIid{0x6C1B7E52, 0x93D4, 0x4A0F, {0x8B, 0x27, 0x5E, 0xC0, 0x41, 0xA9, 0xD3, 0x76}};

    /// Shows the group, and gives the focus to the control of an object that was added to it, if that is not null.
    virtual HRESULT BringIntoView(IUnknown* control) = 0;
};

} // namespace VeskHidden
