#include "map/engine/device/BitmapFile.h"

#include "map/engine/device/MemoryBitmap.h"
#include "platform/drawing/pictures/Formats.h"

namespace jqMap {

std::vector<BYTE> MakeBitmapFile(int width, int height, std::span<const COLORREF> colours) {
    fipWinImage picture(width, height, 24);
    for (int y = 0; y < height; ++y) {
        BYTE* next = picture.Row(height - 1 - y).data();
        for (const COLORREF colour : colours.subspan(std::size_t(y) * width, width))
            for (const BYTE channel : {GetBValue(colour), GetGValue(colour), GetRValue(colour)})
                *next++ = channel;
    }
    const std::string file = Platform::WriteBmp(picture);
    return {file.begin(), file.end()};
}

std::vector<BYTE> AddBitmapFileHeader(std::span<const BYTE> bitmap) {
    constexpr std::size_t kFileHeaderSize = 14;
    if (bitmap.empty())
        return {};
    // Its other fields may stay 0.
    std::vector<BYTE> file{'B', 'M'};
    file.resize(kFileHeaderSize);
    file.insert(file.end(), bitmap.begin(), bitmap.end());
    return file;
}

bool DecodeBitmapFile(std::span<const BYTE> file, MemoryBitmap& bitmap) {
    const fipWinImage picture = Platform::ReadBmp(file);
    const unsigned width = picture.getWidth(), height = picture.getHeight();
    if (!picture.isValid() || !bitmap.Create(nullptr, width, height))
        return false;
    for (unsigned i = 0; i < width * height; ++i) {
        const RGBQUAD colour = picture.getPixelColor(i % width, i / width);
        bitmap.GetPixels()[i] = DibSection::PixelOf(RGB(colour.rgbRed, colour.rgbGreen, colour.rgbBlue));
    }
    return true;
}

} // namespace jqMap
