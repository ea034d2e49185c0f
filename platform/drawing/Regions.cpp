#include "platform/drawing/Regions.h"

#include "platform/PluginCalls.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/context/DeviceContext.h"

using namespace Platform;

namespace {

constexpr RECT kPolygonLimits{-32767, -32767, 32767, 32767};
constexpr RECT kEverything = NarrowRect({INT32_MIN, INT32_MIN}, {INT32_MAX, INT32_MAX});

int KindOf(const Region& region) {
    return region.IsEmpty() ? NULLREGION : region.IsComplex() ? COMPLEXREGION : SIMPLEREGION;
}

/// RGN_COPY replaces the region by the other.
void Combine(Region& region, const Region& other, int mode) {
    if (mode == RGN_AND) {
        region.Intersect(other);
    } else if (mode == RGN_OR) {
        region.Unite(other);
    } else if (mode == RGN_DIFF) {
        region.Subtract(other);
    } else if (mode == RGN_XOR) {
        Region onlyOther = other;
        onlyOther.Subtract(region);
        region.Subtract(other);
        region.Unite(onlyOther);
    } else {
        region = other;
    }
}

bool CheckMode(int mode) {
    return (mode >= RGN_AND && mode <= RGN_COPY) || Refuse(ERROR_INVALID_PARAMETER);
}

int CombineClip(DeviceContext& context, const Region& region, int mode) {
    if (!context.state.clip)
        context.state.clip = kEverything;
    Combine(*context.state.clip, region, mode);
    context.UpdateTarget();
    return KindOf(context.Clip());
}

int CombineClipRect(HDC dc, const RECT& rect, int mode) {
    DeviceContext* context = FindContext(dc);
    return context ? CombineClip(*context, context->ToDevice(Ordered(rect)), mode) : 0;
}

void AppendRows(Region& region, std::span<const Span> spans) {
    std::vector<RECT> row;
    for (const Span& span : spans) {
        if (!row.empty() && row.back().top != span.y)
            region.AppendBand(std::exchange(row, {}));
        if (!row.empty() && row.back().right == span.left)
            row.back().right = span.right;
        else if (span.left < span.right)
            row.push_back({span.left, span.y, span.right, span.y + 1});
    }
    region.AppendBand(row);
}

} // namespace

Region* Platform::FindRegion(HRGN region) {
    return FindObject<Region>(region);
}

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return AddObject<HRGN>(Region(Ordered(NarrowRect({left, top}, {right, bottom}))));
}

HRGN CreateRectRgnIndirect(const RECT* rect) {
    return CreateRectRgn(rect->left, rect->top, rect->right, rect->bottom);
}

HRGN CreatePolygonRgn(const POINT* points, int count, int fillMode) {
    return CreatePolyPolygonRgn(points, &count, 1, fillMode);
}

HRGN CreatePolyPolygonRgn(const POINT* points, const int* counts, int polygons, int fillMode) {
    std::vector<Point> corners(CountPoints(counts, polygons));
    if (!points || corners.empty())
        return Refuse<HRGN>(ERROR_INVALID_PARAMETER);
    std::transform(points, points + corners.size(), corners.begin(), Widen);
    Region region;
    PolygonScanner().Scan({corners, {counts, counts + polygons}}, fillMode == WINDING, kPolygonLimits,
                          [&region](std::span<const Span> spans) { AppendRows(region, spans); });
    return AddObject<HRGN>(std::move(region));
}

int CombineRgn(HRGN result, HRGN a, HRGN b, int mode) {
    Region* target = FindRegion(result);
    const Region* first = FindRegion(a);
    const Region* second = mode == RGN_COPY ? first : FindRegion(b);
    if (!target || !first || !second || !CheckMode(mode))
        return 0;
    Region combined = *first;
    Combine(combined, *second, mode);
    *target = std::move(combined);
    return KindOf(*target);
}

int OffsetRgn(HRGN handle, int dx, int dy) {
    Region* region = FindRegion(handle);
    if (!region)
        return 0;
    region->Offset(dx, dy);
    return KindOf(*region);
}

int GetRgnBox(HRGN handle, RECT* box) {
    const Region* region = FindRegion(handle);
    if (!region)
        return 0;
    *box = region->Bounds();
    return KindOf(*region);
}

BOOL PtInRegion(HRGN handle, int x, int y) {
    const Region* region = FindRegion(handle);
    return region && region->Contains({x, y});
}

int ExtSelectClipRgn(HDC dc, HRGN handle, int mode) {
    DeviceContext* context = FindContext(dc);
    if (!context || !CheckMode(mode))
        return 0;
    if (!handle && mode == RGN_COPY)
        return CombineClip(*context, kEverything, RGN_COPY);
    const Region* region = FindRegion(handle);
    return region ? CombineClip(*context, *region, mode) : 0;
}

int SelectClipRgn(HDC dc, HRGN region) {
    return ExtSelectClipRgn(dc, region, RGN_COPY);
}

int IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    return CombineClipRect(dc, {left, top, right, bottom}, RGN_AND);
}

int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom) {
    return CombineClipRect(dc, {left, top, right, bottom}, RGN_DIFF);
}

int GetClipBox(HDC dc, RECT* box) {
    const DeviceContext* context = FindContext(dc);
    if (!context)
        return 0;
    const Region& clip = context->Clip();
    *box = clip.IsEmpty() ? RECT{} : context->FromSurface(clip.Bounds());
    return KindOf(clip);
}

BOOL RectVisible(HDC dc, const RECT* rect) {
    const DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    Region visible = context->ToSurface(Ordered(*rect));
    visible.Intersect(context->Clip());
    return !visible.IsEmpty();
}
