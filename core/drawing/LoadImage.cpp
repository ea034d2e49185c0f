#include "core/drawing/LoadImage.h"

#include "core/drawing/WinImage.h"
#include "core/log/Log.h"

namespace {

/// The installed library knows dozens more, some of which it sees in almost any bytes.
bool IsSupported(FREE_IMAGE_FORMAT format) {
    return format == FIF_PNG || format == FIF_GIF || format == FIF_JPEG || format == FIF_ICO || format == FIF_BMP;
}

/// The library clears as many pixels as a header claims, gigabytes if need be, before it looks for their bytes.
bool HasSaneSize(fipMemoryIO& stream) {
    constexpr unsigned kLongestSide = 32767;
    constexpr unsigned kMostPixels = 8192 * 8192;
    if (!FreeImage_FIFSupportsNoPixels(stream.getFileType()))
        return true;
    fipImage header;
    const bool known = header.loadFromMemory(stream, FIF_LOAD_NOPIXELS);
    stream.seek(0, SEEK_SET);
    return known && header.getWidth() <= kLongestSide && header.getHeight() <= kLongestSide &&
           header.getWidth() * header.getHeight() <= kMostPixels;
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
    if (!IsSupported(stream.getFileType()) || !HasSaneSize(stream) || !image->loadFromMemory(stream))
        return nullptr;
    if (!image->isValid())
        return Report("problem with fipWinImage::loadFromMemory");
    return image;
}
