#pragma once

#include "platform/drawing/Drawing.h"

#include <string>
#include <vector>

namespace Probe {

/// A picture's colours, the top row first.
struct Pixels {
    static Pixels Of(HDC dc, SIZE size);
    /// Throws for a file that is no picture.
    static Pixels Load(const std::string& path);

    COLORREF At(int x, int y) const { return colours[y * size.cx + x]; }

    SIZE size{};
    std::vector<COLORREF> colours;
};

} // namespace Probe
