#include "platform/drawing/vector/PaperGround.h"

#include "platform/drawing/raster/Blending.h"
#include "platform/system/FreeWith.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <memory>
#include <ranges>
#include <string>

namespace Platform {
namespace {

using Image = std::unique_ptr<cairo_surface_t, FreeWith<cairo_surface_destroy>>;
using Images = std::map<Pixel, Image>;

constexpr cairo_user_data_key_t kGroundKey{};
constexpr cairo_user_data_key_t kImagesKey{};

template <class Data>
Data* Attach(cairo_surface_t* surface, const cairo_user_data_key_t& key) {
    auto* data = new Data;
    cairo_surface_set_user_data(surface, &key, data, [](void* owned) { delete static_cast<Data*>(owned); });
    return data;
}

/// PostScript repeats all pictures but those that have a name.
void SetOwnName(cairo_surface_t* image) {
    static std::atomic<int> count;
    auto* name = new std::string(std::to_string(++count));
    cairo_surface_set_mime_data(
        image, CAIRO_MIME_TYPE_UNIQUE_ID, reinterpret_cast<const unsigned char*>(name->data()), name->size(),
        [](void* owned) { delete static_cast<std::string*>(owned); }, name);
}

Image MakeImage(Pixel ground, cairo_surface_t* image) {
    const int width = cairo_image_surface_get_width(image), height = cairo_image_surface_get_height(image);
    Image flat(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height));
    BYTE* to = cairo_image_surface_get_data(flat.get());
    const BYTE* from = cairo_image_surface_get_data(image);
    for (int y = 0; to && from && y < height; ++y) {
        const auto* source = reinterpret_cast<const Pixel*>(from + y * cairo_image_surface_get_stride(image));
        auto* target = reinterpret_cast<Pixel*>(to + y * cairo_image_surface_get_stride(flat.get()));
        std::transform(source, source + width, target, [ground](Pixel over) { return LaidOver(ground, over); });
    }
    cairo_surface_mark_dirty(flat.get());
    SetOwnName(flat.get());
    return flat;
}

} // namespace

void PaperGround::Begin(cairo_surface_t* surface) {
    Attach<PaperGround>(surface, kGroundKey);
}

PaperGround* PaperGround::Under(cairo_t* cairo) {
    return static_cast<PaperGround*>(cairo_surface_get_user_data(cairo_get_target(cairo), &kGroundKey));
}

void PaperGround::Cover(cairo_t* cairo, const RECT& area, std::optional<Pixel> colour) {
    double left = 0, top = 0, right = 0, bottom = 0;
    cairo_clip_extents(cairo, &left, &top, &right, &bottom);
    Patch patch{std::max<double>(left, area.left), std::max<double>(top, area.top), std::min<double>(right, area.right),
                std::min<double>(bottom, area.bottom), colour};
    if (patch.left >= patch.right || patch.top >= patch.bottom)
        return;
    cairo_user_to_device(cairo, &patch.left, &patch.top);
    cairo_user_to_device(cairo, &patch.right, &patch.bottom);
    m_patches.push_back(patch);
}

std::optional<Pixel> PaperGround::ColourOf(cairo_t* cairo, const RECT& area) const {
    double x = (area.left + area.right) / 2.0, y = (area.top + area.bottom) / 2.0;
    cairo_user_to_device(cairo, &x, &y);
    for (const Patch& patch : m_patches | std::views::reverse) {
        if (x >= patch.left && x < patch.right && y >= patch.top && y < patch.bottom)
            return patch.colour;
    }
    return kColourBits;
}

Pixel LaidOver(Pixel ground, Pixel over) {
    return Scaled(ground & kColourBits, kOpaque - AlphaOf(over)) + (over & kColourBits);
}

cairo_surface_t* LaidOver(Pixel ground, cairo_surface_t* image) {
    if (cairo_surface_get_type(image) != CAIRO_SURFACE_TYPE_IMAGE ||
        cairo_image_surface_get_format(image) != CAIRO_FORMAT_ARGB32)
        return image;
    auto* images = static_cast<Images*>(cairo_surface_get_user_data(image, &kImagesKey));
    if (!images)
        images = Attach<Images>(image, kImagesKey);
    Image& flat = (*images)[ground];
    if (!flat)
        flat = MakeImage(ground, image);
    return flat.get();
}

} // namespace Platform
