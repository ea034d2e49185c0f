#pragma once

#include "platform/drawing/Text.h"
#include "platform/drawing/context/ObjectTable.h"
#include "platform/drawing/raster/Canvas.h"
#include "platform/drawing/raster/PolygonScanner.h"

#include <memory>
#include <optional>
#include <vector>

using cairo_surface_t = struct _cairo_surface;

namespace Platform {

class FontFace;
class PrintDocument;
class ShapeBatch;
struct GlyphShape;

struct Bitmap {
    enum class Kind { Colour, Monochrome, Section };

    std::shared_ptr<Surface> pixels; ///< A monochrome bitmap has black and white ones.
    Kind kind = Kind::Colour;
};

/// The bitmap that memory contexts start with.
HBITMAP StockBitmap();

/// The tile of an HS_ hatch: black lines on white.
std::shared_ptr<Surface> MakeHatch(int hatch, Fineness fineness);

struct Brush {
    LOGBRUSH description;
    Bitmap pattern; ///< Of hatched and pattern brushes.
};

/// A selected object. The context has a copy, so the handle may be deleted at any time.
template <class Value>
struct Selected {
    HGDIOBJ handle;
    Value value;
};

/// What SaveDC keeps.
struct DrawingState {
    Selected<LOGPEN> pen;
    Selected<Brush> brush;
    Selected<LOGFONTW> font;
    Selected<Bitmap> bitmap;
    std::shared_ptr<FontFace> face; ///< The one used last, which need not be the selected font's.

    COLORREF textColour = RGB(0, 0, 0);
    COLORREF backgroundColour = RGB(255, 255, 255);
    int backgroundMode = OPAQUE;
    int mix = R2_COPYPEN;
    int fillMode = ALTERNATE;
    int stretchMode = COLORONCOLOR;
    UINT textAlign = TA_LEFT | TA_TOP;

    int mapMode = MM_TEXT;
    POINT windowOrigin{};
    POINT viewportOrigin{};
    SIZE windowExtent{1, 1};
    SIZE viewportExtent{1, 1};

    POINT brushOrigin{};
    POINT position{};
    std::optional<Region> clip; ///< In device pixels.
};

/// Recorded lines and letters, in the surface's pixels.
struct Path {
    enum class Stage { None, Recording, Ended };

    struct Letter {
        std::shared_ptr<FontFace> face;
        char32_t character;
        int angle;
        Point origin;
    };

    void Clear();

    Stage stage = Stage::None;
    std::vector<std::vector<Point>> lines;
    std::vector<Letter> letters;
};

/// A printer's page, in its pixels.
struct PrinterPage {
    SIZE sheet;
    RECT printable; ///< On the sheet.
    int dotsPerInch;
};

/// Where a context without pixels draws: a metafile's recording, or a page of a PDF.
struct VectorSheet {
    std::shared_ptr<cairo_surface_t> surface;
    double scale = 1; ///< The surface's units in a device pixel.
    POINT offset{};   ///< From the surface's corner to the device's origin, in device pixels.
};

/// What an HDC stands for. Callers, origins and the state's clip region count in units; ToSurface and ToPixels bring
/// them to the pixels in which all drawing is done (Fineness.h).
///
/// There are two back ends: our own rasteriser, and cairo (vector/VectorCanvas.h), which draws on sheets, wherever the
/// extents differ, and slanted and round shapes on fine surfaces. For cairo, "the surface's pixels" are those before
/// the extents scale them.
class DeviceContext {
public:
    /// A memory context.
    DeviceContext();

    /// From now on it draws on a part of this surface, not on a bitmap. Origin and part are in the surface's units.
    void Attach(std::shared_ptr<Surface> surface, POINT origin, Region visible);

    /// From now on it draws on this part of a sheet; without one, nowhere.
    void AttachSheet(std::optional<VectorSheet> sheet, const RECT& visible);
    const std::optional<VectorSheet>& Sheet() const { return m_sheet; }

    bool IsScaled() const { return state.windowExtent != state.viewportExtent; }
    bool DrawsVectors() const { return m_sheet || IsScaled(); }
    bool IsMemory() const { return !m_attached; }
    bool IsMonochrome() const { return IsMemory() && state.bitmap.value.kind == Bitmap::Kind::Monochrome; }

    /// What the rasteriser draws on. Null while cairo draws, and when there is nothing to draw on; in the latter case
    /// the clip region is empty.
    Surface* Pixels() const { return IsScaled() ? nullptr : Backing().get(); }

    /// The pixels behind the context, whoever draws on them.
    const std::shared_ptr<Surface>& Backing() const {
        if (m_batches)
            DrawBatch();
        return m_surface;
    }

    /// Of what it draws on; plain when that is nothing.
    Fineness GetFineness() const { return m_fineness; }

