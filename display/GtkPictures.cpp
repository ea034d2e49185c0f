#include "display/GtkPictures.h"

#include "display/Scale.h"
#include "platform/drawing/FinePictures.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/raster/Blending.h"

#include <gdk/gdk.h>

namespace Platform {

std::shared_ptr<cairo_surface_t> ToImage(const IconPicture& picture) {
    const auto fine = FindFinePicture(picture.pixels, false);
    const Surface& pixels = fine ? *fine : picture.pixels;
    cairo_surface_t* image = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, pixels.Width(), pixels.Height());
    for (int y = 0; y < pixels.Height(); ++y) {
        auto* const row = reinterpret_cast<Pixel*>(cairo_image_surface_get_data(image) +
                                                   std::size_t(y) * cairo_image_surface_get_stride(image));
        std::transform(pixels.Row(y), pixels.Row(y) + pixels.Width(), row,
                       [&](Pixel pixel) { return fine ? pixel : Premultiplied(pixel); });
    }
    cairo_surface_mark_dirty(image);
    const double scale = pixels.Width() / (picture.pixels.SizeInUnits().cx * UnitLength().PixelsInUnit());
    cairo_surface_set_device_scale(image, scale, scale);
    return {image, cairo_surface_destroy};
}

std::shared_ptr<GdkPixbuf> ToPixbuf(const IconPicture* picture) {
    if (!picture)
        return nullptr;
    const std::shared_ptr<cairo_surface_t> image = ToImage(*picture);
    const int width = cairo_image_surface_get_width(image.get()), height = cairo_image_surface_get_height(image.get());
    cairo_surface_set_device_scale(image.get(), 1, 1);
    return {gdk_pixbuf_get_from_surface(image.get(), 0, 0, width, height), g_object_unref};
}

} // namespace Platform
