#pragma once

#include "map/engine/device/DibSection.h"

#include <vector>

namespace jqMap {

/// Where the map's origin lies among a picture's pixels.
struct PixelOrigin {
    std::int64_t x = 0;
    std::int64_t y = 0;
};

/// The ground of one picture, kept for the next, which often shows the same place a little moved. Where a pixel is kept
/// follows from its place on the map alone, so what stays in sight never moves in memory.
class KeptGround {
public:
    bool IsEmpty() const { return !m_memory; }
    void Forget() { m_memory = nullptr; }

    /// Keeps a whole picture, in a bitmap that has room for it and stays as it is until Forget.
    void Keep(const DibSection& picture, PixelOrigin origin, DibSection& memory);
    /// Keeps a part that has been drawn anew.
    void Keep(const DibSection& picture, PixelOrigin origin, const RECT& part);

    /// Whether most of a picture is known.
    bool Shows(const DibSection& picture, PixelOrigin origin) const;
    /// Puts that into a picture of the same size, and returns the parts that are not known.
    std::vector<RECT> PutInto(const DibSection& picture, PixelOrigin origin);

    /// How far the map has moved since the first picture.
    POINT GetWay(PixelOrigin origin) const;

    bool isSmooth = false; ///< As its new parts have to be, too.

private:
    template <class Copy>
    void ForEachRun(const DibSection& picture, PixelOrigin origin, const RECT& part, Copy copy) const;

    std::uint32_t* m_memory = nullptr;
    PixelOrigin m_first;
    PixelOrigin m_latest;
};

} // namespace jqMap
