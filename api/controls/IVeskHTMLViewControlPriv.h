#pragma once

#include "api/idl/Geometry.h"

namespace VeskHidden {

struct IVeskHTMLViewControlPriv : IUnknown {
    static constexpr IID kIid{0x856A618B, 0x2093, 0x491E, {0xAD, 0x03, 0xD2, 0x57, 0xB3, 0x4C, 0x68, 0x60}};

    /// The margin box of the element or, where that is empty, of the nearest one around it that is not. S_FALSE when no
    /// element has the id.
    virtual HRESULT GetElementRect(BSTR id, VeskCore::IDevRect** rect) = 0;
};

} // namespace VeskHidden
