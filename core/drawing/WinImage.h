#pragma once

#include "platform/drawing/FinePictures.h"
#include "platform/drawing/ImageLibrary.h"

/// A picture of the image library that can be drawn on a device context. Row 0 of its pixels is the lowest.
class fipWinImage : public fipImage {
public:
    using fipImage::fipImage;
    using fipImage::operator=;
    fipWinImage() = default;
    fipWinImage(const fipWinImage& other) : fipImage(other) {}
    fipWinImage& operator=(const fipWinImage& other) { return fipImage::operator=(other), *this; }

    /// Becomes a copy of the bitmap: 1 bit a pixel for a monochrome one, 32 when any pixel has alpha, else 24.
    BOOL copyFromBitmap(HBITMAP bitmap);

    /// A new top-down 32-bit DIB section, the caller's, with the colours multiplied by alpha; null on failure.
    HBITMAP createBitmap() const;

    /// Stretches the picture into the rectangle, blending it over what is there where it is transparent.
    /// Nothing is cached: who draws a large picture often keeps the result of createBitmap.
    BOOL draw(HDC dc, const RECT& target) const;

private:
    /// Of its bitmaps. A copy has its own, for most are made to be changed.
    std::shared_ptr<Platform::FoundFinePicture> m_finePicture = std::make_shared<Platform::FoundFinePicture>();
};
