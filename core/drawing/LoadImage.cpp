#include "core/drawing/LoadImage.h"

#include "core/drawing/WinImage.h"
#include "core/file/MemoryCursor.h"
#include "core/log/Log.h"

namespace {

/// The installed library knows dozens more, some of which it sees in almost any bytes.
bool IsSupported(FREE_IMAGE_FORMAT format) {
    return format == FIF_PNG || format == FIF_GIF || format == FIF_JPEG || format == FIF_ICO || format == FIF_BMP;
}

/// The library clears as many pixels as a header claims, gigabytes if need be, before it looks for their bytes.
bool IsSaneSize(unsigned width, unsigned height) {
    constexpr unsigned kLongestSide = 32767;
    constexpr unsigned kMostPixels = 8192 * 8192;
    return width <= kLongestSide && height <= kLongestSide && width * height <= kMostPixels;
}

/// The library cannot read a GIF's header alone, so this steps to its first frame.
bool GifHasSaneSize(Tesvil::memory_cursor file) try {
    constexpr std::size_t kFlagsOffset = 10;
    constexpr BYTE kHasPalette = 0x80;
    constexpr BYTE kExtension = '!';
    constexpr BYTE kFrame = ',';
    file.seek(kFlagsOffset);
    const BYTE flags = file.read_byte();
    file.skip(2 + (flags & kHasPalette ? sizeof(RGBTRIPLE) << ((flags & 7) + 1) : 0));

    BYTE block = 0;
    while ((block = file.read_byte()) == kExtension) {
        file.skip(1); // its kind
        while (const BYTE length = file.read_byte())
            file.skip(length);
    }
    file.skip(2 * sizeof(WORD)); // the frame's position
    const auto width = Tesvil::read_little_endian<WORD>(file);
    return block == kFrame && IsSaneSize(width, Tesvil::read_little_endian<WORD>(file));
} catch (const std::runtime_error&) {
    return false;
}

/// The library writes past its pixels when an icon's bitmap has a depth or a size that no bitmap can have.
bool IconHasSaneBitmap(Tesvil::memory_cursor file) try {
    constexpr std::size_t kFirstPictureOffset = 18;
    constexpr WORD kDepths[] = {1, 4, 8, 16, 24, 32};
    file.seek(kFirstPictureOffset);
    file.seek(Tesvil::read_little_endian<DWORD>(file));
    if (Tesvil::as_text(file.rest()).starts_with("\x89PNG\r\n\x1A\n"))
        return true;
    BITMAPINFOHEADER header;
    file.read(&header, sizeof header);
    return header.biWidth > 0 && header.biHeight > 0 && std::ranges::count(kDepths, header.biBitCount) != 0;
} catch (const std::runtime_error&) {
    return false;
}

bool HasSaneSize(fipMemoryIO& stream, Tesvil::byte_span bytes) {
    if (stream.getFileType() == FIF_GIF)
        return GifHasSaneSize(Tesvil::memory_cursor(bytes));
    if (stream.getFileType() == FIF_ICO && !IconHasSaneBitmap(Tesvil::memory_cursor(bytes)))
        return false;
    fipImage header;
    const bool known = header.loadFromMemory(stream, FIF_LOAD_NOPIXELS);
    stream.seek(0, SEEK_SET);
    return known && IsSaneSize(header.getWidth(), header.getHeight());
}

std::nullptr_t Report(const char* problem) {
    VeskLog::Log<VeskLog::ERROR>(L"db_utils") << problem;
    return nullptr;
}

} // namespace

std::shared_ptr<fipWinImage> LoadImageFromMemory(Tesvil::byte_span bytes) {
    if (bytes.empty())
        return nullptr;
    fipMemoryIO stream;
    if (stream.write(bytes.data(), static_cast<unsigned>(bytes.size()), 1) == 0)
        return Report("problem with fipMemoryIO");
    stream.seek(0, SEEK_SET);

    auto image = std::make_shared<fipWinImage>();
    if (!IsSupported(stream.getFileType()) || !HasSaneSize(stream, bytes) || !image->loadFromMemory(stream))
        return nullptr;
    if (!image->isValid())
        return Report("problem with fipWinImage::loadFromMemory");
    return image;
}
