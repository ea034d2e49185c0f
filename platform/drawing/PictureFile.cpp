#include "platform/drawing/PictureFile.h"

#include "platform/PluginCalls.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/PicturePixels.h"
#include "platform/drawing/pictures/AnyFormat.h"
#include "platform/drawing/pictures/Transforms.h"

#include <algorithm>
#include <cstring>

namespace Platform {
namespace {

constexpr unsigned kLongestSide = 32767;

/// In 32 bits a pixel; not valid for what is no picture, or no sane one.
fipWinImage Load(FileBytes file) {
    fipWinImage picture = ReadPicture(file, true);
    picture.convertTo32Bits();
    return picture;
}

Pixel WithoutAlphaFactor(Pixel pixel) {
    const unsigned alpha = pixel >> 24;
    const auto channel = [&](int shift) {
        return std::min(255u, ((pixel >> shift & 0xFF) * 255 + alpha / 2) / alpha) << shift;
    };
    return alpha ? alpha << 24 | channel(16) | channel(8) | channel(0) : 0;
}

void ForEachPixel(fipWinImage& picture, const auto& change) {
    for (unsigned row = 0; row < picture.getHeight(); ++row) {
        auto* const pixels = reinterpret_cast<Pixel*>(picture.Pixels(row).data());
        std::transform(pixels, pixels + picture.getWidth(), pixels, change);
    }
}

/// One that has 32 bits.
void Resize(fipWinImage& picture, SIZE size) {
    if (size == picture.getSize())
        return;
    Premultiply(picture);
    picture = Resized(std::move(picture), size, Filter::Bilinear);
    ForEachPixel(picture, WithoutAlphaFactor);
}

Pixel Product(Pixel a, Pixel b) {
    const auto channel = [&](int shift) { return ((a >> shift & 0xFF) * (b >> shift & 0xFF) + 127) / 255 << shift; };
    return channel(24) | channel(16) | channel(8) | channel(0);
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

bool HasSaneIconBitmap(FileBytes iconFile, std::size_t page) {
    return page < INT32_MAX && ReadIco(iconFile, static_cast<int>(page), false).isValid();
}

std::optional<Surface> ReadPicturePixels(std::span<const BYTE> file, SIZE most) {
    fipWinImage picture = Load(file);
    if (!picture.isValid())
        return std::nullopt;
    Resize(picture, FittingSize(picture.getSize(), most));

    const SIZE size = picture.getSize();
    Surface pixels(size.cx, size.cy);
    for (int y = 0; y < size.cy; ++y)
        std::memcpy(pixels.Row(y), picture.Row(size.cy - 1 - y).data(), size.cx * sizeof(Pixel));
    return pixels;
}

std::string ShrinkPictureFile(std::span<const BYTE> bytes, SIZE most) {
    const SIZE size = ReadPictureSize(bytes), fitting = FittingSize(size, most);
    fipWinImage picture = size.cx > 0 && fitting != size ? Load(bytes) : fipWinImage();
    if (!picture.isValid())
        return {};
    Resize(picture, fitting);
    return WritePicture(picture, FormatOf(bytes));
}

std::string FinishPictureFile(std::span<const BYTE> bytes, SIZE most, double scale, DWORD tint) {
    fipWinImage picture = Load(bytes);
    if (!picture.isValid())
        return {};
    const SIZE usual = FittingSize(picture.getSize(), most);
    const auto scaled = [&](LONG side) { return std::lround(std::clamp(side * scale, 1.0, double{kLongestSide})); };
    const SIZE wanted{static_cast<LONG>(scaled(usual.cx)), static_cast<LONG>(scaled(usual.cy))};
    Resize(picture, FittingSize(wanted, most));
    ForEachPixel(picture, [&](Pixel pixel) { return Product(pixel, tint); });
    return WritePng(picture);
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
