#pragma once

#include "platform/objects/ComPtr.h"

namespace Private {

/// A cell that leads on from a search without results, such as the rubrics that its text resembles. Of pages that have
/// found nothing, one with such a cell comes first.
struct IDirectoryOfferCell : IUnknown {
    static constexpr IID kIid{0x2C9E41B7, 0x7A05, 0x4D38, {0xB3, 0x5F, 0x16, 0xD8, 0x92, 0x0E, 0x64, 0xAB}};
};

} // namespace Private
