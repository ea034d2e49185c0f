#include "platform/drawing/context/DeviceContext.h"

#include "platform/drawing/context/ShapeBatch.h"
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

/// Scales the distances from the origin by `to` / `from`.
Point Scaled(Point point, SIZE from, SIZE to) {
    return {MultiplyDivideDown(point.x, to.cx, from.cx / 2, from.cx).quotient,
            MultiplyDivideDown(point.y, to.cy, from.cy / 2, from.cy).quotient};
}

RECT Scaled(const RECT& rect, SIZE from, SIZE to) {
    return NarrowRect(Scaled(Point{rect.left, rect.top}, from, to), Scaled(Point{rect.right, rect.bottom}, from, to));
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
    m_origin = origin;
    m_visible = std::move(visible);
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
        m_visible = m_surface ? m_surface->Bounds() : RECT{};
    }
    m_clip = ScaledClip();
    if (IsScaled() && !m_clip.IsEmpty())
        m_clip = Unscaled(m_clip.Bounds());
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

bool DeviceContext::CanWait(const Paint& paint) const {
    return m_batches && !m_clip.IsComplex() && !paint.pattern && paint.mix == R2_COPYPEN;
}

Region DeviceContext::ScaledClip() const {
    if (!state.clip)
        return m_visible;
    Region clip = *state.clip;
    clip.Offset(m_origin.x, m_origin.y);
    clip.Intersect(m_visible);
    return clip;
}

RECT DeviceContext::ToDevice(const RECT& rect) const {
    const RECT fromOrigin = Shifted(rect, Point{} - Widen(state.windowOrigin));
    return Shifted(Scaled(fromOrigin, state.windowExtent, state.viewportExtent), Widen(state.viewportOrigin));
}

RECT DeviceContext::Unscaled(const RECT& rect) const {
    const Point pivot = DeviceOrigin() + Widen(state.viewportOrigin);
    return Shifted(Scaled(Shifted(rect, Point{} - pivot), state.viewportExtent, state.windowExtent), pivot);
}

std::span<const Point> DeviceContext::ToSurface(std::span<const POINT> points) {
    if (m_points.size() < points.size())
        m_points.resize(points.size());
    std::ranges::transform(points, m_points.begin(),
                           [origin = Origin()](POINT point) { return Widen(point) + origin; });
    return {m_points.data(), points.size()};
}

std::optional<Paint> DeviceContext::BrushPaint(const Brush& brush, int mix) const {
    const UINT style = brush.description.lbStyle;
    if (style == BS_NULL)
        return std::nullopt;
    Paint paint{ToPixel(style == BS_PATTERN ? state.textColour : brush.description.lbColor), mix};
    if (style == BS_SOLID)
        return paint;
    paint.pattern = brush.pattern.pixels.get();
    paint.patternOrigin = DeviceOrigin() + Widen(state.brushOrigin);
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
    Canvas(*Backing(), m_clip, paint).Fill(rect);
}

void DeviceContext::FillPolygon(const Rings& rings, const Paint& paint) {
    if (m_clip.IsEmpty())
        return;
    if (DrawsVectors())
        return VectorCanvas(*this).Fill(rings, paint);
    if (CanWait(paint))
        return m_batch->AddPolygon(m_surface, m_clip.Bounds(), paint.colour, rings, state.fillMode == WINDING);

    const Canvas canvas(*Backing(), m_clip, paint);
    m_scanner.Scan(rings, state.fillMode == WINDING, canvas.Bounds(),
                   [&canvas](std::span<const Span> spans) { canvas.Fill(spans); });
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
    if (DrawsVectors())
        return VectorCanvas(*this).Stroke(points, paint, pen.lopnWidth.x, dashes);

    if (dashes.empty() && CanWait(paint))
        return m_batch->AddLine(m_surface, m_clip.Bounds(), paint.colour, points, pen.lopnWidth.x);

    const Canvas canvas(*Backing(), m_clip, paint);
    if (pen.lopnWidth.x > 1)
        return DrawWideLine(canvas, points, pen.lopnWidth.x, dashes);
    if (dashes.empty() || state.backgroundMode != OPAQUE)
        return DrawThinLine(canvas, nullptr, points, dashes);
    const Paint gapPaint{ToPixel(state.backgroundColour), state.mix};
    const Canvas gaps(*m_surface, m_clip, gapPaint);
    DrawThinLine(canvas, &gaps, points, dashes);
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
