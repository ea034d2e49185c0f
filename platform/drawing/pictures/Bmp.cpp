#include "platform/drawing/pictures/Dib.h"

namespace Platform {
namespace {

constexpr WORD kSignature = 0x4D42; // "BM"
constexpr std::size_t kPixelsAtPosition = 10;
constexpr std::size_t kHeaderSize = 14;

/// Without a size for a file of another format.
Dib OpenDib(FileBytes file) {
    return Dib(ValueAt<WORD>(file, 0) == kSignature ? BytesFrom(file, kHeaderSize) : FileBytes());
}

} // namespace

SIZE ReadBmpSize(FileBytes file) {
    return OpenDib(file).Size();
}

fipWinImage ReadBmp(FileBytes file) {
    const Dib dib = OpenDib(file);
    const std::size_t pixelsAt = ValueAt<DWORD>(file, kPixelsAtPosition);
    fipWinImage picture = dib.Read(pixelsAt > kHeaderSize ? pixelsAt - kHeaderSize : dib.UsualPixelsAt());
    // Most programs leave the fourth byte unused.
    if (picture.getBitsPerPixel() == 32 && !HasAlpha(picture))
        for (unsigned row = 0; row < picture.getHeight(); ++row)
            for (RGBQUAD& pixel : picture.Pixels(row))
                pixel.rgbReserved = 255;
    return picture;
}

std::string WriteBmp(const fipWinImage& picture) {
    if (!picture.isValid())
        return {};
    const std::string dib = WriteDib(picture, picture.getHeight());
    const std::size_t pixelsAt = kHeaderSize + sizeof(BITMAPINFOHEADER) + picture.Palette().size_bytes();
    std::string file;
    AppendValues(file, kSignature, static_cast<DWORD>(kHeaderSize + dib.size()), DWORD{0},
                 static_cast<DWORD>(pixelsAt));
    return file + dib;
}

} // namespace Platform
