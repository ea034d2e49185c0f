#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// A marker's two pictures, from a scale on. The paths count from the folder of the markers.
struct RasterMarkerEntry {
    std::uint32_t threshold = 0;
    std::wstring normal;
    std::wstring alternate;

    bool operator==(const RasterMarkerEntry&) const = default;
};

/// The markers of one layer, as its file lists them:
///
///     (0,    "big.png",   "big_i.png")    // comments as in C++
///     (2645, "small.png", "small_i.png")
struct RasterMarkerList {
    /// One broken entry leaves the list empty. What follows the last entry without beginning another is ignored.
    static RasterMarkerList Parse(std::wstring_view text);

    std::vector<RasterMarkerEntry> entries;
};
