#include "platform/drawing/WinImage.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/PictureFile.h"
#include "platform/drawing/pictures/Dib.h"
#include "platform/drawing/raster/Blending.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr BYTE kOpaque = 255;

/// Widens a colour's share of 5 or 6 bits, so that its most becomes 255.
BYTE Widened(unsigned value, unsigned most) {
    return static_cast<BYTE>(value * kOpaque / most);
}

} // namespace

fipWinImage::fipWinImage(unsigned width, unsigned height, unsigned bitsPerPixel) {
    constexpr unsigned kDepths[] = {1, 4, 8, 16, 24, 32};
    if (width == 0 || height == 0 || !Platform::IsSanePictureSize(width, height) ||
        std::ranges::count(kDepths, bitsPerPixel) == 0)
        return;
    m_width = width;
    m_height = height;
    m_bitsPerPixel = bitsPerPixel;
    m_pixels.resize(height * RowSize());
    if (bitsPerPixel > 8)
        return;
    const unsigned last = (1u << bitsPerPixel) - 1;
    for (unsigned index = 0; index <= last; ++index) {
        const auto grey = static_cast<BYTE>(index * kOpaque / last);
        m_palette.push_back({grey, grey, grey, 0});
    }
}

BYTE fipWinImage::getPixelIndex(unsigned x, unsigned row) const {
    const unsigned bit = x * m_bitsPerPixel;
    return Row(row)[bit / 8] >> (8 - m_bitsPerPixel - bit % 8) & (m_palette.size() - 1);
}

void fipWinImage::setPixelIndex(unsigned x, unsigned row, BYTE index) {
    const unsigned bit = x * m_bitsPerPixel, shift = 8 - m_bitsPerPixel - bit % 8;
    const auto mask = static_cast<unsigned>(m_palette.size() - 1);
    BYTE& byte = Row(row)[bit / 8];
    byte = static_cast<BYTE>((byte & ~(mask << shift)) | (index & mask) << shift);
}

RGBQUAD fipWinImage::getPixelColor(unsigned x, unsigned row) const {
    const BYTE* bytes = Row(row).data() + std::size_t{x} * m_bitsPerPixel / 8;
    if (m_bitsPerPixel <= 8) {
        const BYTE index = getPixelIndex(x, row);
        const RGBQUAD colour = m_palette[index];
        return {colour.rgbBlue, colour.rgbGreen, colour.rgbRed,
                index < paletteAlpha.size() ? paletteAlpha[index] : kOpaque};
    }
    if (m_bitsPerPixel == 16) {
        const unsigned pixel = bytes[0] | bytes[1] << 8, green = hasSixBitsOfGreen ? 63 : 31;
        return {Widened(pixel & 31, 31), Widened(pixel >> 5 & green, green),
                Widened(pixel >> (hasSixBitsOfGreen ? 11 : 10) & 31, 31), kOpaque};
    }
    return {bytes[0], bytes[1], bytes[2], m_bitsPerPixel == 32 ? bytes[3] : kOpaque};
}

void fipWinImage::setPixelColor(unsigned x, unsigned row, RGBQUAD colour) {
    std::memcpy(Row(row).data() + std::size_t{x} * m_bitsPerPixel / 8, &colour, m_bitsPerPixel / 8);
}

/// In 32 bits.
void fipWinImage::CopyRow(unsigned row, RGBQUAD* target) const {
    const BYTE* next = Row(row).data();
    if (m_bitsPerPixel == 32)
        std::memcpy(target, next, m_width * sizeof *target);
    else if (m_bitsPerPixel == 24)
        for (unsigned x = 0; x < m_width; ++x, next += 3)
            target[x] = {next[0], next[1], next[2], kOpaque};
    else
        for (unsigned x = 0; x < m_width; ++x)
            target[x] = getPixelColor(x, row);
}

fipWinImage fipWinImage::MakeEmptyCopy(unsigned bitsPerPixel) const {
    fipWinImage copy(m_width, m_height, bitsPerPixel);
    copy.background = background;
    return copy;
}

void fipWinImage::convertTo24Bits() {
    if (!isValid() || m_bitsPerPixel == 24)
        return;
    fipWinImage result = MakeEmptyCopy(24);
    std::vector<RGBQUAD> colours(m_width);
    for (unsigned row = 0; row < m_height; ++row) {
        CopyRow(row, colours.data());
        BYTE* next = result.Row(row).data();
        for (const RGBQUAD colour : colours) {
            *next++ = colour.rgbBlue;
            *next++ = colour.rgbGreen;
            *next++ = colour.rgbRed;
        }
    }
    *this = std::move(result);
}

void fipWinImage::convertTo32Bits() {
    if (!isValid() || m_bitsPerPixel == 32)
        return;
    fipWinImage result = MakeEmptyCopy(32);
    for (unsigned row = 0; row < m_height; ++row)
        CopyRow(row, result.Pixels(row).data());
    *this = std::move(result);
}

bool fipWinImage::copyFromBitmap(HBITMAP bitmap) {
    BITMAP shape{};
    if (!GetObjectW(bitmap, sizeof shape, &shape))
        return false;
    *this = fipWinImage(shape.bmWidth, shape.bmHeight, shape.bmBitsPixel);
    struct {
        BITMAPINFO info;
        RGBQUAD secondColour;
    } format{{{sizeof(BITMAPINFOHEADER), shape.bmWidth, shape.bmHeight, 1, shape.bmBitsPixel, BI_RGB}}};
    if (!isValid() || !GetDIBits(nullptr, bitmap, 0, shape.bmHeight, m_pixels.data(), &format.info, DIB_RGB_COLORS)) {
        *this = {};
        return false;
    }
    if (shape.bmBitsPixel == 1)
        m_palette = {format.info.bmiColors[0], format.secondColour};
    else if (!Platform::HasAlpha(*this)) // as drawing leaves it, which must not read as "invisible"
        convertTo24Bits();
    return true;
}

void fipWinImage::WritePixels(Platform::Pixel* target) const {
    for (unsigned row = m_height; row-- > 0; target += m_width) {
        CopyRow(row, reinterpret_cast<RGBQUAD*>(target));
        std::transform(target, target + m_width, target, Platform::Premultiplied);
    }
}

HBITMAP fipWinImage::createBitmap() const {
    const auto [width, height] = getSize();
    const BITMAPINFO format{{sizeof(BITMAPINFOHEADER), width, -height, 1, 32, BI_RGB}};
    void* bits = nullptr;
    const HBITMAP bitmap = isValid() ? CreateDIBSection(nullptr, &format, DIB_RGB_COLORS, &bits, nullptr, 0) : nullptr;
    if (!bitmap)
        return nullptr;
    WritePixels(static_cast<Platform::Pixel*>(bits));
    Platform::ShareFinePicture(bitmap, m_finePicture.found);
    return bitmap;
}

bool fipWinImage::draw(HDC dc, const RECT& target) const {
    const HBITMAP bitmap = createBitmap();
    if (!bitmap)
        return false;
    const HDC source = CreateCompatibleDC(dc);
    SelectObject(source, bitmap);
    const BOOL drawn = AlphaBlend(dc, target.left, target.top, Width(target), Height(target), source, 0, 0, m_width,
                                  m_height, {AC_SRC_OVER, 0, kOpaque, AC_SRC_ALPHA});
    DeleteDC(source);
    DeleteObject(bitmap);
    return drawn;
}
