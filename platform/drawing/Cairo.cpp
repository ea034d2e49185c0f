#include "platform/drawing/Internal.h"
#include "platform/drawing/vector/CairoTarget.h"

using namespace Platform;

CairoContext::CairoContext(HDC dc) {
    const DeviceContext nowhere;
    const DeviceContext* found = FindContext(dc);
    const DeviceContext& context = found ? *found : nowhere;
    m_surface = context.Backing();
    m_cairo = CreateCairo(context).release();
    const Point origin = context.ToSurface(Point{});
    cairo_translate(m_cairo, static_cast<double>(origin.x), static_cast<double>(origin.y));
    const double scale = m_surface ? m_surface->fineness.PixelsInUnit() : 1;
    cairo_scale(m_cairo, scale, scale);
}

CairoContext::~CairoContext() {
    cairo_surface_flush(cairo_get_target(m_cairo));
    cairo_destroy(m_cairo);
}

bool Platform::SaveAsPng(const Surface& surface, const std::string& path) {
    return cairo_surface_write_to_png(WrapPixels(surface, surface.Bounds()).get(), path.c_str()) ==
           CAIRO_STATUS_SUCCESS;
}

bool SaveAsPng(HBITMAP bitmap, const std::string& path) {
    const auto surface = FindBitmapSurface(bitmap);
    return surface && SaveAsPng(*surface, path);
}

bool SaveAsPng(HDC dc, const std::string& path) {
    const DeviceContext* context = FindContext(dc);
    return context && context->Backing() && !context->Visible().IsEmpty() &&
           SaveAsPng(context->Backing()->Copy(context->Visible().Bounds()), path);
}
