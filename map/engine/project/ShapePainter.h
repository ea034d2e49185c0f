#pragma once

#include "map/engine/device/GraphLib.h"
#include "map/engine/geometry/GeoObject.h"

#include <optional>

namespace jqMap {

/// Draws one kind of the parts of shapes with one symbol. While it lives, nothing else may draw on the device; it
/// leaves the device's symbol scale and context as it found them.
class ShapePainter {
public:
    struct Brush {
        SymbolKind kind;
        int code;
        bool highlight = false;
        int lineMode = kCasingPass;
    };

    ShapePainter(GraphLib& library, IJQDevice& device, const SymbolScale& scale, const Brush& brush);
    ShapePainter(const ShapePainter&) = delete;
    ~ShapePainter();

    void Draw(const GeoObject& object);

private:
    void DrawRings(const GeoObject& object);
    void DrawLine(GeoChain points);
    /// Hands the line to the transformation and returns how many points it has there.
    int PlaceLine(GeoChain points);
    void DrawPoints(GeoChain points);

    GraphLib& m_library;
    IJQDevice& m_device;
    IJQDeviceBufferedTransformation& m_transform;
    SymbolScale m_previousScale;
    Brush m_brush;
    bool m_hasPattern;
    bool m_drawsWhole = false; ///< also what doesn't show
};

/// Gives a library another highlight colour, if any, for as long as it lives.
class ScopedHighlightColour {
public:
    ScopedHighlightColour(GraphLib& library, std::optional<COLORREF> colour);
    ScopedHighlightColour(const ScopedHighlightColour&) = delete;
    ~ScopedHighlightColour() { m_library.SetColours(m_highlight, m_xor, m_outlineOnly); }

private:
    GraphLib& m_library;
    COLORREF m_highlight;
    COLORREF m_xor;
    bool m_outlineOnly;
};

} // namespace jqMap
