#include "map/engine/project/ShapePainter.h"

#include <algorithm>

namespace jqMap {
namespace {

bool HasPattern(const TGraphObject& line) {
    return line.GetLineSymbol().GetPen().lopnStyle != PS_SOLID;
}

/// Farther points are moved there, which would turn the line.
bool IsWithinReach(const POINT& pixel) {
    constexpr int kLimit = IJQDeviceTransformation::kCoordinateLimit;
    return std::abs(pixel.x) < kLimit && std::abs(pixel.y) < kLimit;
}

} // namespace

ShapePainter::ShapePainter(GraphLib& library, IJQDevice& device, const SymbolScale& scale, const Brush& brush)
    : m_library(library), m_device(device), m_transform(*device.GetTransform()),
      m_previousScale(*device.GetGraphLibScale()->GetSymbolScale()), m_brush(brush) {
    device.GetGraphLibScale()->SetSymbolScale(scale);
}

ShapePainter::~ShapePainter() {
    m_library.ReleaseObjects(m_device);
    m_device.GetGraphLibScale()->SetSymbolScale(m_previousScale);
}

void ShapePainter::Draw(const GeoObject& object) {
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
        if (part.GetType() == kPartRing)
            m_transform.AppendClippedPolygon(part.GetPoints().data(), part.GetPoints().size());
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
    // Dashes count from the line's first point. If it were cut at the window, they would jump whenever the map moves.
    if (points.size() > 1 && HasPattern(m_library.Find(kLineSymbol, m_brush.code))) {
        const POINT* pixels = m_transform.SetSinglePart(points.data(), points.size());
        if (std::all_of(pixels, pixels + points.size(), IsWithinReach))
            return static_cast<int>(points.size());
    }
    m_transform.ResetParts();
    return m_transform.AppendClippedPolyline(points.data(), points.size());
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
