#pragma once

#include "platform/objects/ComPtr.h"
#include "platform/objects/Unknown.h"

#include <string>

/// What a tooltip says, and about which part of its window.
struct EmbeddedToolTipInfo {
    std::wstring text;
    std::wstring title;
    /// A command id whose icon the tip shows when it has no image of its own; or 0.
    int identifier = 0;
    /// An IRaster or an IRasterBag; may be null.
    ComPtr<IUnknown> image;
    RECT rect{};
};
