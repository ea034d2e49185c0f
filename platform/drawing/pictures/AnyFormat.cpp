#include "platform/drawing/pictures/AnyFormat.h"

#include "platform/drawing/PictureFile.h"

#include <algorithm>

namespace Platform {

PictureFormat FormatOf(FileBytes file) {
    using namespace std::string_view_literals;
    constexpr std::pair<std::string_view, PictureFormat> kSignatures[] = {{"\x89PNG\r\n\x1A\n", PictureFormat::Png},
                                                                          {"\xFF\xD8", PictureFormat::Jpeg},
                                                                          {"GIF8", PictureFormat::Gif},
                                                                          {"BM", PictureFormat::Bmp},
                                                                          {"\0\0\1\0"sv, PictureFormat::Ico}};
    const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
    for (const auto& [signature, format] : kSignatures)
        if (text.starts_with(signature))
            return format;
    return PictureFormat::Unknown;
}

SIZE ReadPictureSize(FileBytes file) {
    switch (FormatOf(file)) {
    case PictureFormat::Png: return ReadPngSize(file);
    case PictureFormat::Jpeg: return ReadJpegSize(file);
    case PictureFormat::Gif: return ReadGifSize(file);
    case PictureFormat::Bmp: return ReadBmpSize(file);
    case PictureFormat::Ico: return ReadIcoSize(file, FindLargestIcoPage(file));
    default: return {};
    }
}

fipWinImage ReadPicture(FileBytes file, bool takeIconsMask) {
    switch (FormatOf(file)) {
    case PictureFormat::Png: return ReadPng(file);
    case PictureFormat::Jpeg: return ReadJpeg(file);
    case PictureFormat::Gif: return ReadGif(file);
    case PictureFormat::Bmp: return ReadBmp(file);
    case PictureFormat::Ico: return ReadIco(file, FindLargestIcoPage(file), takeIconsMask);
    default: return {};
    }
}

std::vector<fipWinImage> ReadPages(FileBytes file) {
    constexpr int kMostSizes = 100;
    constexpr std::size_t kMostFrames = 4096;

    std::vector<fipWinImage> pages;
    std::int64_t room = kMostPicturePixels;
    const auto takeRoom = [&](SIZE size) {
        const std::int64_t pixels = std::int64_t{size.cx} * size.cy;
        if (pixels > room)
            return false;
        room -= pixels;
        return true;
    };
    if (FormatOf(file) == PictureFormat::Gif) {
        fipWinImage screen;
        GifPlayer player(file, screen);
        while (pages.size() < kMostFrames && takeRoom(screen.getSize()) && player.Show(static_cast<int>(pages.size())))
            pages.push_back(screen);
    } else if (FormatOf(file) == PictureFormat::Ico) {
        for (int page = 0, count = std::min(CountIcoPages(file), kMostSizes); page < count; ++page)
            if (takeRoom(ReadIcoSize(file, page)))
                pages.push_back(ReadIco(file, page, true));
    } else {
        pages.push_back(ReadPicture(file, false));
    }
    std::erase_if(pages, [](const fipWinImage& page) { return !page.isValid(); });
    return pages;
}

std::string WritePicture(const fipWinImage& picture, PictureFormat format) {
    switch (format) {
    case PictureFormat::Png:
    case PictureFormat::Gif: return WritePng(picture);
    case PictureFormat::Jpeg: return WriteJpeg(picture);
    case PictureFormat::Bmp: return WriteBmp(picture);
    case PictureFormat::Ico: return WriteIco(picture);
    default: return {};
    }
}

} // namespace Platform
