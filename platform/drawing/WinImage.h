#pragma once

#include "platform/drawing/Bitmaps.h"
#include "platform/drawing/FinePictures.h"

#include <optional>
#include <span>
#include <vector>

/// A picture in memory, as its file has it: with that many bits a pixel, its palette and its transparency. The bytes
/// lie as in a bottom-up DIB: row 0 is the lowest, each begins at a multiple of 4 bytes, and colours are blue, green,
/// red, and in 32 bits alpha.
class fipWinImage {
public:
    /// Has no pixels, and isn't valid.
    fipWinImage() = default;

    /// Black, and clear in 32 bits. Up to 8 bits a pixel get a palette of greys from black on. Not valid for a depth
    /// other than 1, 4, 8, 16, 24 and 32, nor for a size that isn't sane (IsSanePictureSize).
    fipWinImage(unsigned width, unsigned height, unsigned bitsPerPixel);

    bool isValid() const { return !m_pixels.empty(); }
    unsigned getWidth() const { return m_width; }
    unsigned getHeight() const { return m_height; }
    SIZE getSize() const { return {static_cast<LONG>(m_width), static_cast<LONG>(m_height)}; }
    unsigned getBitsPerPixel() const { return m_bitsPerPixel; }

    /// The bytes of a row.
    std::span<BYTE> Row(unsigned row) { return {m_pixels.data() + std::size_t{row} * RowSize(), RowSize()}; }
    std::span<const BYTE> Row(unsigned row) const { return const_cast<fipWinImage*>(this)->Row(row); }

    /// A row of a picture in 32 bits. The rows follow each other without gaps.
    std::span<RGBQUAD> Pixels(unsigned row) { return {reinterpret_cast<RGBQUAD*>(Row(row).data()), m_width}; }
    std::span<const RGBQUAD> Pixels(unsigned row) const { return const_cast<fipWinImage*>(this)->Pixels(row); }

    /// Up to 8 bits a pixel it has a colour for each value that a pixel can have, and else none.
    std::span<RGBQUAD> Palette() { return m_palette; }
    std::span<const RGBQUAD> Palette() const { return m_palette; }

    /// Of a pixel with a palette.
    BYTE getPixelIndex(unsigned x, unsigned row) const;
    void setPixelIndex(unsigned x, unsigned row, BYTE index);

    /// Of any depth, with its alpha.
    RGBQUAD getPixelColor(unsigned x, unsigned row) const;
    /// In 24 or 32 bits.
    void setPixelColor(unsigned x, unsigned row, RGBQUAD colour);

    void convertTo24Bits();
    void convertTo32Bits();

    /// Becomes a copy of the bitmap: 1 bit a pixel for a monochrome one, 32 when any pixel has alpha, else 24.
    bool copyFromBitmap(HBITMAP bitmap);

    /// All pixels from the top, with the colours multiplied by alpha.
    void WritePixels(Platform::Pixel* target) const;

    /// A new top-down 32-bit DIB section of these pixels, the caller's; null on failure.
    HBITMAP createBitmap() const;

    /// Stretches the picture into the rectangle, blending it over what is there where it is transparent.
    /// Nothing is cached: who draws a large picture often keeps the result of createBitmap.
    bool draw(HDC dc, const RECT& target) const;

    /// Of the first colours of the palette; all others are opaque.
    std::vector<BYTE> paletteAlpha;
    /// In 16 bits, green has 6 of them rather than 5.
    bool hasSixBitsOfGreen = false;
    /// What the file wants to be seen behind the picture.
    std::optional<RGBQUAD> background;

private:
    /// A copy has its own, for most are made to be changed. `noexcept` lets containers move pictures.
    struct OwnFinePicture {
        OwnFinePicture() = default;
        OwnFinePicture(const OwnFinePicture&) noexcept {}
        OwnFinePicture& operator=(const OwnFinePicture&) noexcept { return *this; }

        std::shared_ptr<Platform::FoundFinePicture> found = std::make_shared<Platform::FoundFinePicture>();
    };

    std::size_t RowSize() const { return (std::size_t{m_width} * m_bitsPerPixel + 31) / 32 * 4; }
    void CopyRow(unsigned row, RGBQUAD* target) const;
    fipWinImage MakeEmptyCopy(unsigned bitsPerPixel) const;

    unsigned m_width = 0;
    unsigned m_height = 0;
    unsigned m_bitsPerPixel = 0;
    std::vector<BYTE> m_pixels;
    std::vector<RGBQUAD> m_palette;
    OwnFinePicture m_finePicture; ///< of its bitmaps
};
