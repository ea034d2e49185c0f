#include "platform/drawing/FinePictures.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/PicturePixels.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/vector/CairoTarget.h"
#include "platform/programs/Process.h"
#include "platform/programs/Resources.h"

#include <cstring>
#include <dlfcn.h>
#include <link.h>
#include <map>
#include <mutex>
#include <ranges>
#include <set>
#include <unordered_map>

namespace Platform {

struct FinePair {
    bool IsFor(const Surface& picture, bool premultiplied) const {
        const auto isSame = [&](int row) {
            return std::equal(plain.Row(row), plain.Row(row) + plain.Width(), picture.Row(row));
        };
        return premultiplied == isPremultiplied && picture.Width() == plain.Width() &&
               picture.Height() == plain.Height() && std::ranges::all_of(std::views::iota(0, plain.Height()), isSame);
    }

    Surface plain;
    bool isPremultiplied;
    std::shared_ptr<const Surface> larger; ///< Null when there is none.
    unsigned long long known;              ///< FinePictures::CountKnown before it was looked for.
};

namespace {

/// What is drawn is small; all else is not worth a look at its pixels.
bool IsSmall(int width, int height) {
    return std::max(width, height) <= 512;
}

/// How far the colour of a half clear pixel may be off after rounding.
constexpr int kColourTolerance = 3;

/// By this a picture is known.
struct Looks {
    std::string key;
    std::optional<Pixel> ink; ///< The colour of one that has no other. Then the key tells only its shape.
};

int Channel(Pixel pixel, int shift) {
    return pixel >> shift & 0xFF;
}

/// Of a picture that has only one.
std::optional<Pixel> InkOf(std::span<const Pixel> pixels) {
    const Pixel thickest = pixels.empty() ? 0 : *std::ranges::max_element(pixels, {}, AlphaOf);
    if (AlphaOf(thickest) == 0)
        return std::nullopt;
    Pixel ink = 0;
    for (const int shift : {0, 8, 16})
        ink |= std::min(Channel(thickest, shift) * kOpaque / AlphaOf(thickest), kOpaque) << shift;
    const auto hasInk = [ink](Pixel pixel) {
        const Pixel expected = Premultiplied(ink | (pixel & kAlphaBits));
        return std::ranges::all_of(std::array{0, 8, 16}, [&](int shift) {
            return std::abs(Channel(pixel, shift) - Channel(expected, shift)) <= kColourTolerance;
        });
    };
    return std::ranges::all_of(pixels, hasInk) ? std::optional(ink) : std::nullopt;
}

Looks LooksOf(const Surface& picture, bool isPremultiplied) {
    std::vector<Pixel> pixels;
    pixels.reserve(1 + static_cast<std::size_t>(picture.Width()) * picture.Height());
    for (int y = 0; y < picture.Height(); ++y)
        for (const Pixel pixel : std::span(picture.Row(y), picture.Width()))
            pixels.push_back(isPremultiplied ? pixel : Premultiplied(pixel));
    const std::optional<Pixel> ink = InkOf(pixels);
    if (ink)
        std::ranges::transform(pixels, pixels.begin(), [](Pixel pixel) { return pixel & kAlphaBits; });
    pixels.push_back(static_cast<Pixel>(picture.Width()));
    return {{reinterpret_cast<const char*>(pixels.data()), pixels.size() * sizeof(Pixel)}, ink};
}

/// How many modules have been loaded so far.
unsigned long long CountLoadedModules() {
    unsigned long long loaded = 0;
    const auto count = [](dl_phdr_info* info, std::size_t, void* result) {
        *static_cast<unsigned long long*>(result) = info->dlpi_adds;
        return 1;
    };
    dl_iterate_phdr(count, &loaded);
    return loaded;
}

/// The pictures of all modules that are loaded.
class FinePictures {
public:
    /// While this stays the same, what wasn't found isn't there.
    unsigned long long CountKnown() const { return CountLoadedModules() + m_added; }

    std::shared_ptr<const Surface> Find(const Surface& picture, bool isPremultiplied) {
        const Looks looks = LooksOf(picture, isPremultiplied);
        std::unique_lock lock(m_mutex);
        if (const auto change = m_changes.extract({looks.key, looks.ink})) {
            lock.unlock();
            change.mapped()();
            lock.lock();
        }
        LookForModules();
        const auto found = m_pictures.find(looks.key);
        if (found == m_pictures.end())
            return nullptr;
        auto& [file, byInk] = found->second;
        std::shared_ptr<const Surface>& pixels = byInk[looks.ink];
        if (!pixels)
            pixels = Decode(file, looks.ink);
        return pixels;
    }

