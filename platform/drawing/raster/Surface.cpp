#include "platform/drawing/raster/Surface.h"

#include "platform/Rect.h"
#include "platform/drawing/raster/Letters.h"

#include <algorithm>
#include <new>

#include <sys/mman.h>
#include <unistd.h>

namespace Platform {
namespace {

constexpr std::size_t kMaxPixels = (1 << 30) / sizeof(Pixel);

/// The system takes longer to hand out thousands of small pages than such a picture to draw.
constexpr std::size_t kLeastInLargePages = 4 << 20;

void AskForLargePages(void* block, std::size_t size) {
    const std::size_t before = reinterpret_cast<std::uintptr_t>(block) % sysconf(_SC_PAGESIZE);
    madvise(static_cast<char*>(block) - before, size + before, MADV_HUGEPAGE);
}

Pixel* Allocate(int width, int height) {
    const std::size_t count = static_cast<std::size_t>(width) * height;
    if (width > Surface::kMaxSide || height > Surface::kMaxSide || count > kMaxPixels)
        throw std::bad_alloc();
    void* memory = std::calloc(std::max<std::size_t>(count, 1), sizeof(Pixel));
    if (!memory) {
        // As operator new would.
        if (const std::new_handler handler = std::get_new_handler())
            handler();
        throw std::bad_alloc();
    }
    if (count * sizeof(Pixel) >= kLeastInLargePages)
        AskForLargePages(memory, count * sizeof(Pixel));
    return static_cast<Pixel*>(memory);
}

} // namespace

Surface::Surface(int width, int height, RowOrder order)
    : m_width(std::max(width, 0)), m_height(std::max(height, 0)), m_stride(m_width),
      m_memory(Allocate(m_width, m_height)), m_top(m_memory.get()) {
    if (order == RowOrder::BottomUp && m_height > 0) {
        m_top = Row(m_height - 1);
        m_stride = -m_stride;
    }
}

Surface Surface::OfUnits(SIZE size, Fineness fineness, RowOrder order) {
    const auto side = [&](LONG units) { return fineness.ToPixels(std::max(units, 0)); };
    if (std::max(side(size.cx), side(size.cy)) > kMaxSide || side(size.cx) * side(size.cy) > std::int64_t{kMaxPixels})
        fineness = {};
    Surface surface(static_cast<int>(side(size.cx)), static_cast<int>(side(size.cy)), order);
    surface.fineness = fineness;
    return surface;
}

Surface Surface::Copy(const RECT& area) const {
    Surface copy(::Width(area), ::Height(area));
    copy.fineness = fineness;
    for (int y = 0; y < copy.m_height; ++y)
        std::copy_n(Row(area.top + y) + area.left, copy.m_width, copy.Row(y));
    if (letters)
        Letters::Carry({*this, {{area.left, area.top}, copy.m_width, copy.m_height}, AreaOf(copy)}, copy,
                       copy.Bounds());
    return copy;
}

} // namespace Platform
