#include "platform/Rect.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/context/DeviceContext.h"

#include <cairo.h>

using namespace Platform;

namespace {

using CairoSurface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;

/// Shares the pixels of an area inside the surface.
CairoSurface Wrap(const Surface& surface, const RECT& area) {
    auto* first = reinterpret_cast<unsigned char*>(const_cast<Pixel*>(surface.Row(area.top) + area.left));
    const auto stride = static_cast<int>(surface.Stride() * static_cast<int>(sizeof(Pixel)));
    return {cairo_image_surface_create_for_data(first, CAIRO_FORMAT_RGB24, Width(area), Height(area), stride),
            cairo_surface_destroy};
}

cairo_t* CreateCairo(const DeviceContext* context) {
    if (!context || context->Clip().IsEmpty())
        return cairo_create(
            CairoSurface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, 0, 0), cairo_surface_destroy).get());
    const RECT& bounds = context->Clip().Bounds();
    const CairoSurface surface = Wrap(*context->Pixels(), bounds);
    cairo_t* cairo = cairo_create(surface.get());
    cairo_translate(cairo, -bounds.left, -bounds.top);
    for (const RECT& rect : context->Clip().Rects())
        cairo_rectangle(cairo, rect.left, rect.top, Width(rect), Height(rect));
    cairo_clip(cairo);
    cairo_translate(cairo, static_cast<double>(context->Origin().x), static_cast<double>(context->Origin().y));
    return cairo;
}

} // namespace

CairoContext::CairoContext(HDC dc) {
    const DeviceContext* context = FindContext(dc);
    m_surface = context ? context->Pixels() : nullptr;
    m_cairo = CreateCairo(context);
}

CairoContext::~CairoContext() {
    cairo_surface_flush(cairo_get_target(m_cairo));
    cairo_destroy(m_cairo);
}

bool Platform::SaveAsPng(const Surface& surface, const std::string& path) {
    return cairo_surface_write_to_png(Wrap(surface, surface.Bounds()).get(), path.c_str()) == CAIRO_STATUS_SUCCESS;
}

bool SaveAsPng(HBITMAP bitmap, const std::string& path) {
    const auto surface = FindBitmapSurface(bitmap);
    return surface && SaveAsPng(*surface, path);
}

bool SaveAsPng(HDC dc, const std::string& path) {
    const DeviceContext* context = FindContext(dc);
    return context && !context->Visible().IsEmpty() &&
           SaveAsPng(context->Pixels()->Copy(context->Visible().Bounds()), path);
}
