#include "platform/drawing/context/ShapeBatch.h"

#include "platform/Rect.h"
#include "platform/drawing/raster/WideLines.h"
#include "platform/sync/SharedWork.h"

namespace Platform {
namespace {

/// Low enough for a core's cache to hold a large picture's band.
constexpr int kBandHeight = 64;

/// Bounds the memory of a batch.
constexpr std::size_t kMaxBytes = 1 << 24;

/// The pixels of the clip rectangle within `margin` of the points.
RECT ReachOf(std::span<const Point> points, int margin, const RECT& clip) {
    const Extent extent = ExtentOf(points);
    const RECT reach = NarrowRect(extent.min - Point{margin, margin}, extent.max + Point{margin + 1, margin + 1});
    RECT area;
    IntersectRect(&area, &reach, &clip);
    return area;
}

template <class Item>
std::span<const Item> From(const std::vector<Item>& items, std::size_t first, std::size_t end) {
    return std::span(items).subspan(first, end - first);
}

} // namespace

void ShapeBatch::AddPolygon(const std::shared_ptr<Surface>& surface, const RECT& clip, const Paint& paint,
                            const std::shared_ptr<const Surface>& pattern, const Rings& rings, bool winding) {
    Add(surface,
        {.area = ReachOf(rings.points, 0, clip),
         .paint = paint,
         .pattern = paint.pattern ? pattern : nullptr,
         .width = 0,
         .winding = winding},
        rings.points, rings.counts);
}

void ShapeBatch::AddLine(const std::shared_ptr<Surface>& surface, const RECT& clip, Pixel colour,
                         std::span<const Point> points, int width, Dashes dashes) {
    Add(surface, {.area = ReachOf(points, width, clip), .paint = {colour}, .width = std::max(width, 1)}, points,
        dashes);
}

void ShapeBatch::AddGlyph(const std::shared_ptr<Surface>& surface, const RECT& clip, Pixel colour,
                          std::shared_ptr<const Glyph> glyph, Point origin) {
    const RECT box = Shifted(glyph->coverage.box, origin);
    RECT area;
    if (IntersectRect(&area, &box, &clip))
        Add(surface, {.area = area, .paint = {colour}, .glyph = std::move(glyph)}, {&origin, 1}, {});
}

void ShapeBatch::Add(const std::shared_ptr<Surface>& surface, Shape shape, std::span<const Point> points,
                     std::span<const int> rings) {
    if (IsRectEmpty(&shape.area))
        return;
    if (surface != m_surface || m_bytes > kMaxBytes)
        Draw();

    m_surface = surface;
    m_bytes += sizeof shape + points.size_bytes() + (shape.glyph ? shape.glyph->coverage.values.size() : 0);
    shape.firstPoint = m_points.size();
    shape.firstRing = m_rings.size();
    m_shapes.push_back(std::move(shape));
    m_points.insert(m_points.end(), points.begin(), points.end());
    m_rings.insert(m_rings.end(), rings.begin(), rings.end());
}

void ShapeBatch::Draw() {
    if (m_shapes.empty())
        return;

    const int width = m_surface->Width();
    const int height = m_surface->Height();
    ShareWork((height + kBandHeight - 1) / kBandHeight, [&](int band) {
        const int top = band * kBandHeight;
        DrawBand({0, top, width, std::min(top + kBandHeight, height)});
    });

    m_surface = nullptr;
    m_shapes.clear();
    m_points.clear();
    m_rings.clear();
    m_bytes = 0;
}

void ShapeBatch::DrawBand(const RECT& band) const {
    thread_local PolygonScanner scanner;
    for (std::size_t index = 0; index < m_shapes.size(); ++index) {
        const Shape& shape = m_shapes[index];
        RECT area;
        if (!IntersectRect(&area, &shape.area, &band))
            continue;

        const bool isLast = index + 1 == m_shapes.size();
        const auto points = From(m_points, shape.firstPoint, isLast ? m_points.size() : (&shape)[1].firstPoint);
        const auto rings = From(m_rings, shape.firstRing, isLast ? m_rings.size() : (&shape)[1].firstRing);
        const Region clip(area);
        const Canvas canvas(*m_surface, clip, shape.paint);
        if (shape.glyph)
            canvas.Blend(shape.glyph->coverage, points.front());
        else if (shape.width == 0)
            scanner.Scan({points, rings}, shape.winding, area,
                         [&canvas](std::span<const Span> spans) { canvas.Fill(spans); });
        else if (shape.width == 1)
            DrawThinLine(canvas, nullptr, points, rings);
        else
            DrawWideLine(canvas, points, shape.width, rings);
    }
}

} // namespace Platform
