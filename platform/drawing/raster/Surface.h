#pragma once

#include "platform/drawing/Fineness.h"

#include <atomic>
#include <cstdlib>
#include <memory>

namespace Platform {

class Letters;
struct FinePair;

/// 0xAARRGGBB
using Pixel = std::uint32_t;

constexpr Pixel kColourBits = 0x00FFFFFF;
constexpr Pixel kAlphaBits = 0xFF000000;

constexpr Pixel ToPixel(COLORREF colour) {
    return GetRValue(colour) << 16 | GetGValue(colour) << 8 | GetBValue(colour);
}

constexpr COLORREF ToColour(Pixel pixel) {
    return ToPixel(pixel);
}

/// The larger picture that was last found for a plain one (platform/drawing/FinePictures.h). Threads may share it.
using FoundFinePicture = std::atomic<std::shared_ptr<const FinePair>>;

/// A block of pixels, all 0 at first. Row 0 is the top one, wherever it lies in memory.
class Surface {
public:
    enum class RowOrder { TopDown, BottomUp };

    static constexpr int kMaxSide = 65536;

    /// Negative sizes count as 0. Throws std::bad_alloc beyond kMaxSide or 1 GB.
    Surface(int width, int height, RowOrder order = RowOrder::TopDown);

    /// At most this fine: with less memory to the unit where it would be too large.
    static Surface OfUnits(SIZE size, Fineness fineness, RowOrder order = RowOrder::TopDown);

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    RECT Bounds() const { return {0, 0, m_width, m_height}; }
    SIZE SizeInUnits() const {
        return {static_cast<LONG>(fineness.ToUnits(m_width)), static_cast<LONG>(fineness.ToUnits(m_height))};
    }

    /// Pixels from one row to the row below it; negative when bottom-up.
    std::ptrdiff_t Stride() const { return m_stride; }

    Pixel* Row(std::ptrdiff_t y) { return m_top + y * m_stride; }
    const Pixel* Row(std::ptrdiff_t y) const { return m_top + y * m_stride; }

    /// The lowest address.
    Pixel* Memory() { return m_memory.get(); }

    /// A top-down copy of an area that lies inside the surface.
    Surface Copy(const RECT& area) const;

    Fineness fineness;

    /// Null unless letters were recorded on it (Letters.h).
    std::shared_ptr<Letters> letters;

    /// Never null. A copy has its own.
    std::shared_ptr<FoundFinePicture> finePicture = std::make_shared<FoundFinePicture>();

private:
    struct Free {
        void operator()(Pixel* memory) const { std::free(memory); }
    };

    int m_width;
    int m_height;
    std::ptrdiff_t m_stride;
    std::unique_ptr<Pixel, Free> m_memory;
    Pixel* m_top;
};

} // namespace Platform
