#pragma once

#include "platform/drawing/raster/Surface.h"

#include <optional>
#include <vector>

#include <cairo.h>

namespace Platform {

/// What a sheet of paper has been covered with so far. With it translucent drawings are made of the plain colours that
/// they show: of a page with anything translucent on it, print systems make one large picture without texts.
class PaperGround {
public:
    /// From now on the surface is a blank white sheet.
    static void Begin(cairo_surface_t* surface);

    /// Null when `cairo` does not draw on paper.
    static PaperGround* Under(cairo_t* cairo);

    // Areas are in the units of `cairo`.

    /// Without a colour it is a picture.
    void Cover(cairo_t* cairo, const RECT& area, std::optional<Pixel> colour);

    /// In the middle of the area; nothing where a picture is.
    std::optional<Pixel> ColourOf(cairo_t* cairo, const RECT& area) const;

private:
    struct Patch {
        double left, top, right, bottom; ///< On the surface.
        std::optional<Pixel> colour;
    };

    std::vector<Patch> m_patches;
};

/// `over` is multiplied by its alpha.
Pixel LaidOver(Pixel ground, Pixel over);

/// The image without its alpha, as it looks on this colour. It belongs to the image, and is the same at each call, so
/// that a document holds it once.
cairo_surface_t* LaidOver(Pixel ground, cairo_surface_t* image);

} // namespace Platform
