#pragma once

#include "platform/drawing/Fineness.h"

namespace jqMap {

/// How large a picture of the map is drawn. The finished one is as fine as its window; a smooth one is drawn at twice
/// that size, and then reduced.
struct Oversampling {
    Platform::Fineness fineness;
    bool smooth = false;

    bool operator==(const Oversampling&) const = default;
    bool IsNone() const { return *this == Oversampling(); }

    /// The pixels drawn along one of the device's.
    double Times() const { return fineness.PixelsInUnit() * (smooth ? 2 : 1); }
    /// The pixels drawn for so many of the device's.
    int Of(int pixels) const { return static_cast<int>(fineness.ToPixels(pixels)) * (smooth ? 2 : 1); }
};

} // namespace jqMap
