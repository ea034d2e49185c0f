#include "core/drawing/WinImage.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"

#include <span>

namespace {

constexpr BYTE kOpaque = 255;

std::span<const RGBQUAD> RowOf(const fipImage& image, unsigned row) {
    return {reinterpret_cast<const RGBQUAD*>(image.getScanLine(row)), image.getWidth()};
}

bool HasAlpha(const fipImage& image) {
    for (unsigned row = 0; row < image.getHeight(); ++row)
        if (std::ranges::any_of(RowOf(image, row), &RGBQUAD::rgbReserved))
            return true;
    return false;
}

RGBQUAD Premultiplied(RGBQUAD pixel) {
    const auto scale = [&](BYTE channel) { return static_cast<BYTE>((channel * pixel.rgbReserved + 127) / kOpaque); };
    return {scale(pixel.rgbBlue), scale(pixel.rgbGreen), scale(pixel.rgbRed), pixel.rgbReserved};
}

} // namespace

BOOL fipWinImage::copyFromBitmap(HBITMAP bitmap) {
    BITMAP shape{};
    if (!GetObjectW(bitmap, sizeof shape, &shape) ||
        !setSize(FIT_BITMAP, shape.bmWidth, shape.bmHeight, shape.bmBitsPixel))
        return FALSE;
    struct {
        BITMAPINFO info;
        RGBQUAD secondColour;
    } format{{*getInfoHeader()}};
    if (!GetDIBits(nullptr, bitmap, 0, shape.bmHeight, accessPixels(), &format.info, DIB_RGB_COLORS)) {
        clear();
        return FALSE;
    }
    if (shape.bmBitsPixel == 1) {
        getPalette()[0] = format.info.bmiColors[0];
        getPalette()[1] = format.secondColour;
        return TRUE;
    }
    // Drawing leaves alpha 0, which must not read as "invisible".
    return HasAlpha(*this) || convertTo24Bits();
}

HBITMAP fipWinImage::createBitmap() const {
    fipImage colours;
    colours = FreeImage_ConvertTo32Bits(_dib);
    if (!colours.isValid())
        return nullptr;

    const auto width = static_cast<LONG>(getWidth());
    const auto height = static_cast<LONG>(getHeight());
    const BITMAPINFO format{{sizeof(BITMAPINFOHEADER), width, -height, 1, 32, BI_RGB}};
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, &format, DIB_RGB_COLORS, &bits, nullptr, 0);
    if (!bitmap)
        return nullptr;
    auto* next = static_cast<RGBQUAD*>(bits);
    for (LONG row = height - 1; row >= 0; --row)
        next = std::ranges::transform(RowOf(colours, row), next, Premultiplied).out;
    Platform::ShareFinePicture(bitmap, m_finePicture);
    return bitmap;
}

BOOL fipWinImage::draw(HDC dc, const RECT& target) const {
    const HBITMAP bitmap = createBitmap();
    if (!bitmap)
        return FALSE;
    const HDC source = CreateCompatibleDC(dc);
    SelectObject(source, bitmap);
    const BOOL drawn = AlphaBlend(dc, target.left, target.top, Width(target), Height(target), source, 0, 0, getWidth(),
                                  getHeight(), {AC_SRC_OVER, 0, kOpaque, AC_SRC_ALPHA});
    DeleteDC(source);
    DeleteObject(bitmap);
    return drawn;
}
