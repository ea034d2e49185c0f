#include "platform/drawing/context/DeviceContext.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/context/ShapeBatch.h"
#include "platform/drawing/fonts/GlyphCache.h"
#include "platform/drawing/raster/Letters.h"
#include "platform/drawing/raster/WideLines.h"
#include "platform/drawing/vector/VectorCanvas.h"

namespace Platform {
namespace {

template <class Value>
Selected<Value> SelectionOf(HGDIOBJ handle) {
    return {handle, *FindObject<Value>(handle)};
}

Dashes DashesOf(UINT penStyle) {
    static constexpr int kDash[] = {18, 6};
    static constexpr int kDot[] = {3, 3};
    static constexpr int kDashDot[] = {9, 6, 3, 6};
    static constexpr int kDashDotDot[] = {9, 3, 3, 3, 3, 3};
    switch (penStyle) {
    case PS_DASH: return kDash;
    case PS_DOT: return kDot;
    case PS_DASHDOT: return kDashDot;
    case PS_DASHDOTDOT: return kDashDotDot;
    default: return {};
    }
}

/// As many times as long as a unit has pixels.
std::vector<int> Scaled(Dashes dashes, Fineness fineness) {
    std::vector<int> scaled;
    for (const int length : dashes)
        scaled.push_back(static_cast<int>(fineness.ToPixels(length)));
    return scaled;
}

/// Scales the distances from the origin by `to` / `from`.
Point Scaled(Point point, SIZE from, SIZE to) {
    return {MultiplyDivideDown(point.x, to.cx, from.cx / 2, from.cx).quotient,
            MultiplyDivideDown(point.y, to.cy, from.cy / 2, from.cy).quotient};
}

RECT Scaled(const RECT& rect, SIZE from, SIZE to) {
    return NarrowRect(Scaled(Point{rect.left, rect.top}, from, to), Scaled(Point{rect.right, rect.bottom}, from, to));
}

/// Whether all lines are level or upright. Such ones need no smoothing.
bool IsSquare(std::span<const Point> points) {
    const auto isSlanted = [](Point a, Point b) { return a.x != b.x && a.y != b.y; };
    return std::ranges::adjacent_find(points, isSlanted) == points.end();
}

bool FitsCairo(std::span<const Point> points) {
    constexpr Coordinate kLimit = 1 << 22; // its coordinates have only 24 bits
    return std::ranges::all_of(points,
                               [](Point point) { return std::abs(point.x) < kLimit && std::abs(point.y) < kLimit; });
}

} // namespace

void Path::Clear() {
    stage = Stage::None;
    lines.clear();
    letters.clear();
}

DeviceContext::DeviceContext()
    : state{SelectionOf<LOGPEN>(GetStockObject(BLACK_PEN)), SelectionOf<Brush>(GetStockObject(WHITE_BRUSH)),
            SelectionOf<LOGFONTW>(GetStockObject(SYSTEM_FONT)), SelectionOf<Bitmap>(StockBitmap())} {}

void DeviceContext::Attach(std::shared_ptr<Surface> surface, POINT origin, Region visible) {
    m_attached = true;
    m_surface = std::move(surface);
    m_fineness = m_surface ? m_surface->fineness : Fineness();
    m_origin = origin;
    m_visible = visible.InPixels(m_fineness);
    m_visible.Intersect(m_surface ? m_surface->Bounds() : RECT{});
    UpdateTarget();
}

void DeviceContext::AttachSheet(std::optional<VectorSheet> sheet, const RECT& visible) {
    m_attached = true;
    m_sheet = std::move(sheet);
    m_visible = m_sheet ? visible : RECT{};
    UpdateTarget();
}

void DeviceContext::UpdateTarget() {
    if (IsMemory()) {
        m_surface = state.bitmap.handle == StockBitmap() ? nullptr : state.bitmap.value.pixels;
        m_fineness = m_surface ? m_surface->fineness : Fineness();
        m_visible = m_surface ? m_surface->Bounds() : RECT{};
    }
    m_clip = ScaledClip();
    if (IsScaled() && !m_clip.IsEmpty())
        m_clip = BeforeExtents(m_clip.Bounds());
}

Fineness DeviceContext::FinenessOfBitmaps() const {
    const bool isOnPaper = m_sheet || page;
    return m_surface || isOnPaper ? m_fineness : ScreenFineness();
}

void DeviceContext::BatchShapes(bool on) {
    if (m_batches)
        DrawBatch();
    m_batches = on && IsMemory();
    if (m_batches && !m_batch)
        m_batch = std::make_shared<ShapeBatch>();
}

void DeviceContext::DrawBatch() const {
    m_batch->Draw();
}

bool DeviceContext::CanWait(const Region& clip, const Paint& paint) const {
    return m_batches && !clip.IsComplex() && paint.mix == R2_COPYPEN;
}

bool DeviceContext::IsSmooth(std::span<const Point> points, const Paint& paint) const {
    return !m_fineness.IsPlain() && !IsMonochrome() && !paint.pattern && paint.mix == R2_COPYPEN && !IsSquare(points) &&
           FitsCairo(points);
}

Region DeviceContext::ScaledClip() const {
    if (!state.clip)
        return m_visible;
    Region clip = *state.clip;
    clip.Offset(m_origin.x, m_origin.y);
    if (!m_fineness.IsPlain())
        clip = clip.InPixels(m_fineness);
    clip.Intersect(m_visible);
    return clip;
}

RECT DeviceContext::ToDevice(const RECT& rect) const {
    const RECT fromOrigin = Shifted(rect, Point{} - Widen(state.windowOrigin));
    return Shifted(Scaled(fromOrigin, state.windowExtent, state.viewportExtent), Widen(state.viewportOrigin));
}

RECT DeviceContext::BeforeExtents(const RECT& rect) const {
    const Point pivot = ToPixels(DeviceOrigin() + Widen(state.viewportOrigin));
    return Shifted(Scaled(Shifted(rect, Point{} - pivot), state.viewportExtent, state.windowExtent), pivot);
}

std::span<const Point> DeviceContext::ToSurface(std::span<const POINT> points) {
    if (m_points.size() < points.size())
        m_points.resize(points.size());
    std::ranges::transform(points, m_points.begin(),
                           [origin = Origin()](POINT point) { return Widen(point) + origin; });
    const std::span converted(m_points.data(), points.size());
    if (!m_fineness.IsPlain())
        std::ranges::transform(converted, converted.begin(), [this](Point point) { return ToPixels(point); });
    return converted;
}

std::optional<Paint> DeviceContext::BrushPaint(const Brush& brush, int mix) {
    const UINT style = brush.description.lbStyle;
    if (style == BS_NULL)
        return std::nullopt;
    Paint paint{ToPixel(style == BS_PATTERN ? state.textColour : brush.description.lbColor), mix};
    if (style == BS_SOLID)
        return paint;
    m_pattern = brush.pattern.pixels;
    if (const Fineness fineness = GetFinenessOfStrokes(); m_pattern->fineness != fineness)
        m_pattern = style == BS_HATCHED ? MakeHatch(static_cast<int>(brush.description.lbHatch), fineness)
                                        : std::make_shared<Surface>(Refined(*brush.pattern.pixels, fineness));
    paint.pattern = m_pattern.get();
    paint.patternOrigin = ToPixels(DeviceOrigin() + Widen(state.brushOrigin));
    paint.isStencil = brush.pattern.kind == Bitmap::Kind::Monochrome;
    if (style == BS_PATTERN || state.backgroundMode == OPAQUE)
        paint.gaps = ToPixel(state.backgroundColour);
    return paint;
}

void DeviceContext::FillRect(const RECT& rect, const Paint& paint) {
    if (m_clip.IsEmpty())
        return;
    if (DrawsVectors())
        return VectorCanvas(*this).Fill(rect, paint);
    if (!CanWait(m_clip, paint))
        return Canvas(*Backing(), m_clip, paint).Fill(rect);
    const Point corners[] = {
        {rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}};
    const int count = std::size(corners);
    m_batch->AddPolygon(m_surface, m_clip.Bounds(), paint, m_pattern, {corners, {&count, 1}}, false);
}

void DeviceContext::FillPolygon(const Rings& rings, const Paint& paint) {
    if (m_clip.IsEmpty())
        return;
    if (DrawsVectors() || IsSmooth(rings.points, paint))
        return VectorCanvas(*this).Fill(rings, paint);
    if (CanWait(m_clip, paint))
        return m_batch->AddPolygon(m_surface, m_clip.Bounds(), paint, m_pattern, rings, state.fillMode == WINDING);

    const Canvas canvas(*Backing(), m_clip, paint);
    m_scanner.Scan(rings, state.fillMode == WINDING, canvas.Bounds(),
                   [&canvas](std::span<const Span> spans) { canvas.Fill(spans); });
}

void DeviceContext::DrawGlyph(const Region& clip, const Paint& paint, FontFace& face, const GlyphShape& shape,
                              Point origin) {
    auto glyph = FindVisibleGlyph(clip.Bounds(), face, shape, origin);
    // Who records letters looks at once at what they have changed.
    if (glyph && CanWait(clip, paint) && !RecordsLetters())
        m_batch->AddGlyph(m_surface, clip.Bounds(), paint.colour, std::move(glyph), origin);
    else if (glyph)
        Canvas(*Backing(), clip, paint).Blend(glyph->coverage, origin);
}

void DeviceContext::Stroke(std::span<const Point> points) {
    if (path.stage == Path::Stage::Recording) {
        path.lines.emplace_back(points.begin(), points.end());
        return;
    }
    const LOGPEN& pen = state.pen.value;
    if (pen.lopnStyle == PS_NULL || m_clip.IsEmpty())
        return;
    const Paint paint{ToPixel(pen.lopnColor), state.mix};
    const Dashes dashes = DashesOf(pen.lopnStyle);
    if (DrawsVectors() || (dashes.empty() && IsSmooth(points, paint)))
        return VectorCanvas(*this).Stroke(points, paint, pen.lopnWidth.x, dashes);

    const std::vector<int> scaled = Scaled(dashes, GetFinenessOfStrokes());
    const bool isWide = pen.lopnWidth.x > 1;
    const int width = PenWidth(pen.lopnWidth.x);
    const bool isPlain = dashes.empty() || isWide || (width == 1 && state.backgroundMode != OPAQUE);
    if (isPlain && m_fineness.IsPlain() && CanWait(m_clip, paint))
        return m_batch->AddLine(m_surface, m_clip.Bounds(), paint.colour, points, width, scaled);

    const Canvas canvas(*Backing(), m_clip, paint);
    if (isWide)
        return StrokeWide(canvas, points, scaled);
    if (dashes.empty() || state.backgroundMode != OPAQUE)
        return DrawThinLine(canvas, nullptr, points, scaled, width);
    const Paint gapPaint{ToPixel(state.backgroundColour), state.mix};
    const Canvas gaps(*m_surface, m_clip, gapPaint);
    DrawThinLine(canvas, &gaps, points, scaled, width);
}

/// A point is the first pixel of its unit, of which the line covers as many on the left as it would of pixels.
void DeviceContext::StrokeWide(const Canvas& canvas, std::span<const Point> points, Dashes dashes) const {
    const int units = state.pen.value.lopnWidth.x;
    const int width = PenWidth(units);
    if (m_fineness.IsPlain())
        return DrawWideLine(canvas, points, width, dashes);
    const Coordinate shift = width / 2 - m_fineness.ToPixels(units / 2);
    std::vector<Point> centres(points.begin(), points.end());
    for (Point& centre : centres)
        centre = centre + Point{shift, shift};
    DrawWideLine(canvas, centres, width, dashes);
}

std::size_t CountPoints(const int* counts, int polygons) {
    std::size_t total = 0;
    for (int i = 0; counts && i < polygons; ++i) {
        if (counts[i] < 2)
            return 0;
        total += counts[i];
    }
    return total;
}

} // namespace Platform
