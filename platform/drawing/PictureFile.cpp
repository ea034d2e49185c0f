#include "platform/drawing/PictureFile.h"

#include "platform/drawing/ImageLibrary.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/PicturePixels.h"
#include "platform/system/FreeWith.h"

#include <algorithm>
#include <cstring>

namespace Platform {
namespace {

constexpr unsigned kLongestSide = 32767;

using Image = std::unique_ptr<FIBITMAP, FreeWith<FreeImage_Unload>>;
using Memory = std::unique_ptr<FIMEMORY, FreeWith<FreeImage_CloseMemory>>;

SIZE SizeOf(FIBITMAP& image) {
    return {static_cast<LONG>(FreeImage_GetWidth(&image)), static_cast<LONG>(FreeImage_GetHeight(&image))};
}

/// Copies it when it lies in the file as a whole.
template <class Value>
bool ReadAt(std::span<const BYTE> file, std::size_t offset, Value& value) {
    if (offset > file.size() || file.size() - offset < sizeof value)
        return false;
    std::memcpy(&value, file.data() + offset, sizeof value);
    return true;
}

struct Header {
    FREE_IMAGE_FORMAT format;
    SIZE size;
};

/// Nothing for what is no picture, or no sane one.
std::optional<Header> ReadHeader(std::span<const BYTE> file, FIMEMORY& memory) {
    const FREE_IMAGE_FORMAT format = FreeImage_GetFileTypeFromMemory(&memory, 0);
    if (format != FIF_PNG && format != FIF_JPEG && format != FIF_BMP && format != FIF_ICO)
        return std::nullopt;
    if (format == FIF_ICO && !HasSaneIconBitmap(file))
        return std::nullopt;

    const Image header(FreeImage_LoadFromMemory(format, &memory, FIF_LOAD_NOPIXELS));
    if (!header || !IsSanePictureSize(FreeImage_GetWidth(header.get()), FreeImage_GetHeight(header.get())))
        return std::nullopt;
    FreeImage_SeekMemory(&memory, 0, SEEK_SET);
    return Header{format, SizeOf(*header)};
}

/// The library only reads from it.
Memory OpenMemory(std::span<const BYTE> file) {
    return Memory(FreeImage_OpenMemory(const_cast<BYTE*>(file.data()), static_cast<DWORD>(file.size())));
}

/// In 32 bits a pixel; null for what is no picture, or no sane one.
Image Load(std::span<const BYTE> file) {
    const Memory memory = OpenMemory(file);
    const auto header = ReadHeader(file, *memory);
    if (!header)
        return nullptr;
    const FREE_IMAGE_FORMAT format = header->format;
    const Image image(FreeImage_LoadFromMemory(format, memory.get(), format == FIF_ICO ? ICO_MAKEALPHA : 0));
    if (image && format == FIF_BMP)
        IgnoreUnusedAlpha(*image);
    return Image(image ? FreeImage_ConvertTo32Bits(image.get()) : nullptr);
}

Pixel WithoutAlphaFactor(Pixel pixel) {
    const unsigned alpha = pixel >> 24;
    const auto channel = [&](int shift) {
        return std::min(255u, ((pixel >> shift & 0xFF) * 255 + alpha / 2) / alpha) << shift;
    };
    return alpha ? alpha << 24 | channel(16) | channel(8) | channel(0) : 0;
}

void ForEachPixel(FIBITMAP& image, const auto& change) {
    const SIZE size = SizeOf(image);
    for (int row = 0; row < size.cy; ++row) {
        auto* const pixels = reinterpret_cast<Pixel*>(FreeImage_GetScanLine(&image, row));
        std::transform(pixels, pixels + size.cx, pixels, change);
    }
}

Image Resized(Image image, SIZE size) {
    // Or the colour behind transparent pixels would show at their edges.
    FreeImage_PreMultiplyWithAlpha(image.get());
    Image resized(FreeImage_Rescale(image.get(), size.cx, size.cy, FILTER_BILINEAR));
    if (resized)
        ForEachPixel(*resized, WithoutAlphaFactor);
    return resized;
}

Pixel Product(Pixel a, Pixel b) {
    const auto channel = [&](int shift) { return ((a >> shift & 0xFF) * (b >> shift & 0xFF) + 127) / 255 << shift; };
    return channel(24) | channel(16) | channel(8) | channel(0);
}

std::string Encoded(FIBITMAP& image, FREE_IMAGE_FORMAT format) {
    const Memory written(FreeImage_OpenMemory());
    BYTE* data = nullptr;
    DWORD size = 0;
    if (!FreeImage_SaveToMemory(format, &image, written.get()) || !FreeImage_AcquireMemory(written.get(), &data, &size))
        return {};
    return {reinterpret_cast<const char*>(data), size};
}

SIZE FittingSize(SIZE full, SIZE most) {
    const double ratio = std::max({1.0, double(full.cx) / most.cx, double(full.cy) / most.cy});
    const auto side = [&](LONG length) { return std::max(1L, std::lround(length / ratio)); };
    return {static_cast<LONG>(side(full.cx)), static_cast<LONG>(side(full.cy))};
}

} // namespace

bool IsSanePictureSize(unsigned width, unsigned height) {
    return width <= kLongestSide && height <= kLongestSide && width * height <= kMostPicturePixels;
}

bool HasSaneIconBitmap(std::span<const BYTE> iconFile, std::size_t page) {
    constexpr std::size_t kFirstPictureOffset = 18;
    constexpr std::size_t kEntrySize = 16;
    constexpr char kPngSignature[] = {'\x89', 'P', 'N', 'G', '\r', '\n', '\x1A', '\n'};
    constexpr WORD kDepths[] = {1, 4, 8, 16, 24, 32};

    DWORD offset = 0;
    if (!ReadAt(iconFile, kFirstPictureOffset + page * kEntrySize, offset))
        return false;
    if (char start[sizeof kPngSignature]; ReadAt(iconFile, offset, start) && std::ranges::equal(start, kPngSignature))
        return true;
    BITMAPINFOHEADER header;
    return ReadAt(iconFile, offset, header) && header.biWidth > 0 && header.biHeight > 0 &&
           IsSanePictureSize(header.biWidth, header.biHeight / 2) &&
           std::ranges::count(kDepths, header.biBitCount) != 0;
}

void IgnoreUnusedAlpha(FIBITMAP& image) {
    constexpr Pixel kOpaque = 0xFF000000;
    if (FreeImage_GetBPP(&image) != 32)
        return;
    const SIZE size = SizeOf(image);
    const std::span pixels(reinterpret_cast<Pixel*>(FreeImage_GetBits(&image)), std::size_t(size.cx) * size.cy);
    if (std::ranges::any_of(pixels, [](Pixel pixel) { return (pixel & kOpaque) != 0; }))
        return;
    for (Pixel& pixel : pixels)
        pixel |= kOpaque;
    FreeImage_SetTransparent(&image, FALSE);
}

std::optional<Surface> ReadPicturePixels(std::span<const BYTE> file, SIZE most) {
    Image image = Load(file);
    if (!image)
        return std::nullopt;

    if (const SIZE fitting = FittingSize(SizeOf(*image), most); fitting != SizeOf(*image))
        image = Resized(std::move(image), fitting);
    if (!image)
        return std::nullopt;

    const SIZE size = SizeOf(*image);
    Surface pixels(size.cx, size.cy);
    for (int y = 0; y < size.cy; ++y)
        std::memcpy(pixels.Row(y), FreeImage_GetScanLine(image.get(), size.cy - 1 - y), size.cx * sizeof(Pixel));
    return pixels;
}

std::string ShrinkPictureFile(std::span<const BYTE> bytes, SIZE most) {
    const auto header = ReadHeader(bytes, *OpenMemory(bytes));
    const SIZE fitting = header ? FittingSize(header->size, most) : SIZE{};
    Image image = header && fitting != header->size ? Load(bytes) : nullptr;
    image = image ? Resized(std::move(image), fitting) : nullptr;
    if (image && header->format == FIF_JPEG) // which has no alpha
        image.reset(FreeImage_ConvertTo24Bits(image.get()));
    return image ? Encoded(*image, header->format) : "";
}

std::string FinishPictureFile(std::span<const BYTE> bytes, SIZE most, double scale, DWORD tint) {
    Image image = Load(bytes);
    if (!image)
        return {};
    const SIZE usual = FittingSize(SizeOf(*image), most);
    const auto scaled = [&](LONG side) { return std::lround(std::clamp(side * scale, 1.0, double{kLongestSide})); };
    const SIZE wanted{static_cast<LONG>(scaled(usual.cx)), static_cast<LONG>(scaled(usual.cy))};
    if (const SIZE size = FittingSize(wanted, most); size != SizeOf(*image))
        image = Resized(std::move(image), size);
    if (!image)
        return {};
    ForEachPixel(*image, [&](Pixel pixel) { return Product(pixel, tint); });
    return Encoded(*image, FIF_PNG);
}

HICON CreateIconFromPictureFile(std::span<const BYTE> bytes, SIZE size) {
    const auto picture = size.cx > 0 && size.cy > 0 ? ReadPicturePixels(bytes, size) : std::nullopt;
    if (!picture)
        return nullptr;
    Surface pixels(size.cx, size.cy);
    const int left = (size.cx - picture->Width()) / 2, top = (size.cy - picture->Height()) / 2;
    for (int y = 0; y < picture->Height(); ++y)
        std::copy_n(picture->Row(y), picture->Width(), pixels.Row(top + y) + left);
    return CreateIconFromPicture({std::move(pixels), {}, false});
}

} // namespace Platform
