#include "platform/drawing/pictures/Dib.h"

namespace Platform {
namespace {

constexpr DWORD kIcon = 0x10000;
constexpr DWORD kCursor = 0x20000;
constexpr std::size_t kCountAt = 4;
constexpr std::size_t kEntriesAt = 6;
constexpr std::size_t kEntrySize = 16;
constexpr std::size_t kPageAtInEntry = 12;
constexpr unsigned kMostSide = 256; // a byte of 0 means it

FileBytes FindPage(FileBytes file, int page) {
    const std::size_t entry = kEntriesAt + page * kEntrySize;
    return page < CountIcoPages(file) ? BytesFrom(file, ValueAt<DWORD>(file, entry + kPageAtInEntry)) : FileBytes();
}

void TakeAlphaFromMask(FileBytes rows, fipWinImage& picture) {
    fipWinImage mask(picture.getWidth(), picture.getHeight(), 1);
    ReadRows(rows, mask);
    picture.convertTo32Bits();
    for (unsigned row = 0; row < picture.getHeight(); ++row)
        for (unsigned x = 0; x < picture.getWidth(); ++x)
            picture.Pixels(row)[x].rgbReserved = mask.getPixelIndex(x, row) ? 0 : 255;
}

fipWinImage ReadBitmap(FileBytes page, bool withAlpha) {
    const Dib dib(page, true);
    fipWinImage picture = dib.Read(dib.UsualPixelsAt());
    const bool needsMask = picture.getBitsPerPixel() == 32 ? !HasAlpha(picture) : withAlpha;
    if (needsMask && picture.isValid())
        TakeAlphaFromMask(BytesFrom(page, dib.UsualPixelsAt() + picture.getHeight() * picture.Row(0).size()), picture);
    return picture;
}

} // namespace

SIZE ReadIcoSize(FileBytes file, int page) {
    const FileBytes bytes = FindPage(file, page);
    const SIZE size = ReadPngSize(bytes);
    return size.cx > 0 ? size : Dib(bytes, true).Size();
}

int CountIcoPages(FileBytes file) {
    const auto type = ValueAt<DWORD>(file, 0);
    const std::size_t entries = BytesFrom(file, kEntriesAt).size() / kEntrySize;
    return type == kIcon || type == kCursor ? std::min<int>(ValueAt<WORD>(file, kCountAt), entries) : 0;
}

int FindLargestIcoPage(FileBytes file) {
    const auto rank = [file](int page) {
        const auto width = ValueAt<BYTE>(file, kEntriesAt + page * kEntrySize);
        const auto bits = ValueAt<WORD>(FindPage(file, page), offsetof(BITMAPINFOHEADER, biBitCount));
        return std::pair(width == 0 ? kMostSide : width, bits); // a PNG has letters there, which count more
    };
    int largest = 0;
    for (int page = 1; page < CountIcoPages(file); ++page)
        if (rank(page) > rank(largest))
            largest = page;
    return largest;
}

fipWinImage ReadIco(FileBytes file, int page, bool withAlpha) {
    const FileBytes bytes = FindPage(file, page);
    fipWinImage picture = ReadPng(bytes);
    if (!picture.isValid())
        return ReadBitmap(bytes, withAlpha);
    if (withAlpha)
        picture.convertTo32Bits();
    return picture;
}

std::string WriteIco(const fipWinImage& picture) {
    const unsigned width = picture.getWidth(), height = picture.getHeight();
    if (!picture.isValid() || width > kMostSide || height > kMostSide)
        return {};
    fipWinImage mask(width, height, 1);
    for (unsigned row = 0; row < height; ++row)
        for (unsigned x = 0; x < width; ++x)
            mask.setPixelIndex(x, row, picture.getPixelColor(x, row).rgbReserved == 0);
    std::string page = WriteDib(picture, 2 * height);
    AppendRows(page, mask);

    std::string file;
    AppendValues(file, kIcon, WORD{1}, static_cast<BYTE>(width), static_cast<BYTE>(height),
                 static_cast<WORD>(picture.Palette().size() & 0xFF), WORD{1},
                 static_cast<WORD>(picture.getBitsPerPixel()), static_cast<DWORD>(page.size()),
                 static_cast<DWORD>(kEntriesAt + kEntrySize));
    return file + page;
}

} // namespace Platform
