#include "display/GtkPictures.h"

#include "platform/drawing/Internal.h"

#include <gdk-pixbuf/gdk-pixbuf.h>

namespace Platform {

std::shared_ptr<GdkPixbuf> ToPixbuf(const IconPicture* picture) {
    if (!picture)
        return nullptr;

    const Surface& pixels = picture->pixels;
    GdkPixbuf* image = gdk_pixbuf_new(GDK_COLORSPACE_RGB, TRUE, 8, pixels.Width(), pixels.Height());
    for (int y = 0; y < pixels.Height(); ++y) {
        guchar* target = gdk_pixbuf_get_pixels(image) + y * gdk_pixbuf_get_rowstride(image);
        for (const Pixel pixel : std::span(pixels.Row(y), pixels.Width()))
            for (const int shift : {16, 8, 0, 24})
                *target++ = static_cast<guchar>(pixel >> shift);
    }
    return {image, g_object_unref};
}

} // namespace Platform