    void Add(const Surface& picture, Surface larger) {
        const std::lock_guard lock(m_mutex);
        const Looks looks = LooksOf(picture, true);
        m_pictures[looks.key].byInk[looks.ink] = std::make_shared<const Surface>(std::move(larger));
        ++m_added;
    }

    /// `add` is to add the picture's larger one when that is first looked for: never on a plain screen.
    void AddLater(const Surface& picture, std::function<void()> add) {
        const std::lock_guard lock(m_mutex);
        const Looks looks = LooksOf(picture, true);
        m_changes.insert_or_assign({looks.key, looks.ink}, std::move(add));
        ++m_added;
    }

private:
    struct Picture {
        std::span<const BYTE> file;
        std::map<std::optional<Pixel>, std::shared_ptr<const Surface>> byInk; ///< Those that have been drawn.
    };

    static std::shared_ptr<const Surface> Decode(std::span<const BYTE> file, std::optional<Pixel> ink = {}) {
        std::optional<Surface> pixels = ReadPicturePixels(file, {Surface::kMaxSide, Surface::kMaxSide});
        if (!pixels)
            return nullptr;
        ChangePixels(*pixels,
                     [ink](Pixel pixel, int, int) { return Premultiplied(ink ? *ink | (pixel & kAlphaBits) : pixel); });
        return std::make_shared<const Surface>(std::move(*pixels));
    }

    void LookForModules() {
        const unsigned long long loaded = CountLoadedModules();
        if (std::exchange(m_loaded, loaded) == loaded)
            return;
        std::vector<std::string> names;
        const auto collect = [](dl_phdr_info* info, std::size_t, void* result) {
            static_cast<std::vector<std::string>*>(result)->push_back(info->dlpi_name);
            return 0;
        };
        dl_iterate_phdr(collect, &names);
        for (const std::string& name : names)
            if (m_modules.insert(name).second)
                AddModule(name);
    }

    /// A module that has pictures stays loaded, for they are read later.
    void AddModule(const std::string& name) {
        void* module = dlopen(name.empty() ? nullptr : name.c_str(), RTLD_NOW | RTLD_NOLOAD);
        if (!module)
            return;
        int number = 1;
        for (; AddPicture(ResourceBytes(static_cast<HMODULE>(module), MAKEINTRESOURCEW(number), L"FINE")); ++number)
            ;
        if (number == 1)
            dlclose(module);
    }

    /// The plain picture's length, that picture, and the larger one. False for no bytes.
    bool AddPicture(std::span<const BYTE> pair) {
        DWORD length = 0;
        if (pair.size() < sizeof length)
            return false;
        std::memcpy(&length, pair.data(), sizeof length);
        pair = pair.subspan(sizeof length);
        if (const auto plain = Decode(pair.first(length)))
            m_pictures.try_emplace(LooksOf(*plain, true).key, Picture{pair.subspan(length), {}});
        return true;
    }

    std::mutex m_mutex;
    std::atomic<unsigned long long> m_added = 0;
    unsigned long long m_loaded = 0;
    std::set<std::string> m_modules;
    std::unordered_map<std::string, Picture> m_pictures;
    /// By the looks of what they make.
    std::map<std::pair<std::string, std::optional<Pixel>>, std::function<void()>> m_changes;
};

FinePictures& ThePictures() {
    static auto& pictures = *new FinePictures; // Other threads may draw while the process ends.
    return pictures;
}

Pixel* RowOf(cairo_surface_t* image, int y) {
    return reinterpret_cast<Pixel*>(cairo_image_surface_get_data(image) +
                                    std::size_t(y) * cairo_image_surface_get_stride(image));
}

Surface CopyOf(cairo_surface_t* image) {
    cairo_surface_flush(image);
    Surface copy(cairo_image_surface_get_width(image), cairo_image_surface_get_height(image));
    for (int y = 0; y < copy.Height(); ++y)
        std::copy_n(RowOf(image, y), copy.Width(), copy.Row(y));
    return copy;
}

/// What was last found for a picture of cairo's.
struct LargerSurface {
    CairoSurface surface;     ///< Counts as just as large; null when there is none.
    unsigned long long known; ///< FinePictures::CountKnown before it was looked for.
};

CairoSurface MakeLarger(cairo_surface_t* picture) {
    if (!IsSmall(cairo_image_surface_get_width(picture), cairo_image_surface_get_height(picture)))
        return nullptr;
    const std::shared_ptr<const Surface> fine = FindFinePicture(CopyOf(picture), true);
    if (!fine)
        return nullptr;
    CairoSurface larger(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, fine->Width(), fine->Height()));
    if (cairo_surface_status(larger.get()) != CAIRO_STATUS_SUCCESS)
        return nullptr;
    for (int y = 0; y < fine->Height(); ++y)
        std::copy_n(fine->Row(y), fine->Width(), RowOf(larger.get(), y));
    cairo_surface_mark_dirty(larger.get());
    cairo_surface_set_device_scale(larger.get(), double(fine->Width()) / cairo_image_surface_get_width(picture),
                                   double(fine->Height()) / cairo_image_surface_get_height(picture));
    return larger;
}

/// Keeps a changed copy of the larger one of `before` beside `after`, if there is one.
template <class Change>
void ChangeFinePicture(HBITMAP before, HBITMAP after, Change change) {
    const auto plain = FindBitmapSurface(before), changed = FindBitmapSurface(after);
    if (!plain || !changed)
        return;
    ThePictures().AddLater(*changed, [plain, changed, change] {
        const auto fine = ThePictures().Find(*plain, true);
        if (!fine)
            return;
        const auto larger = std::make_shared<Surface>(fine->Copy(fine->Bounds()));
        larger->fineness = Fineness(double(fine->Width()) / plain->Width());
        change(larger, *fine);
        larger->fineness = {};
        ThePictures().Add(*changed, std::move(*larger));
    });
}

} // namespace

