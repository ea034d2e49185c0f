#pragma once

#include "platform/objects/Unknown.h"
#include "platform/ribbon/CXTPControl.h"

namespace Private {

/// What the ribbon sees of an IVeskControl.
struct IVeskXTPControlInternal : IUnknown {
    static constexpr IID kIid{0x82282E46, 0xAAC8, 0x42A8, {0x99, 0x4B, 0x19, 0x4C, 0xF0, 0x80, 0x8A, 0xCF}};

    /// Makes the control when there is none.
    virtual CXTPControlPtr GetControl() = 0;

    /// The ribbon has no more use for it. If it is the object's present control, the object keeps its state for the
    /// next one and forgets it.
    virtual void OnControlReleased(const CXTPControl& control) = 0;
};

} // namespace Private
