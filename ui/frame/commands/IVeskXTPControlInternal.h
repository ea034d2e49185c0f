#pragma once

#include "platform/objects/Unknown.h"
#include "platform/ribbon/CXTPControl.h"

namespace Private {

/// What the ribbon sees of an IVeskControl.
struct IVeskXTPControlInternal : IUnknown {
    static constexpr IID kIid{0x2384EFEF, 0xEA9B, 0x4D79, {0xB7, 0x30, 0x11, 0x42, 0x8C, 0xA3, 0xFB, 0x6F}};

    /// Makes the control when there is none.
    virtual CXTPControlPtr GetControl() = 0;

    /// The ribbon has no more use for it. If it is the object's present control, the object keeps its state for the
    /// next one and forgets it.
    virtual void OnControlReleased(const CXTPControl& control) = 0;
};

} // namespace Private