std::shared_ptr<const Surface> FindFinePicture(const Surface& picture, bool isPremultiplied) {
    if (ScreenFineness().IsPlain() || !IsSmall(picture.Width(), picture.Height()))
        return nullptr;
    std::shared_ptr<const FinePair> pair = picture.finePicture->load();
    const bool isKnown =
        pair && pair->IsFor(picture, isPremultiplied) && (pair->larger || pair->known == ThePictures().CountKnown());
    if (!isKnown) {
        const unsigned long long known = ThePictures().CountKnown();
        pair = std::make_shared<const FinePair>(picture.Copy(picture.Bounds()), isPremultiplied,
                                                ThePictures().Find(picture, isPremultiplied), known);
        picture.finePicture->store(pair);
    }
    return pair->larger;
}

void ShareFinePicture(HBITMAP bitmap, std::shared_ptr<FoundFinePicture> shared) {
    if (const auto surface = FindBitmapSurface(bitmap))
        surface->finePicture = std::move(shared);
}

cairo_surface_t* FinestPicture(cairo_t* target, cairo_surface_t* picture) {
    static const cairo_user_data_key_t key{};
    const auto isImage = [](cairo_surface_t* surface) {
        return cairo_surface_get_type(surface) == CAIRO_SURFACE_TYPE_IMAGE;
    };
    if (ScreenFineness().IsPlain() || !isImage(picture) || !isImage(cairo_get_target(target)))
        return picture;
    auto* found = static_cast<LargerSurface*>(cairo_surface_get_user_data(picture, &key));
    if (!found || (!found->surface && found->known != ThePictures().CountKnown())) {
        const unsigned long long known = ThePictures().CountKnown();
        found = new LargerSurface{MakeLarger(picture), known};
        cairo_surface_set_user_data(picture, &key, found, [](void* old) { delete static_cast<LargerSurface*>(old); });
    }
    return found->surface ? found->surface.get() : picture;
}

void WriteOnFinePicture(HBITMAP before, HBITMAP after, const std::function<void(HDC)>& write) {
    ChangeFinePicture(before, after, [write](const std::shared_ptr<Surface>& larger, const Surface& clean) {
        const HDC dc = CreateSurfaceDC(larger, {}, Region(larger->Bounds()));
        write(dc);
        DeleteDC(dc);
        ChangePixels(*larger, [&](Pixel pixel, int x, int y) {
            return (pixel & kColourBits) | (clean.Row(y)[x] & kAlphaBits); // letters have none
        });
    });
}

void BrightenFinePicture(HBITMAP before, HBITMAP after, COLORREF light) {
    ChangeFinePicture(before, after, [added = ToPixel(light)](const std::shared_ptr<Surface>& larger, const Surface&) {
        ChangePixels(*larger, [added](Pixel pixel, int, int) {
            const Pixel alpha = AlphaOf(pixel);
            Pixel result = pixel & kAlphaBits;
            for (const int shift : {0, 8, 16})
                result |= std::min<Pixel>(Channel(pixel, shift) + Channel(added, shift) * alpha / kOpaque, alpha)
                          << shift;
            return result;
        });
    });
}

} // namespace Platform
