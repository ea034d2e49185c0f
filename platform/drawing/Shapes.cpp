#include "platform/drawing/Shapes.h"

#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/raster/Ovals.h"

using namespace Platform;

namespace {

constexpr Point kWholeBox{INT64_MAX, INT64_MAX};

enum class ArcKind { Open, Chord, Pie };

void StrokeRing(DeviceContext& context, std::span<const Point> ring) {
    if (ring.front() == ring.back())
        return context.Stroke(ring);
    thread_local std::vector<Point> closed;
    closed.assign(ring.begin(), ring.end());
    closed.push_back(ring.front());
    context.Stroke(closed);
}

void DrawFigure(DeviceContext& context, const Rings& rings) {
    const auto paint = context.BrushPaint(context.state.brush.value, context.state.mix);
    if (paint && context.path.stage != Path::Stage::Recording)
        context.FillPolygon(rings, *paint);
    std::size_t first = 0;
    for (const int count : rings.counts) {
        StrokeRing(context, rings.points.subspan(first, count));
        first += count;
    }
}

void DrawRing(DeviceContext& context, std::span<const Point> ring) {
    const int counts[] = {static_cast<int>(ring.size())};
    DrawFigure(context, {ring, counts});
}

/// The surface's pixels at which the units begin along which the outline of a box runs; none when nothing of it can
/// show.
std::optional<Extent> OutlineBox(const DeviceContext& context, const RECT& rect) {
    if (rect.left == rect.right || rect.top == rect.bottom)
        return std::nullopt;
    Extent box =
        ExtentOf(context.Origin() + Point{rect.left, rect.top}, context.Origin() + Point{rect.right, rect.bottom});
    box.max = box.max - Point{1, 1};
    const LOGPEN& pen = context.state.pen.value;
    const Coordinate width = pen.lopnWidth.x;
    const bool liesInside = pen.lopnStyle == PS_INSIDEFRAME && width > 1;
    if (liesInside)
        box = ExtentOf(box.min + Point{width / 2, width / 2}, box.max - Point{(width - 1) / 2, (width - 1) / 2});
    box = {context.ToPixels(box.min), context.ToPixels(box.max)};
    const bool shows = box.Touches(context.Clip().Bounds(), context.PenWidth(pen.lopnWidth.x) + context.PenWidth(1));
    return shows || context.path.stage == Path::Stage::Recording ? std::optional(box) : std::nullopt;
}

BOOL DrawRounded(HDC dc, const RECT& rect, Point corner) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    if (const auto box = OutlineBox(*context, rect))
        DrawRing(*context, RoundedOutline(*box, corner == kWholeBox ? corner : context->ToPixels(corner)));
    return TRUE;
}

BOOL DrawArc(HDC dc, const RECT& rect, Point start, Point end, ArcKind kind) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    const auto box = OutlineBox(*context, rect);
    if (!box)
        return TRUE;
    std::vector<Point> points = ArcOutline(*box, context->ToSurface(start), context->ToSurface(end));
    if (kind == ArcKind::Pie)
        points.push_back({(box->min.x + box->max.x + 1) >> 1, (box->min.y + box->max.y + 1) >> 1});
    if (kind == ArcKind::Open)
        context->Stroke(points);
    else
        DrawRing(*context, points);
    return TRUE;
}

/// The pixel under a logical point, if it can be drawn on.
Pixel* VisiblePixel(HDC dc, int x, int y) {
    const DeviceContext* context = FindContext(dc);
    if (!context || !context->Pixels())
        return nullptr;
    const Point point = context->ToSurface(Point{x, y});
    return context->Clip().Contains({Narrow(point.x), Narrow(point.y)}) ? context->Pixels()->Row(point.y) + point.x
                                                                        : nullptr;
}

/// Paints each pixel along the inside of the rectangle's edges once.
void PaintFrame(DeviceContext& context, const RECT& rect, const Paint& paint) {
    const RECT outer = context.ToSurface(rect);
    const int width = context.PenWidth(1);
    Region frame = outer;
    frame.Subtract(RECT{outer.left + width, outer.top + width, outer.right - width, outer.bottom - width});
    for (const RECT& side : frame.Rects())
        context.FillRect(side, paint);
}

} // namespace

