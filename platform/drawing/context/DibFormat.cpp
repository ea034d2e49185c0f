#include "platform/drawing/context/DibFormat.h"

#include "platform/drawing/context/ObjectTable.h"
#include "platform/drawing/raster/Blending.h"

#include <cstring>

namespace Platform {
namespace {

constexpr int kMaxIndexedDepth = 8;

DWORD ReadNumber(const BYTE* bytes, std::size_t size) {
    DWORD value = 0;
    std::memcpy(&value, bytes, size);
    return value;
}

bool IsSupported(const BITMAPINFOHEADER& header) {
    const int depth = header.biBitCount;
    const bool masked = depth == 16 || depth == 32;
    const auto fits = [](LONG side) { return side != 0 && side >= -Surface::kMaxSide && side <= Surface::kMaxSide; };
    return header.biSize >= sizeof header && header.biWidth > 0 && fits(header.biWidth) && fits(header.biHeight) &&
           (depth == 1 || depth == 4 || depth == 8 || depth == 24 || masked) &&
           (header.biCompression == BI_RGB || (header.biCompression == BI_BITFIELDS && masked));
}

Pixel Channel(DWORD value, DWORD mask) {
    return mask == 0 ? 0 : static_cast<Pixel>(std::uint64_t{value & mask} * 255 / mask);
}

} // namespace

DibFormat::DibFormat(const BITMAPINFO* info) : m_info(reinterpret_cast<const BYTE*>(info)) {
    std::memcpy(&m_header, m_info, sizeof m_header);
}

std::optional<DibFormat> DibFormat::From(const BITMAPINFO* info, UINT usage) {
    if (!info || usage != DIB_RGB_COLORS || !IsSupported(DibFormat(info).m_header))
        return Refuse<std::optional<DibFormat>>(ERROR_INVALID_PARAMETER);
    return DibFormat(info);
}

std::size_t DibFormat::PackedBitsOffset() const {
    const std::size_t masks = m_header.biCompression == BI_BITFIELDS ? sizeof ChannelMasks() : 0;
    return std::max<std::size_t>(m_header.biSize, sizeof m_header + masks) + ColourCount() * sizeof(RGBQUAD);
}

int DibFormat::Read(const void* bits, UINT firstRow, UINT rows, Surface& target) const {
    const int count = bits ? RowsFrom(firstRow, rows) : 0;
    const std::size_t width = std::min(Width(), target.Width());
    for (int i = 0; i < count; ++i) {
        if (const int y = RowFromTop(firstRow + i); y < target.Height())
            ReadRow(static_cast<const BYTE*>(bits) + i * RowBytes(), {target.Row(y), width});
    }
    return count;
}

bool DibFormat::CanWrite() const {
    const int depth = m_header.biBitCount;
    return m_header.biCompression == BI_RGB && (depth == 1 || depth == 24 || depth == 32);
}

int DibFormat::Write(const Surface& source, UINT firstRow, UINT rows, void* bits) const {
    const int count = RowsFrom(firstRow, rows);
    const std::size_t width = std::min(Width(), source.Width());
    for (int i = 0; i < count; ++i) {
        BYTE* row = static_cast<BYTE*>(bits) + i * RowBytes();
        std::fill_n(row, RowBytes(), 0);
        if (const int y = RowFromTop(firstRow + i); y < source.Height())
            WriteRow({source.Row(y), width}, row);
    }
    return count;
}

std::size_t DibFormat::ColourCount() const {
    if (m_header.biClrUsed == 0 && m_header.biBitCount <= kMaxIndexedDepth)
        return 1 << m_header.biBitCount;
    return m_header.biClrUsed;
}

int DibFormat::RowsFrom(UINT firstRow, UINT rows) const {
    const UINT height = Height();
    return firstRow < height ? static_cast<int>(std::min(rows, height - firstRow)) : 0;
}

std::array<DWORD, 3> DibFormat::ChannelMasks() const {
    std::array<DWORD, 3> masks{0x7C00, 0x03E0, 0x001F};
    if (m_header.biCompression == BI_BITFIELDS)
        std::memcpy(masks.data(), m_info + sizeof m_header, sizeof masks);
    return masks;
}

void DibFormat::ReadIndexed(const BYTE* row, std::span<Pixel> pixels) const {
    const int depth = m_header.biBitCount;
    const BYTE* colours = m_info + m_header.biSize;
    for (std::size_t bit = 0; Pixel & pixel : pixels) {
        const std::size_t index = row[bit / 8] >> (8 - depth - bit % 8) & ((1 << depth) - 1);
        pixel = index < ColourCount() ? ReadNumber(colours + index * sizeof(RGBQUAD), 3) : 0;
        bit += depth;
    }
}

void DibFormat::ReadMasked(const BYTE* row, std::span<Pixel> pixels) const {
    const auto [red, green, blue] = ChannelMasks();
    const std::size_t size = m_header.biBitCount / 8;
    for (std::size_t x = 0; x < pixels.size(); ++x) {
        const DWORD value = ReadNumber(row + x * size, size);
        pixels[x] = Channel(value, red) << 16 | Channel(value, green) << 8 | Channel(value, blue);
    }
}

void DibFormat::ReadRow(const BYTE* row, std::span<Pixel> pixels) const {
    if (m_header.biBitCount <= kMaxIndexedDepth) {
        ReadIndexed(row, pixels);
    } else if (m_header.biBitCount == 16 || m_header.biCompression == BI_BITFIELDS) {
        ReadMasked(row, pixels);
    } else if (m_header.biBitCount == 32) {
        std::memcpy(pixels.data(), row, pixels.size_bytes());
    } else {
        for (std::size_t x = 0; x < pixels.size(); ++x)
            pixels[x] = ReadNumber(row + x * 3, 3);
    }
}

void DibFormat::WriteRow(std::span<const Pixel> pixels, BYTE* row) const {
    if (m_header.biBitCount == 32) {
        std::memcpy(row, pixels.data(), pixels.size_bytes());
        return;
    }
    for (std::size_t x = 0; x < pixels.size(); ++x) {
        if (m_header.biBitCount == 24)
            std::memcpy(row + x * 3, &pixels[x], 3);
        else if (!IsBlack(pixels[x]))
            row[x / 8] |= 0x80 >> x % 8;
    }
}

} // namespace Platform
