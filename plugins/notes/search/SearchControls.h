#pragma once

#include "platform/objects/Unknown.h"

namespace LumoNotes {

/// What the core asks of the list of categories in the search group.
struct ICategoriesSupporter : IUnknown {
    static constexpr IID kIid{0x748C2400, 0xE390, 0x11DD, {0xAD, 0x8B, 0x08, 0x00, 0x20, 0x0C, 0x9A, 0x66}};

    /// Shows the categories' present names.
    virtual HRESULT ReloadCategories() = 0;
};

} // namespace LumoNotes
