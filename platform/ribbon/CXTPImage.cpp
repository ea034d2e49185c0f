#include "platform/ribbon/CXTPImage.h"

#include "platform/MulDiv.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/FinePictures.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/Picture.h"
#include "platform/drawing/raster/Transfer.h"
#include "platform/programs/Resources.h"

#include <cairo.h>

namespace {

constexpr double kDisabledOpacity = 0.4;

DWORD Premultiplied(DWORD pixel) {
    const DWORD alpha = pixel >> 24;
    DWORD result = alpha << 24;
    for (const int shift : {0, 8, 16})
        result |= ((pixel >> shift & 0xFF) * alpha + 127) / 255 << shift;
    return result;
}

SIZE Shrunk(SIZE size, SIZE room) {
    if (size.cx > room.cx)
        size = {room.cx, MulDiv(size.cy, room.cx, size.cx)};
    if (size.cy > room.cy)
        size = {MulDiv(size.cx, room.cy, size.cy), room.cy};
    return size;
}

} // namespace

CXTPImagePtr CXTPImage::Decode(std::span<const BYTE> file) {
    const auto picture = Platform::Picture::Decode({file.begin(), file.end()});
    if (!picture)
        return nullptr;
    return CXTPImagePtr(new CXTPImage(picture->Size(), cairo_surface_reference(picture->Frame())));
}

CXTPImagePtr CXTPImage::FromResource(HMODULE module, UINT resource) {
    return Decode(Platform::ResourceBytes(module, MAKEINTRESOURCEW(resource), L"PNG"));
}

CXTPImagePtr CXTPImage::FromPixels(SIZE size, std::span<const DWORD> pixels) {
    if (size.cx <= 0 || size.cy <= 0 || std::ssize(pixels) != std::int64_t{size.cx} * size.cy)
        return nullptr;

    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size.cx, size.cy);
    const CXTPImagePtr image(new CXTPImage(size, surface));
    if (cairo_surface_status(surface) != CAIRO_STATUS_SUCCESS)
        return nullptr;

    std::ranges::transform(pixels, reinterpret_cast<DWORD*>(cairo_image_surface_get_data(surface)), Premultiplied);
    cairo_surface_mark_dirty(surface);
    return image;
}

CXTPImagePtr CXTPImage::FromIcon(HICON icon) {
    const auto picture = icon ? Platform::FindIconPicture(icon) : nullptr;
    if (!picture)
        return nullptr;
    const Platform::Surface pixels = Platform::Refined(picture->pixels, {});
    const SIZE size{pixels.Width(), pixels.Height()};
    return FromPixels(size, {pixels.Row(0), static_cast<std::size_t>(size.cx) * size.cy});
}

CXTPImage::CXTPImage(SIZE size, void* surface) : m_size(size), m_surface(surface) {}

CXTPImage::~CXTPImage() {
    cairo_surface_destroy(static_cast<cairo_surface_t*>(m_surface));
}

void CXTPImage::Draw(HDC dc, const RECT& rect, bool enabled) const {
    const SIZE size = Shrunk(m_size, {Width(rect), Height(rect)});
    if (size.cx <= 0 || size.cy <= 0)
        return;

    const Platform::CairoContext context(dc);
    cairo_t* cairo = context.Get();
    cairo_translate(cairo, rect.left + (Width(rect) - size.cx) / 2, rect.top + (Height(rect) - size.cy) / 2);
    cairo_scale(cairo, static_cast<double>(size.cx) / m_size.cx, static_cast<double>(size.cy) / m_size.cy);
    cairo_set_source_surface(cairo, Platform::FinestPicture(cairo, static_cast<cairo_surface_t*>(m_surface)), 0, 0);
    cairo_paint_with_alpha(cairo, enabled ? 1 : kDisabledOpacity);
}
