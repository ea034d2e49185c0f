#include "platform/drawing/Picture.h"

#include "platform/drawing/pictures/AnyFormat.h"
#include "platform/drawing/raster/Surface.h"
#include "platform/drawing/vector/CairoTarget.h"
#include "platform/sync/Clock.h"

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
    return FormatOf(file) == PictureFormat::Png ? ReadPng(file, true) : ReadPicture(file, true);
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
        const FileBytes bytes = AsBytes(m_file);
        if (FormatOf(bytes) != PictureFormat::Gif) {
            const fipWinImage picture = ReadStill(bytes);
            if (Pixel* const pixels = MakeFrame(picture.getSize()))
                picture.WritePixels(pixels);
            cairo_surface_mark_dirty(m_frame.get());
            return;
        }
        auto* const pixels = reinterpret_cast<RGBQUAD*>(MakeFrame(ReadGifSize(bytes)));
        m_player = std::make_unique<GifPlayer>(bytes, GifPlayer::Screen{pixels, m_size, m_size.cx});
        m_roundsLeft = CountRounds(m_file);
        if (!Show(0))
            m_size = {};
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
    Pixel* MakeFrame(SIZE size) {
        m_size = size;
        m_screen.reset(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size.cx, size.cy));
        RenewFrame();
        return reinterpret_cast<Pixel*>(cairo_image_surface_get_data(m_screen.get()));
    }

    void ShowNext() {
        if (Show(m_nextFrame))
            return;
        const bool isStill = m_nextFrame == 1;
        if (isStill || m_roundsLeft-- == 1)
            m_player.reset();
        else
            Show(0);
    }

    bool Show(int frame) {
        constexpr UINT kUsualFrameTime = 100, kLeastFrameTime = 20;

        const DWORD start = GetTickCount();
        cairo_surface_flush(m_frame.get());
        const std::optional<UINT> time = m_player->Show(frame);
        if (!time)
            return false;
        RenewFrame();
        m_nextFrame = frame + 1;
        m_shownAt = GetTickCount();
        // The window waits while a frame is read, which takes long for a large one.
        m_frameTime = std::max(*time ? std::max(*time, kLeastFrameTime) : kUsualFrameTime, 3 * (m_shownAt - start));
        return true;
    }

    /// Who draws a surface keeps with it what was made of its pixels. So each frame gets one of its own.
    void RenewFrame() {
        static constexpr cairo_user_data_key_t kScreenKey{};
        cairo_surface_t* const screen = m_screen.get();
        m_frame.reset(cairo_image_surface_create_for_data(cairo_image_surface_get_data(screen), CAIRO_FORMAT_ARGB32,
                                                          m_size.cx, m_size.cy,
                                                          cairo_image_surface_get_stride(screen)));
        cairo_surface_set_user_data(m_frame.get(), &kScreenKey, cairo_surface_reference(screen),
                                    [](void* owned) { cairo_surface_destroy(static_cast<cairo_surface_t*>(owned)); });
    }

    const std::string m_file;
    SIZE m_size{};
    CairoSurface m_screen; ///< owns the pixels
    CairoSurface m_frame;

    std::unique_ptr<GifPlayer> m_player; ///< null once nothing moves any more
    int m_nextFrame = 0;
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
