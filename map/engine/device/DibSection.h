#pragma once

#include "platform/drawing/Drawing.h"

#include <span>

namespace jqMap {

/// Owns a 32-bit bitmap whose pixels lie in memory, lowest row first. It must not be selected when it goes.
class DibSection {
public:
    DibSection() = default;
    DibSection(const DibSection&) = delete;
    DibSection& operator=(const DibSection&) = delete;
    ~DibSection() { Release(); }

    /// False, leaving no bitmap and the reason with GetLastError, when it cannot be made.
    bool Create(SIZE size);
    void Release();

    HBITMAP GetHandle() const { return m_handle; }
    std::uint32_t* GetBits() const { return static_cast<std::uint32_t*>(m_bits); }
    std::span<std::uint32_t> GetPixels() const { return {GetBits(), std::size_t(GetSize().cx) * GetSize().cy}; }
    const BITMAPINFO& GetInfo() const { return m_info; }
    SIZE GetSize() const { return {m_info.bmiHeader.biWidth, m_info.bmiHeader.biHeight}; }

    /// The pixel that shows a colour.
    static std::uint32_t PixelOf(COLORREF colour);
    /// The pixels from that corner on become means of four of the source, all of which must find room.
    void ReduceFrom(const DibSection& source, POINT corner);

private:
    HBITMAP m_handle = nullptr;
    void* m_bits = nullptr;
    BITMAPINFO m_info{};
};

} // namespace jqMap
