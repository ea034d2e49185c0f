#pragma once

#include "platform/drawing/Bitmaps.h"
#include "platform/drawing/raster/Surface.h"

#include <array>
#include <optional>
#include <span>

namespace Platform {

/// How the rows of a device-independent bitmap lie in a caller's memory.
class DibFormat {
public:
    /// Nothing, with ERROR_INVALID_PARAMETER, for a size, depth or compression that is not supported.
    static std::optional<DibFormat> From(const BITMAPINFO* info, UINT usage);

    int Width() const { return m_header.biWidth; }
    int Height() const { return std::abs(m_header.biHeight); }
    bool IsBottomUp() const { return m_header.biHeight > 0; }
    std::size_t RowBytes() const { return (static_cast<std::size_t>(Width()) * m_header.biBitCount + 31) / 32 * 4; }

    /// How far from the top the row with this place in memory lies.
    int RowFromTop(int index) const { return IsBottomUp() ? Height() - 1 - index : index; }

    /// The bytes between the start of the header and the bits, in a bitmap that has all in one block.
    std::size_t PackedBitsOffset() const;

    /// Copies rows into the surface, as far as they fit; returns their number. Null bits copy nothing.
    int Read(const void* bits, UINT firstRow, UINT rows, Surface& target) const;

    bool CanWrite() const;
    int Write(const Surface& source, UINT firstRow, UINT rows, void* bits) const;

private:
    explicit DibFormat(const BITMAPINFO* info);

    std::size_t ColourCount() const;
    int RowsFrom(UINT firstRow, UINT rows) const;
    std::array<DWORD, 3> ChannelMasks() const;
    void ReadIndexed(const BYTE* row, std::span<Pixel> pixels) const;
    void ReadMasked(const BYTE* row, std::span<Pixel> pixels) const;
    void ReadRow(const BYTE* row, std::span<Pixel> pixels) const;
    void WriteRow(std::span<const Pixel> pixels, BYTE* row) const;

    const BYTE* m_info; ///< Not necessarily aligned.
    BITMAPINFOHEADER m_header;
};

} // namespace Platform
