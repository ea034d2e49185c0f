#include "platform/drawing/Picture.h"

#include "platform/drawing/pictures/AnyFormat.h"
#include "platform/drawing/raster/Surface.h"
#include "platform/sync/Clock.h"
#include "platform/system/FreeWith.h"

#include <cairo.h>

#include <unordered_map>

namespace Platform {
namespace {

constexpr std::int64_t kMostPixels = 16 << 20;
constexpr int kLongestSide = 16384;
constexpr std::size_t kMostCachedBytes = 8 << 20;
constexpr std::size_t kBytesInPixel = 4;

FileBytes AsBytes(std::string_view file) {
    return {reinterpret_cast<const BYTE*>(file.data()), file.size()};
}

bool IsReasonable(SIZE size) {
    return size.cx > 0 && size.cy > 0 && std::max(size.cx, size.cy) <= kLongestSide &&
           std::int64_t{size.cx} * size.cy <= kMostPixels;
}

fipWinImage ReadStill(FileBytes file) {
    if (FormatOf(file) == PictureFormat::Png)
        return ReadPng(file, true);
    return FormatOf(file) == PictureFormat::Ico ? ReadIco(file, FindLargestIcoPage(file), true)
                                                : ReadPicture(file, false);
}

/// How often an animation is to be shown; 0 for ever.
int CountRounds(std::string_view file) {
    constexpr std::string_view kRepeats = "NETSCAPE2.0\x03\x01";
    const std::size_t found = file.find(kRepeats), count = found + kRepeats.size();
    if (found == file.npos || count + 1 >= file.size())
        return 1;
    const int repeats = static_cast<BYTE>(file[count]) | static_cast<BYTE>(file[count + 1]) << 8;
    return repeats ? repeats + 1 : 0;
}

class DecodedPicture : public Picture {
public:
    explicit DecodedPicture(const std::string& file) : m_file(file) {
        if (FormatOf(AsBytes(m_file)) == PictureFormat::Gif) {
            m_player = std::make_unique<GifPlayer>(AsBytes(m_file));
            m_roundsLeft = CountRounds(m_file);
        }
        Show(m_player ? m_player->Show(0) : ReadStill(AsBytes(m_file)));
    }

    SIZE Size() const override { return m_size; }

    cairo_surface_t* Frame() override {
        if (m_player && GetTickCount() - m_shownAt >= m_frameTime)
            ShowNext();
        return m_frame.get();
    }

    UINT FrameDelay() const override {
        return m_player ? m_frameTime - std::min<UINT>(GetTickCount() - m_shownAt, m_frameTime - 1) : 0;
    }

private:
    void ShowNext() {
        fipWinImage frame = m_player->Show(m_nextFrame++);
        if (!frame.isValid()) {
            const bool isStill = m_nextFrame == 2;
            if (isStill || m_roundsLeft-- == 1)
                return m_player.reset();
            frame = m_player->Show(0);
            m_nextFrame = 1;
        }
        Show(frame);
    }

    void Show(const fipWinImage& picture) {
        constexpr UINT kUsualFrameTime = 100, kLeastFrameTime = 20;

        m_size = picture.getSize();
        m_frame.reset(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, m_size.cx, m_size.cy));
        if (auto* const pixels = cairo_image_surface_get_data(m_frame.get()))
            picture.WritePixels(reinterpret_cast<Pixel*>(pixels));
        cairo_surface_mark_dirty(m_frame.get());
        m_frameTime = picture.frameTime ? std::max(picture.frameTime, kLeastFrameTime) : kUsualFrameTime;
        m_shownAt = GetTickCount();
    }

    const std::string m_file;
    SIZE m_size{};
    std::unique_ptr<cairo_surface_t, FreeWith<cairo_surface_destroy>> m_frame;

    std::unique_ptr<GifPlayer> m_player; ///< null once nothing moves any more
    int m_nextFrame = 1;
    int m_roundsLeft = 0;
    UINT m_frameTime = 0;
    DWORD m_shownAt = 0;
};

} // namespace

std::shared_ptr<Picture> Picture::Decode(const std::string& file) {
    static std::unordered_map<std::string, std::shared_ptr<Picture>> cache;
    static std::size_t cachedBytes = 0;
    if (const auto found = cache.find(file); found != cache.end())
        return found->second;
    if (cachedBytes > kMostCachedBytes) {
        cache.clear();
        cachedBytes = 0;
    }
    auto picture = IsReasonable(ReadPictureSize(AsBytes(file))) ? std::make_shared<DecodedPicture>(file) : nullptr;
    if (picture && !IsReasonable(picture->Size()))
        picture = nullptr;
    cachedBytes += file.size() + (picture ? kBytesInPixel * picture->Size().cx * picture->Size().cy : 0);
    return cache[file] = picture;
}

} // namespace Platform
