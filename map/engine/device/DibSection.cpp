#include "map/engine/device/DibSection.h"

#include "map/engine/device/Rows.h"

#include <cstring>

namespace jqMap {

namespace {

// The compiler keeps these in vector registers.
using FourPixels = std::uint32_t __attribute__((vector_size(16)));

/// Of four pixels, or of four such groups, channel by channel. Every other channel is summed in a lane of 16 bits.
template <class Pixels>
Pixels Mean(Pixels a, Pixels b, Pixels c, Pixels d) {
    constexpr std::uint32_t kEven = 0x00FF00FF;
    const Pixels even = (a & kEven) + (b & kEven) + (c & kEven) + (d & kEven);
    const Pixels odd = (a >> 8 & kEven) + (b >> 8 & kEven) + (c >> 8 & kEven) + (d >> 8 & kEven);
    return (even >> 2 & kEven) | (odd >> 2 & kEven) << 8;
}

FourPixels Load(const std::uint32_t* pixels) {
    FourPixels four;
    std::memcpy(&four, pixels, sizeof four);
    return four;
}

void ReduceRow(const std::uint32_t* upper, const std::uint32_t* lower, std::uint32_t* target, int width) {
    constexpr FourPixels kLefts{0, 2, 4, 6};
    constexpr FourPixels kRights{1, 3, 5, 7};
    for (; width >= 4; width -= 4, upper += 8, lower += 8, target += 4) {
        const FourPixels a = Load(upper), b = Load(upper + 4), c = Load(lower), d = Load(lower + 4);
        const FourPixels mean = Mean(__builtin_shuffle(a, b, kLefts), __builtin_shuffle(a, b, kRights),
                                     __builtin_shuffle(c, d, kLefts), __builtin_shuffle(c, d, kRights));
        std::memcpy(target, &mean, sizeof mean);
    }
    for (; width > 0; --width, upper += 2, lower += 2)
        *target++ = Mean(upper[0], upper[1], lower[0], lower[1]);
}

} // namespace

bool DibSection::Create(SIZE size) {
    Release();
    BITMAPINFO info{};
    info.bmiHeader.biSize = sizeof info.bmiHeader;
    info.bmiHeader.biWidth = size.cx;
    info.bmiHeader.biHeight = std::max(size.cy, 0);
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    m_handle = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &m_bits, nullptr, 0);
    if (m_handle)
        m_info = info;
    return m_handle != nullptr;
}

void DibSection::Release() {
    if (m_handle)
        DeleteObject(m_handle);
    m_handle = nullptr;
    m_bits = nullptr;
    m_info = {};
}

std::uint32_t DibSection::PixelOf(COLORREF colour) {
    return GetRValue(colour) << 16 | GetGValue(colour) << 8 | GetBValue(colour);
}

void DibSection::ReduceFrom(const DibSection& source, POINT corner) {
    const auto [width, height] = GetSize();
    const int stride = source.GetSize().cx;
    const int rows = source.GetSize().cy / 2;
    ForEachRow(rows, [&, width = width, height = height](int row) {
        const std::uint32_t* pair = source.GetBits() + std::size_t(2 * row) * stride;
        const std::size_t line = height - corner.y - rows + row;
        ReduceRow(pair, pair + stride, GetBits() + line * width + corner.x, stride / 2);
    });
}

} // namespace jqMap
