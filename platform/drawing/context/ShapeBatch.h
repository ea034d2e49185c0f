#pragma once

#include "platform/drawing/fonts/GlyphCache.h"
#include "platform/drawing/raster/Canvas.h"
#include "platform/drawing/raster/PolygonScanner.h"
#include "platform/drawing/raster/ThinLines.h"

#include <memory>
#include <vector>

namespace Platform {

/// Shapes that wait to be drawn on a surface, each with a paint that replaces what is there. They are drawn in bands of
/// rows, and in each band in their order: so the pixels are those of drawing each at once, however many cores share the
/// bands, and a band stays in its core's cache until its last shape is drawn.
class ShapeBatch {
public:
    // The clip rectangle must lie inside the surface. Nobody may change the pattern, which is the paint's if that has
    // one.
    void AddPolygon(const std::shared_ptr<Surface>& surface, const RECT& clip, const Paint& paint,
                    const std::shared_ptr<const Surface>& pattern, const Rings& rings, bool winding);
    void AddLine(const std::shared_ptr<Surface>& surface, const RECT& clip, Pixel colour, std::span<const Point> points,
                 int width, Dashes dashes);
    void AddGlyph(const std::shared_ptr<Surface>& surface, const RECT& clip, Pixel colour,
                  std::shared_ptr<const Glyph> glyph, Point origin);

    void Draw();

private:
    struct Shape {
        RECT area; ///< The part of the clip rectangle that the shape can reach.
        Paint paint;
        std::shared_ptr<const Surface> pattern; ///< The paint only refers to it.
        std::shared_ptr<const Glyph> glyph;     ///< Null for all else. Its origin is the shape's only point.
        int width;                              ///< Of a line; 0 for all else.
        bool winding;
        std::size_t firstPoint;
        std::size_t firstRing;
    };

    void Add(const std::shared_ptr<Surface>& surface, Shape shape, std::span<const Point> points,
             std::span<const int> rings);
    void DrawBand(const RECT& band) const;

    std::shared_ptr<Surface> m_surface;
    std::vector<Shape> m_shapes;
    std::vector<Point> m_points;
    std::vector<int> m_rings; ///< How many points each ring of a polygon has, or the dashes of a line.
    std::size_t m_bytes = 0;
};

} // namespace Platform
