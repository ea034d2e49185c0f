#include "platform/drawing/vector/CairoTarget.h"

#include "platform/Rect.h"

namespace Platform {
namespace {

Cairo OnSheet(const VectorSheet& sheet) {
    Cairo cairo(cairo_create(sheet.surface.get()));
    cairo_scale(cairo.get(), sheet.scale, sheet.scale);
    cairo_translate(cairo.get(), sheet.offset.x, sheet.offset.y);
    return cairo;
}

Cairo OnPixels(const Surface& surface, const RECT& area) {
    Cairo cairo(cairo_create(WrapPixels(surface, area).get()));
    cairo_translate(cairo.get(), -area.left, -area.top);
    return cairo;
}

void ScaleByExtents(cairo_t* cairo, const DeviceContext& context) {
    const DrawingState& state = context.state;
    const Point pivot = context.ToPixels(context.DeviceOrigin() + Widen(state.viewportOrigin));
    cairo_translate(cairo, pivot.x, pivot.y);
    cairo_scale(cairo, static_cast<double>(state.viewportExtent.cx) / state.windowExtent.cx,
                static_cast<double>(state.viewportExtent.cy) / state.windowExtent.cy);
    cairo_translate(cairo, -pivot.x, -pivot.y);
}

} // namespace

CairoSurface WrapPixels(const Surface& surface, const RECT& area) {
    auto* first = reinterpret_cast<unsigned char*>(const_cast<Pixel*>(surface.Row(area.top) + area.left));
    const auto stride = static_cast<int>(surface.Stride() * static_cast<int>(sizeof(Pixel)));
    return CairoSurface(
        cairo_image_surface_create_for_data(first, CAIRO_FORMAT_RGB24, Width(area), Height(area), stride));
}

Cairo CreateCairo(const DeviceContext& context) {
    const Region clip = context.ScaledClip();
    if (clip.IsEmpty())
        return Cairo(cairo_create(CairoSurface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, 0, 0)).get()));

    Cairo cairo = context.Sheet() ? OnSheet(*context.Sheet()) : OnPixels(*context.Backing(), clip.Bounds());
    ClipToRegion(cairo.get(), clip);
    if (context.IsScaled())
        ScaleByExtents(cairo.get(), context);
    return cairo;
}

void ClipToRegion(cairo_t* cairo, const Region& region) {
    for (const RECT& rect : region.Rects())
        cairo_rectangle(cairo, rect.left, rect.top, Width(rect), Height(rect));
    cairo_clip(cairo);
}

cairo_extend_t EdgeOfPictures(cairo_t* cairo) {
    const cairo_surface_type_t type = cairo_surface_get_type(cairo_get_target(cairo));
    const bool isDocument = type == CAIRO_SURFACE_TYPE_PDF || type == CAIRO_SURFACE_TYPE_PS;
    return isDocument ? CAIRO_EXTEND_NONE : CAIRO_EXTEND_PAD;
}

} // namespace Platform
