#include "map/engine/device/KeptGround.h"

#include "map/engine/device/Rows.h"
#include "platform/Rect.h"

namespace jqMap {
namespace {

/// Never negative.
int Remainder(std::int64_t value, int divisor) {
    const int remainder = static_cast<int>(value % divisor);
    return remainder < 0 ? remainder + divisor : remainder;
}

/// The parts of a picture beyond its old edges, after all in it has moved to the right and down.
std::vector<RECT> NewParts(SIZE size, int dx, int dy) {
    const int top = std::max(dy, 0), bottom = std::min<int>(size.cy + dy, size.cy);
    std::vector<RECT> parts;
    if (dy != 0)
        parts.push_back(dy > 0 ? RECT{0, 0, size.cx, top} : RECT{0, bottom, size.cx, size.cy});
    if (dx != 0)
        parts.push_back(dx > 0 ? RECT{0, top, dx, bottom} : RECT{size.cx + dx, top, size.cx, bottom});
    return parts;
}

} // namespace

/// Calls `copy` with the beginning of each run of pixels in the picture and in the memory, and with its length.
template <class Copy>
void KeptGround::ForEachRun(const DibSection& picture, PixelOrigin origin, const RECT& part, Copy copy) const {
    const auto [width, height] = picture.GetSize();
    const int column = Remainder(part.left - origin.x, width);
    const int first = std::min<int>(Width(part), width - column);
    ForEachRow(Height(part), [&, width = width, height = height](int row) {
        const int y = part.top + row;
        std::uint32_t* const shown = picture.GetBits() + std::size_t(height - 1 - y) * width + part.left;
        std::uint32_t* const kept = m_memory + std::size_t(Remainder(y - origin.y, height)) * width;
        copy(shown, kept + column, first);
        copy(shown + first, kept, Width(part) - first);
    });
}

void KeptGround::Keep(const DibSection& picture, PixelOrigin origin, DibSection& memory) {
    m_memory = memory.GetBits();
    m_first = m_latest = origin;
    Keep(picture, origin, {0, 0, picture.GetSize().cx, picture.GetSize().cy});
}

void KeptGround::Keep(const DibSection& picture, PixelOrigin origin, const RECT& part) {
    ForEachRun(picture, origin, part,
               [](const std::uint32_t* shown, std::uint32_t* kept, int count) { std::copy_n(shown, count, kept); });
}

bool KeptGround::Shows(const DibSection& picture, PixelOrigin origin) const {
    constexpr double kMost = 0.25; // of it may be new, or drawing it whole takes no longer
    const auto [width, height] = picture.GetSize();
    return m_memory &&
           std::abs(double(origin.x - m_latest.x)) / width + std::abs(double(origin.y - m_latest.y)) / height < kMost;
}

std::vector<RECT> KeptGround::PutInto(const DibSection& picture, PixelOrigin origin) {
    ForEachRun(picture, origin, {0, 0, picture.GetSize().cx, picture.GetSize().cy},
               [](std::uint32_t* shown, const std::uint32_t* kept, int count) { std::copy_n(kept, count, shown); });
    const PixelOrigin before = std::exchange(m_latest, origin);
    return NewParts(picture.GetSize(), static_cast<int>(origin.x - before.x), static_cast<int>(origin.y - before.y));
}

POINT KeptGround::GetWay(PixelOrigin origin) const {
    return {static_cast<LONG>(origin.x - m_first.x), static_cast<LONG>(origin.y - m_first.y)};
}

} // namespace jqMap
