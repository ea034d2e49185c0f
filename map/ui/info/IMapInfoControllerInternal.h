#pragma once

#include "platform/objects/Bstr.h"
#include "platform/objects/Unknown.h"

namespace VeskCore {
struct ICalloutTab;
}

namespace Private {

/// A controller of the program's own.
struct IMapInfoControllerInternal : IUnknown {
    static constexpr IID kIid{0xC8B3DF6F, 0x9D55, 0x4C05, {0xAA, 0x93, 0x9D, 0x75, 0xC7, 0xB4, 0x1A, 0x9D}};

    /// Whether the text of its tabs is kept from clients of the API.
    virtual bool IsTextHidden() const = 0;
};

/// A controller that also hears of clicks on those blocks of its tabs that are no links.
struct IMapInfoControllerInternal2 : IUnknown {
    static constexpr IID kIid{0x15F34D5B, 0x9117, 0x4AED, {0x9C, 0x6C, 0x10, 0xF6, 0x4A, 0xF6, 0x52, 0x68}};

    virtual HRESULT OnLeftMouseButtonClick(VeskCore::ICalloutTab* tab, BSTR blockId) = 0;
};

} // namespace Private
