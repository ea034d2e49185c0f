#pragma once

#include "map/engine/device/DibSection.h"
#include "platform/drawing/Fineness.h"

namespace jqMap {

/// A 32-bit bitmap, lowest row first, selected into a memory context of its own.
class MemoryBitmap {
public:
    MemoryBitmap() = default;
    MemoryBitmap(const MemoryBitmap&) = delete;
    MemoryBitmap& operator=(const MemoryBitmap&) = delete;
    ~MemoryBitmap() { Release(); }

    /// The reference may be null. A bitmap of that size is kept as it is. False, leaving none, when none can be made.
    /// Sizes are in units, along each of which there are as many pixels as asked for.
    bool Create(HDC reference, int width, int height, Platform::Fineness fineness = {});
    void Release();

    HDC GetDC() const { return m_dc; }
    HBITMAP GetBitmap() const { return m_bitmap.GetHandle(); }
    void* GetBits() const { return m_bitmap.GetBits(); }
    std::span<std::uint32_t> GetPixels() const { return m_bitmap.GetPixels(); }
    int GetWidth() const { return m_size.cx; }
    int GetHeight() const { return m_size.cy; }

private:
    DibSection m_bitmap;
    SIZE m_size{};
    Platform::Fineness m_fineness;
    HDC m_dc = nullptr;
    HGDIOBJ m_stockBitmap = nullptr;
};

} // namespace jqMap
