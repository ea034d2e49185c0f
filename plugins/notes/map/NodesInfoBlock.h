#pragma once

#include "platform/objects/Unknown.h"

#include <string>

namespace LumoNotes {

/// What the core asks of a category's block on the map. A building stays marked until it has been removed as often as
/// it was added.
struct INodeLayerBlock : IUnknown {
    static constexpr IID kIid{0xB703106A, 0xE390, 0x11DD, {0xAD, 0x8B, 0x08, 0x00, 0x20, 0x0C, 0x9A, 0x66}};

    virtual HRESULT AddFeature(LONG building) = 0;
    virtual HRESULT RemoveFeature(LONG building) = 0;
    virtual HRESULT SetCaption(const std::wstring& caption) = 0;
};

} // namespace LumoNotes
