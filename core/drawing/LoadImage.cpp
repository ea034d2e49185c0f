#include "core/drawing/LoadImage.h"

#include "core/drawing/WinImage.h"
#include "core/file/MemoryCursor.h"
#include "core/log/Log.h"
#include "platform/Rect.h"
#include "platform/drawing/PictureFile.h"

namespace {

using Pages = std::vector<std::shared_ptr<fipWinImage>>;

/// The installed library knows dozens more, some of which it sees in almost any bytes.
bool IsSupported(FREE_IMAGE_FORMAT format) {
    return format == FIF_PNG || format == FIF_GIF || format == FIF_JPEG || format == FIF_ICO || format == FIF_BMP;
}

void SkipGifPalette(Tesvil::memory_cursor& file, BYTE flags) {
    constexpr BYTE kHasPalette = 0x80;
    if (flags & kHasPalette)
        file.skip(sizeof(RGBTRIPLE) << ((flags & 7) + 1));
}

/// Steps over a leading byte, an extension's kind or a frame's code size, and the blocks that follow it.
void SkipGifData(Tesvil::memory_cursor& file) {
    file.skip(1);
    while (const BYTE length = file.read_byte())
        file.skip(length);
}

/// The library cannot read a GIF's header alone, so this steps through the file.
struct GifOutline {
    /// Stops after that many frames, or where the file is damaged.
    GifOutline(Tesvil::memory_cursor file, std::size_t mostFrames);

    SIZE screen{};
    std::vector<RECT> frames;
};

GifOutline::GifOutline(Tesvil::memory_cursor file, std::size_t mostFrames) {
    constexpr std::size_t kScreenOffset = 6;
    constexpr BYTE kExtension = '!';
    constexpr BYTE kFrame = ',';
    const auto number = [&] { return LONG{Tesvil::read_little_endian<WORD>(file)}; };
    try {
        file.seek(kScreenOffset);
        screen = {number(), number()};
        const BYTE flags = file.read_byte();
        file.skip(2); // background and aspect
        SkipGifPalette(file, flags);

        while (frames.size() < mostFrames) {
            const BYTE block = file.read_byte();
            if (block == kFrame) {
                const POINT corner{number(), number()};
                frames.push_back({corner.x, corner.y, corner.x + number(), corner.y + number()});
                SkipGifPalette(file, file.read_byte());
            } else if (block != kExtension) {
                return;
            }
            SkipGifData(file);
        }
    } catch (const std::runtime_error&) {
        // The frames found so far are the outline.
    }
}

bool GifHasSaneSize(Tesvil::memory_cursor file) {
    const GifOutline gif(file, 1);
    return !gif.frames.empty() && Platform::IsSanePictureSize(Width(gif.frames[0]), Height(gif.frames[0]));
}

/// How many of the first frames can be composed: the library writes past its pixels for one that leaves the screen.
int CountPlayableFrames(Tesvil::memory_cursor file) {
    constexpr std::size_t kMostFrames = 4096;
    const GifOutline gif(file, kMostFrames);
    const auto [width, height] = gif.screen;
    if (width == 0 || height == 0 || !Platform::IsSanePictureSize(width, height))
        return 0;

    const auto leavesScreen = [&](const RECT& frame) { return frame.right > width || frame.bottom > height; };
    const auto inside = std::ranges::find_if(gif.frames, leavesScreen) - gif.frames.begin();
    return std::min<int>(inside, Platform::kMostPicturePixels / (width * height));
}

bool HasSaneSize(fipMemoryIO& stream, Tesvil::byte_span bytes) {
    if (stream.getFileType() == FIF_GIF)
        return GifHasSaneSize(Tesvil::memory_cursor(bytes));
    if (stream.getFileType() == FIF_ICO && !Platform::HasSaneIconBitmap(bytes))
        return false;
    fipImage header;
    const bool known = header.loadFromMemory(stream, FIF_LOAD_NOPIXELS);
    stream.seek(0, SEEK_SET);
    return known && Platform::IsSanePictureSize(header.getWidth(), header.getHeight());
}

std::nullptr_t Report(const char* problem) {
    VeskLog::Log<VeskLog::ERROR>(L"db_utils") << problem;
    return nullptr;
}

/// Null for one that cannot be read.
std::shared_ptr<fipWinImage> LoadPage(fipMultiPage& file, int page) {
    FIBITMAP* locked = FreeImage_LockPage(file, page);
    if (!locked)
        return nullptr;

    auto image = std::make_shared<fipWinImage>();
    *image = FreeImage_Clone(locked);
    FreeImage_UnlockPage(file, locked, FALSE);
    return image->isValid() ? image : nullptr;
}

Pages LoadPages(fipMemoryIO& stream, int flags, const std::function<bool(int page)>& isSane) {
    fipMultiPage file;
    Pages pages;
    if (!file.open(stream, flags))
        return pages;

    for (int page = 0, count = file.getPageCount(); page < count; ++page)
        if (const auto image = isSane(page) ? LoadPage(file, page) : nullptr)
            pages.push_back(image);
    return pages;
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
    const FREE_IMAGE_FORMAT format = stream.getFileType();
    if (!IsSupported(format) || !HasSaneSize(stream, bytes) || !image->loadFromMemory(stream))
        return nullptr;
    if (!image->isValid())
        return Report("problem with fipWinImage::loadFromMemory");
    if (format == FIF_BMP)
        Platform::IgnoreUnusedAlpha(**image);
    return image;
}

std::optional<Pages> LoadImagePagesFromMemory(Tesvil::byte_span bytes) {
    if (bytes.empty())
        return std::nullopt;
    std::vector<BYTE> copy(bytes.begin(), bytes.end());
    fipMemoryIO stream(copy.data(), static_cast<DWORD>(copy.size()));
    const Tesvil::memory_cursor file(bytes);

    const FREE_IMAGE_FORMAT format = stream.getFileType();
    if (!IsSupported(format))
        return std::nullopt;
    if (format == FIF_ICO)
        return LoadPages(stream, ICO_MAKEALPHA, [&](int page) { return Platform::HasSaneIconBitmap(bytes, page); });
    if (format == FIF_GIF)
        return LoadPages(stream, GIF_PLAYBACK, [count = CountPlayableFrames(file)](int page) { return page < count; });

    const auto image = LoadImageFromMemory(bytes);
    return image ? Pages{image} : Pages{};
}

SIZE ReadGifSize(Tesvil::byte_span gif) {
    return GifOutline(Tesvil::memory_cursor(gif), 0).screen;
}

std::shared_ptr<fipWinImage> LoadGifFrame(Tesvil::byte_span gif, int frame) {
    std::vector<BYTE> copy(gif.begin(), gif.end());
    fipMemoryIO stream(copy.data(), static_cast<DWORD>(copy.size()));
    fipMultiPage file;
    const bool isThere = frame < CountPlayableFrames(Tesvil::memory_cursor(gif)) && file.open(stream, GIF_PLAYBACK);
    return isThere ? LoadPage(file, frame) : nullptr;
}
