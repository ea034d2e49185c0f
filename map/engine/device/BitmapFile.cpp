#include "map/engine/device/BitmapFile.h"

#include "map/engine/data/stream/JQMemoryStream.h"
#include "map/engine/device/MemoryBitmap.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace jqMap {

namespace {

constexpr WORD kSignature = 0x4D42; // "BM"
constexpr std::size_t kFileHeaderSize = 14;
constexpr std::size_t kBitsOffsetPosition = 10;
constexpr std::size_t kCoreHeaderSize = 12;
constexpr std::size_t kCoreBitCountPosition = 10;
constexpr int kMostPaletteBits = 8;

/// What lies beyond the bytes reads as zero.
template <class Value>
Value ValueAt(std::span<const BYTE> bytes, std::size_t position) {
    Value value{};
    if (position < bytes.size())
        std::memcpy(&value, &bytes[position], std::min(sizeof value, bytes.size() - position));
    return value;
}

template <class Value>
bool IsOneOf(Value value, std::initializer_list<int> values) {
    return std::ranges::any_of(values, [value](int each) { return Value(each) == value; });
}

std::uint64_t RowSize(std::uint64_t width, int bitCount) {
    return (width * bitCount + 31) / 32 * 4;
}

std::uint64_t PaletteEntries(const BITMAPINFOHEADER& header) {
    const bool full = header.biClrUsed == 0 && header.biBitCount > 0 && header.biBitCount <= kMostPaletteBits;
    return full ? 1u << header.biBitCount : header.biClrUsed;
}

/// The size of the header and the colour table.
std::optional<std::uint64_t> BitsOffset(std::span<const BYTE> bitmap) {
    const auto header = ValueAt<BITMAPINFOHEADER>(bitmap, 0);
    if (header.biSize == kCoreHeaderSize) {
        const auto bitCount = ValueAt<WORD>(bitmap, kCoreBitCountPosition);
        return kCoreHeaderSize + (IsOneOf(bitCount, {1, 4, 8}) ? 3u << bitCount : 0);
    }
    if (!IsOneOf(header.biSize, {40, 108, 124}) || header.biPlanes != 1 ||
        !IsOneOf(header.biBitCount, {0, 1, 4, 8, 16, 24, 32}))
        return std::nullopt;
    const bool masksFollow = header.biSize == sizeof header && header.biCompression == BI_BITFIELDS;
    return header.biSize + (masksFollow ? 3 * sizeof(DWORD) : 0) + PaletteEntries(header) * sizeof(RGBQUAD);
}

} // namespace

std::vector<BYTE> MakeBitmapFile(int width, int height, std::span<const COLORREF> colours) {
    constexpr WORD kBitCount = 24;
    jqcmp::JQMemoryOutputStream out;
    out.WriteNumber(BITMAPINFOHEADER{sizeof(BITMAPINFOHEADER), width, height, 1, kBitCount, BI_RGB, 0, 0, 0, 0, 0});
    for (int y = height - 1; y >= 0; --y) {
        std::vector<BYTE> row;
        for (const COLORREF colour : colours.subspan(std::size_t(y) * width, width))
            row.insert(row.end(), {GetBValue(colour), GetGValue(colour), GetRValue(colour)});
        row.resize(RowSize(width, kBitCount));
        out.WriteBytes(row);
    }
    return AddBitmapFileHeader(out.GetBytes());
}

std::vector<BYTE> AddBitmapFileHeader(std::span<const BYTE> bitmap) {
    jqcmp::JQMemoryOutputStream out;
    if (const auto offset = BitsOffset(bitmap)) {
        out.WriteNumber(kSignature);
        out.WriteNumber<DWORD>(kFileHeaderSize + bitmap.size());
        out.WriteNumber<DWORD>(0);
        out.WriteNumber<DWORD>(kFileHeaderSize + *offset);
    }
    out.WriteBytes(bitmap);
    return out.GetBytes();
}

bool DecodeBitmapFile(std::span<const BYTE> file, MemoryBitmap& bitmap) {
    struct {
        BITMAPINFOHEADER header;
        std::array<RGBQUAD, 1 << kMostPaletteBits> palette;
    } info;
    BITMAPINFOHEADER& header = info.header = ValueAt<BITMAPINFOHEADER>(file, kFileHeaderSize);
    if (header.biSize < sizeof header || header.biCompression != BI_RGB || header.biWidth <= 0 ||
        !IsOneOf(header.biBitCount, {1, 4, 8, 16, 24, 32}))
        return false;
    const std::size_t offset = ValueAt<DWORD>(file, kBitsOffsetPosition);
    const std::uint64_t height = std::abs(std::int64_t{header.biHeight});
    if (offset > file.size() || height > (file.size() - offset) / RowSize(header.biWidth, header.biBitCount))
        return false;

    info.palette = ValueAt<decltype(info.palette)>(file, kFileHeaderSize + header.biSize);
    header.biSize = sizeof header;
    header.biClrUsed = 0;
    const std::vector<BYTE> alignedBits(file.begin() + offset, file.end());
    return bitmap.Create(nullptr, header.biWidth, height) &&
           SetDIBits(nullptr, bitmap.GetBitmap(), 0, height, alignedBits.data(),
                     reinterpret_cast<const BITMAPINFO*>(&info), DIB_RGB_COLORS) > 0;
}

} // namespace jqMap
