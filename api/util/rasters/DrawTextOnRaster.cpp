#include "api/util/rasters/Rasters.h"

#include "core/Exceptions.h"
#include "core/drawing/OffscreenDC.h"
#include "map/engine/device/GdiObject.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/FinePictures.h"
#include "platform/drawing/Text.h"
#include "platform/drawing/WinImage.h"

namespace VeskUtil {

namespace {

constexpr int kFull = 255;
constexpr unsigned kBitsWithoutAlpha = 24;
constexpr unsigned kBitsWithAlpha = 32;

/// White text on black: a pixel's brightness is how much of it the letters cover.
struct Writing {
    std::wstring text;
    LOGFONTW font;
    UINT format;
    RECT rect;

    void Draw(HDC dc, COLORREF colour) const {
        const jqMap::GdiObject ownFont(CreateFontIndirectW(&font));
        const jqMap::ScopedSelection selection(dc, ownFont.get());
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, colour);
        RECT place = rect;
        DrawTextW(dc, text.data(), static_cast<int>(text.size()), &place, format);
    }
};

fipWinImage DrawMask(const RECT& bounds, const Writing& writing) {
    const OffscreenDC dc(nullptr, bounds);
    FillRect(dc, &bounds, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
    writing.Draw(dc, RGB(kFull, kFull, kFull));

    fipWinImage mask;
    if (!mask.copyFromBitmap(dc.Bitmap()))
        throw Tesvil::exception("can't draw text on raster");
    return mask;
}

void Cover(RGBQUAD& pixel, bool hasAlpha, COLORREF colour, int coverage) {
    const int oldAlpha = hasAlpha ? pixel.rgbReserved : kFull - coverage;
    const int alpha = ((kFull - oldAlpha) * coverage + oldAlpha * kFull) / kFull;
    const auto blend = [&](BYTE& channel, int ink) {
        // The alpha was rounded down, so the quotient can pass a byte where it is small.
        const int blended = (ink * coverage * kFull + channel * oldAlpha * (kFull - coverage)) / (alpha * kFull);
        channel = static_cast<BYTE>(std::min(blended, kFull));
    };
    blend(pixel.rgbRed, GetRValue(colour));
    blend(pixel.rgbGreen, GetGValue(colour));
    blend(pixel.rgbBlue, GetBValue(colour));
    pixel.rgbReserved = static_cast<BYTE>(alpha);
}

void PaintThroughMask(fipWinImage& image, const fipWinImage& mask, COLORREF colour) {
    for (unsigned y = 0; y < image.getHeight(); ++y) {
        for (unsigned x = 0; x < image.getWidth(); ++x) {
            const BYTE coverage = mask.getPixelColor(x, y).rgbGreen;
            if (coverage == 0)
                continue;

            RGBQUAD pixel = image.getPixelColor(x, y);
            Cover(pixel, image.getBitsPerPixel() == kBitsWithAlpha, colour, coverage);
            image.setPixelColor(x, y, pixel);
        }
    }
}

} // namespace

ComPtr<VeskCore::IRaster> DrawTextOnRaster(const ComPtr<VeskCore::IRaster>& raster, const std::wstring& text,
                                           COLORREF colour, HFONT font, UINT format, const RECT& rect) {
    const auto source = ReadRaster(raster);
    if (!source || !source->GetImage()->isValid())
        return nullptr;
    if (text.empty())
        return CreateRasterObject(source, true);

    const unsigned bits = source->GetImage()->getBitsPerPixel();
    if (bits != kBitsWithoutAlpha && bits != kBitsWithAlpha)
        return nullptr;

    const auto image = std::make_shared<fipWinImage>(*source->GetImage());
    const RECT bounds{0, 0, source->GetWidth(), source->GetHeight()};
    Writing writing{text, {}, format, IsRectEmpty(&rect) ? bounds : rect};
    GetObjectW(font ? font : GetStockObject(DEFAULT_GUI_FONT), sizeof writing.font, &writing.font);
    PaintThroughMask(*image, DrawMask(bounds, writing), colour);
    const jqMap::GdiObject before(source->GetImage()->createBitmap()), after(image->createBitmap());
    Platform::WriteOnFinePicture(static_cast<HBITMAP>(before.get()), static_cast<HBITMAP>(after.get()),
                                 [writing, colour](HDC dc) { writing.Draw(dc, colour); });
    return CreateRasterFromImage(image);
}

} // namespace VeskUtil