COLORREF SetPixel(HDC dc, int x, int y, COLORREF colour) {
    DeviceContext* context = FindContext(dc);
    if (!context || (!context->DrawsVectors() && !VisiblePixel(dc, x, y)))
        return CLR_INVALID;
    context->FillRect(context->ToSurface(Shifted({0, 0, 1, 1}, {x, y})), {ToPixel(colour), context->state.mix});
    return colour & kColourBits;
}

COLORREF GetPixel(HDC dc, int x, int y) {
    const Pixel* pixel = VisiblePixel(dc, x, y);
    return pixel ? ToColour(*pixel) : CLR_INVALID;
}

BOOL LineTo(HDC dc, int x, int y) {
    POINT ends[] = {{}, {x, y}};
    return MoveToEx(dc, x, y, &ends[0]) && Polyline(dc, ends, 2);
}

BOOL Polyline(HDC dc, const POINT* points, int count) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    if (!points || count < 2)
        return Refuse(ERROR_INVALID_PARAMETER);
    context->Stroke(context->ToSurface({points, points + count}));
    return TRUE;
}

BOOL Polygon(HDC dc, const POINT* points, int count) {
    return PolyPolygon(dc, points, &count, 1);
}

BOOL PolyPolygon(HDC dc, const POINT* points, const int* counts, int polygons) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    const std::size_t total = CountPoints(counts, polygons);
    if (!points || total == 0)
        return Refuse(ERROR_INVALID_PARAMETER);
    DrawFigure(*context, {context->ToSurface({points, total}), {counts, counts + polygons}});
    return TRUE;
}

BOOL Rectangle(HDC dc, int left, int top, int right, int bottom) {
    return DrawRounded(dc, {left, top, right, bottom}, {});
}

BOOL RoundRect(HDC dc, int left, int top, int right, int bottom, int cornerWidth, int cornerHeight) {
    return DrawRounded(dc, {left, top, right, bottom}, {cornerWidth, cornerHeight});
}

BOOL Ellipse(HDC dc, int left, int top, int right, int bottom) {
    return DrawRounded(dc, {left, top, right, bottom}, kWholeBox);
}

BOOL Arc(HDC dc, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY) {
    return DrawArc(dc, {left, top, right, bottom}, {startX, startY}, {endX, endY}, ArcKind::Open);
}

BOOL Chord(HDC dc, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY) {
    return DrawArc(dc, {left, top, right, bottom}, {startX, startY}, {endX, endY}, ArcKind::Chord);
}

BOOL Pie(HDC dc, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY) {
    return DrawArc(dc, {left, top, right, bottom}, {startX, startY}, {endX, endY}, ArcKind::Pie);
}

BOOL FillRect(HDC dc, const RECT* rect, HBRUSH handle) {
    DeviceContext* context = FindContext(dc);
    const Brush* brush = FindObject<Brush>(handle);
    if (!context || !brush)
        return FALSE;
    if (const auto paint = context->BrushPaint(*brush, R2_COPYPEN))
        context->FillRect(context->ToSurface(Ordered(*rect)), *paint);
    return TRUE;
}

void FillSolidRect(HDC dc, const RECT& rect, COLORREF colour) {
    const HBRUSH brush = CreateSolidBrush(colour);
    FillRect(dc, &rect, brush);
    DeleteObject(brush);
}

BOOL FrameRect(HDC dc, const RECT* rect, HBRUSH handle) {
    DeviceContext* context = FindContext(dc);
    const Brush* brush = FindObject<Brush>(handle);
    if (!context || !brush)
        return FALSE;
    if (const auto paint = context->BrushPaint(*brush, R2_COPYPEN))
        PaintFrame(*context, *rect, *paint);
    return TRUE;
}

BOOL DrawFocusRect(HDC dc, const RECT* rect) {
    DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    const int width = context->PenWidth(1);
    Surface chequer(2 * width, 2 * width);
    ChangePixels(chequer, [width](Pixel, int x, int y) { return x / width == y / width ? 0 : kColourBits; });
    PaintFrame(*context, *rect,
               {.mix = R2_XORPEN, .pattern = &chequer, .patternOrigin = context->ToPixels(context->DeviceOrigin())});
    return TRUE;
}