    /// Of the bitmaps that are made for it: the screen's for a context that draws nowhere yet.
    Fineness FinenessOfBitmaps() const;

    /// See platform/drawing/BatchShapes.h.
    void BatchShapes(bool on);

    /// What can be drawn on, and the same without the caller's clipping. Both are in the surface's pixels.
    const Region& Clip() const { return m_clip; }
    const Region& Visible() const { return m_visible; }

    /// The clip region after scaling.
    Region ScaledClip() const;

    /// A logical rectangle in device pixels.
    RECT ToDevice(const RECT& rect) const;

    /// To be called after changing the state's bitmap, clip region or mapping.
    void UpdateTarget();

    /// The surface's units at the device point (0, 0) and at the logical point (0, 0).
    Point DeviceOrigin() const { return Widen(m_origin); }
    Point Origin() const { return DeviceOrigin() + Widen(state.viewportOrigin) - Widen(state.windowOrigin); }

    /// From the surface's units to its pixels. A point becomes the first pixel of its unit.
    Point ToPixels(Point units) const { return Scaled(units, m_fineness); }

    /// From logical coordinates to the surface's pixels, and back to the nearest.
    Point ToSurface(Point point) const { return ToPixels(point + Origin()); }
    RECT ToSurface(const RECT& rect) const { return Scaled(Shifted(rect, Origin()), m_fineness); }
    Point FromSurface(Point pixel) const { return Unscaled(pixel, m_fineness) - Origin(); }
    RECT FromSurface(const RECT& pixels) const { return Shifted(Unscaled(pixels, m_fineness), Point{} - Origin()); }

    /// The same for many points; valid until the next call.
    std::span<const Point> ToSurface(std::span<const POINT> points);

    /// The pixels across a line that is so many units wide.
    int PenWidth(int units) const {
        return units > 1 ? m_fineness.LineWidth(units) : GetFinenessOfStrokes().LineWidth(1);
    }

    /// Empty for the null brush. Valid until the next call.
    std::optional<Paint> BrushPaint(const Brush& brush, int mix);

    // These take the surface's pixels.
    void FillRect(const RECT& rect, const Paint& paint);
    void FillPolygon(const Rings& rings, const Paint& paint);
    /// Within a part of the clip region.
    void DrawGlyph(const Region& clip, const Paint& paint, FontFace& face, const GlyphShape& shape, Point origin);

    /// Draws with the pen, or adds to the path while one is recorded.
    void Stroke(std::span<const Point> points);

    DrawingState state;
    std::vector<DrawingState> savedStates;
    Path path;
    Fineness finenessOfStrokes;              ///< See platform/drawing/BatchShapes.h. Plain: the surface's counts.
    std::optional<PrinterPage> page;         ///< Empty at the screen's resolution.
    std::shared_ptr<PrintDocument> document; ///< Only a printer's context has one.

private:
    Fineness GetFinenessOfStrokes() const { return finenessOfStrokes.IsPlain() ? m_fineness : finenessOfStrokes; }
    RECT BeforeExtents(const RECT& rect) const;
    void StrokeWide(const Canvas& canvas, std::span<const Point> points, std::span<const int> dashes) const;

    void DrawBatch() const;
    /// Whether a shape with this clip region and paint may wait for others.
    bool CanWait(const Region& clip, const Paint& paint) const;
    /// Whether the edges of this shape are smoothed.
    bool IsSmooth(std::span<const Point> points, const Paint& paint) const;

    bool m_attached = false;
    std::optional<VectorSheet> m_sheet;
    std::shared_ptr<Surface> m_surface;
    Fineness m_fineness;                      ///< The surface's.
    std::shared_ptr<const Surface> m_pattern; ///< Of the latest brush, as fine as the surface.
    bool m_batches = false;
    std::shared_ptr<ShapeBatch> m_batch; ///< Null until it is needed; then it stays, for the sake of its memory.
    POINT m_origin{};
    Region m_visible;
    Region m_clip;
    std::vector<Point> m_points;
    PolygonScanner m_scanner;
};

inline DeviceContext* FindContext(HDC dc) {
    return FindObject<DeviceContext>(dc);
}

/// Sets one field of a context's state and returns what it was.
template <class Value>
Value ExchangeState(HDC dc, Value DrawingState::*field, Value value, Value failure = {}) {
    DeviceContext* context = FindContext(dc);
    return context ? std::exchange(context->state.*field, value) : failure;
}

template <class Value>
Value ReadState(HDC dc, Value DrawingState::*field, Value failure = {}) {
    const DeviceContext* context = FindContext(dc);
    return context ? context->state.*field : failure;
}

/// The number of points in so many polygons; 0 when one has fewer than two, or there is none.
std::size_t CountPoints(const int* counts, int polygons);

} // namespace Platform
