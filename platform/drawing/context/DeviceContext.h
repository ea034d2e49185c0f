#pragma once

#include "platform/drawing/Text.h"
#include "platform/drawing/context/ObjectTable.h"
#include "platform/drawing/raster/Canvas.h"
#include "platform/drawing/raster/PolygonScanner.h"

#include <memory>
#include <optional>
#include <vector>

namespace Platform {

class FontFace;

struct Bitmap {
    enum class Kind { Colour, Monochrome, Section };

    std::shared_ptr<Surface> pixels; ///< A monochrome bitmap has black and white ones.
    Kind kind = Kind::Colour;
};

/// The bitmap that memory contexts start with.
HBITMAP StockBitmap();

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

    POINT viewportOrigin{};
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

/// The printable part of a printer's page.
struct PrinterPage {
    SIZE hundredthsOfMillimetre;
    int dotsPerInch;
};

/// What an HDC stands for.
class DeviceContext {
public:
    /// A memory context.
    DeviceContext();

    /// From now on it draws on a part of this surface, not on a bitmap.
    void Attach(std::shared_ptr<Surface> surface, POINT origin, Region visible);
    bool IsMemory() const { return !m_attached; }
    bool IsMonochrome() const { return IsMemory() && state.bitmap.value.kind == Bitmap::Kind::Monochrome; }

    /// Null when there is nothing to draw on; the clip region is then empty.
    const std::shared_ptr<Surface>& Pixels() const { return m_surface; }

    /// What can be drawn on, and the same without the caller's clipping. Both are in the surface's pixels.
    const Region& Clip() const { return m_clip; }
    const Region& Visible() const { return m_visible; }

    /// To be called after changing the state's bitmap or clip region.
    void UpdateTarget();

    /// The surface's pixels at the device point (0, 0) and at the logical point (0, 0).
    Point DeviceOrigin() const { return Widen(m_origin); }
    Point Origin() const { return DeviceOrigin() + Widen(state.viewportOrigin); }

    /// The points in the surface's pixels, valid until the next call.
    std::span<const Point> ToSurface(std::span<const POINT> points);

    /// Empty for the null brush.
    std::optional<Paint> BrushPaint(const Brush& brush, int mix) const;

    // These take the surface's pixels.
    void FillRect(const RECT& rect, const Paint& paint);
    void FillPolygon(const Rings& rings, const Paint& paint);

    /// Draws with the pen, or adds to the path while one is recorded.
    void Stroke(std::span<const Point> points);

    DrawingState state;
    std::vector<DrawingState> savedStates;
    Path path;
    std::optional<PrinterPage> page; ///< Empty at the screen's resolution.

private:
    bool m_attached = false;
    std::shared_ptr<Surface> m_surface;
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
