#include "map/engine/project/ShapePainter.h"

namespace jqMap {
namespace {

/// Whether the line, or the area's outline, isn't the same all along.
bool HasPattern(const GraphLib& library, const ShapePainter::Brush& brush) {
    const auto isPatterned = [&](int line) {
        return library.Find(kLineSymbol, line).GetLineSymbol().GetPen().lopnStyle != PS_SOLID;
    };
    if (brush.kind == kLineSymbol)
        return isPatterned(brush.code);
    const int outline =
        brush.kind == kAreaSymbol ? library.Find(kAreaSymbol, brush.code).GetAreaSymbol().GetFill().outlineCode : 0;
    return outline != 0 && isPatterned(outline);
}

/// Farther points are moved there, which would turn the line.
bool IsWithinReach(const GeoObject& object, const IJQDeviceTransformation& transform) {
    constexpr int kLimit = IJQDeviceTransformation::kCoordinateLimit;
    RECT bounds;
    transform.MapRectToDevice(object, bounds);
    return bounds.left > -kLimit && bounds.top > -kLimit && bounds.right < kLimit && bounds.bottom < kLimit;
}

} // namespace

ShapePainter::ShapePainter(GraphLib& library, IJQDevice& device, const SymbolScale& scale, const Brush& brush)
    : m_library(library), m_device(device), m_transform(*device.GetTransform()),
      m_previousScale(*device.GetGraphLibScale()->GetSymbolScale()), m_brush(brush),
      m_hasPattern(HasPattern(library, brush)) {
    device.GetGraphLibScale()->SetSymbolScale(scale);
}

ShapePainter::~ShapePainter() {
    m_library.ReleaseObjects(m_device);
    m_device.GetGraphLibScale()->SetSymbolScale(m_previousScale);
}

void ShapePainter::Draw(const GeoObject& object) {
    // Patterns count from the first point. If that were left out, they would jump whenever the map moves.
    m_drawsWhole = m_hasPattern && IsWithinReach(object, m_transform);
    if (m_brush.kind == kAreaSymbol)
        return DrawRings(object);
    for (const GeoComplex& part : object.GetParts()) {
        if (m_brush.kind == kLineSymbol && part.GetType() == kPartPolyline)
            DrawLine(part.GetPoints());
        else if (m_brush.kind == kPointSymbol && part.GetType() == kPartPoints)
            DrawPoints(part.GetPoints());
    }
}

void ShapePainter::DrawRings(const GeoObject& object) {
    m_transform.ResetParts();
    for (const GeoComplex& part : object.GetParts())
        if (const GeoChain ring = part.GetPoints(); part.GetType() == kPartRing) {
            if (m_drawsWhole && ring.size() > 1)
                m_transform.AppendPart(ring.data(), ring.size());
            else
                m_transform.AppendClippedPolygon(ring.data(), ring.size());
        }
    if (const int parts = static_cast<int>(m_transform.GetPartCount()))
        m_library.DrawPolyPolygon(m_device, m_transform.GetDevicePoints(), m_transform.GetPartSizes(), parts,
                                  m_brush.code, m_brush.highlight, m_brush.lineMode);
}

void ShapePainter::DrawLine(GeoChain points) {
    if (const int count = PlaceLine(points))
        m_library.DrawPolyline(m_device, m_transform.GetDevicePoints(), count, m_brush.code, m_brush.highlight,
                               m_brush.lineMode);
}

int ShapePainter::PlaceLine(GeoChain points) {
    m_transform.ResetParts();
    if (!m_drawsWhole || points.size() < 2)
        return m_transform.AppendClippedPolyline(points.data(), points.size());
    m_transform.AppendPart(points.data(), points.size());
    return static_cast<int>(points.size());
}

void ShapePainter::DrawPoints(GeoChain points) {
    const POINT* pixels = m_transform.SetSinglePart(points.data(), points.size());
    m_library.DrawPoints(m_device, pixels, static_cast<int>(points.size()), m_brush.code, m_brush.highlight);
}

ScopedHighlightColour::ScopedHighlightColour(GraphLib& library, std::optional<COLORREF> colour) : m_library(library) {
    library.GetColours(m_highlight, m_xor, m_outlineOnly);
    library.SetColours(colour.value_or(m_highlight), m_xor, m_outlineOnly);
}

} // namespace jqMap
