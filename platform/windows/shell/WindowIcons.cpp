#include "platform/windows/WindowIcons.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/Picture.h"
#include "platform/programs/Resources.h"
#include "platform/windows/tree/Window.h"

#include <cairo.h>

#include <map>

using namespace Platform;

namespace {

Pixel WithoutPremultiplication(Pixel pixel) {
    const Pixel alpha = pixel >> 24;
    Pixel plain = alpha << 24;
    for (const int shift : {0, 8, 16})
        plain |= alpha ? ((pixel >> shift & 0xFF) * 255 + alpha / 2) / alpha << shift : 0;
    return plain;
}

HICON DecodeIcon(std::span<const BYTE> file) {
    const auto picture = Picture::Decode({file.begin(), file.end()});
    if (!picture)
        return nullptr;

    const auto [width, height] = picture->Size();
    Surface pixels(width, height);
    cairo_surface_t* target = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(pixels.Row(0)), CAIRO_FORMAT_ARGB32, width, height, width * sizeof(Pixel));
    cairo_t* cairo = cairo_create(target);
    cairo_set_operator(cairo, CAIRO_OPERATOR_SOURCE);
    cairo_set_source_surface(cairo, picture->Frame(), 0, 0);
    cairo_paint(cairo);
    cairo_destroy(cairo);
    cairo_surface_destroy(target);

    for (Pixel& pixel : std::span(pixels.Row(0), width * height))
        pixel = WithoutPremultiplication(pixel);
    return CreateIconFromPicture({std::move(pixels), {}, false});
}

} // namespace

void SetDefaultWindowIcon(HICON icon) {
    auto picture = FindIconPicture(icon);
    const Lock lock = LockScheduler();
    Screen().defaultIcon = std::move(picture);
}

HICON LoadSharedIcon(HMODULE module, int id) {
    static std::mutex mutex;
    static std::map<std::pair<HMODULE, int>, HICON> icons;

    const std::lock_guard lock(mutex);
    HICON& icon = icons[{module, id}];
    for (const wchar_t* type : {RT_ICON, L"PNG"})
        if (const auto file = ResourceBytes(module, MAKEINTRESOURCEW(id), type); !icon && !file.empty())
            icon = DecodeIcon(file);
    return icon;
}
