#include "platform/drawing/raster/PolygonScanner.h"

#include "platform/Rect.h"

namespace Platform {
namespace {

/// A figure with very many edges is scanned in bands, so that its crossings need bounded memory.
constexpr std::size_t kMaxCrossings = 1 << 21;

/// Within it, edges are short enough to be traced in fixed-point numbers.
constexpr RECT kTracingReach{-32768, -32768, 32768, 32768};

template <class Visit>
void ForEachEdge(const Rings& rings, Visit visit) {
    const Point* ring = rings.points.data();
    for (const int count : rings.counts) {
        for (int from = count - 1, to = 0; to < count; from = to++)
            visit(ring[from], ring[to]);
        ring += count;
    }
}

template <class Value>
void GrowTo(std::vector<Value>& values, std::size_t size) {
    if (values.size() < size)
        values.resize(size);
}

/// Turns one row's crossings into spans; returns the place after them.
Span* AppendSpans(Span* out, int y, std::span<int> crossings, bool winding) {
    std::sort(crossings.begin(), crossings.end());
    const int insideBits = winding ? ~0 : 1;
    int turns = 0;
    int left = 0;
    for (const int crossing : crossings) {
        if (!(turns & insideBits))
            left = crossing >> 1;
        turns += crossing & 1 ? 1 : -1;
        if (!(turns & insideBits))
            *out++ = {y, left, crossing >> 1};
    }
    return out;
}

/// Whether the ring goes down once and up once, so that it has one span in each row.
bool IsMonotone(std::span<const Point> ring) {
    int turns = 0;
    int heading = 0;
    for (Coordinate y = ring.back().y; const Point& point : ring) {
        const int next = (point.y > y) - (point.y < y);
        turns += next * heading < 0;
        heading = next != 0 ? next : heading;
        y = point.y;
    }
    return turns <= 2;
}

/// Sets the left end of the spans that an edge going up crosses, or the right end for one going down.
void TraceEdge(Span* spans, Coordinate top, Point from, Point to) {
    // Columns have 32 bits after the point, which is exact for up to 65535 rows.
    constexpr Coordinate kOne = Coordinate{1} << 32;
    const bool runsDown = from.y < to.y;
    const Point upper = runsDown ? from : to;
    const Point lower = runsDown ? to : from;
    const Coordinate step = DivideDown((lower.x - upper.x) * kOne, lower.y - upper.y).quotient;
    int Span::*const end = runsDown ? &Span::right : &Span::left;
    Coordinate x = upper.x * kOne + (kOne - 1);
    for (Span* span = spans + (upper.y - top); span != spans + (lower.y - top); ++span, x += step)
        span->*end = static_cast<int>(x >> 32);
}

} // namespace

void PolygonScanner::Scan(const Rings& rings, bool winding, const RECT& bounds, const Sink& sink) {
    const Extent extent = ExtentOf(rings.points);
    const RECT box = NarrowRect(extent.min, extent.max);
    RECT area;
    IntersectRect(&area, &box, &bounds);
    if (IsRectEmpty(&area))
        return;
    const bool hasAllRows = box.top == area.top && box.bottom == area.bottom;
    if (hasAllRows && rings.counts.size() == 1 && extent.IsInside(kTracingReach) && IsMonotone(rings.points))
        return sink(ScanMonotone(rings, area));
    const int bandHeight = static_cast<int>(kMaxCrossings / rings.points.size()) + 1;
    for (int top = area.top; top < area.bottom; top += bandHeight) {
        m_band = {area.left, top, area.right, std::min(top + bandHeight, area.bottom)};
        CountCrossings(rings);
        ForEachEdge(rings, [this](Point from, Point to) { AddCrossings(from, to); });
        sink(CollectSpans(winding));
    }
}

std::span<const Span> PolygonScanner::ScanMonotone(const Rings& rings, const RECT& area) {
    GrowTo(m_spans, Height(area));
    const std::span spans(m_spans.data(), Height(area));
    ForEachEdge(rings, [&](Point from, Point to) {
        if (from.y != to.y)
            TraceEdge(spans.data(), area.top, from, to);
    });
    const int left = area.left, right = area.right;
    for (int y = area.top; Span & span : spans) {
        const int a = std::min(std::max(span.left, left), right), b = std::min(std::max(span.right, left), right);
        span = {y++, std::min(a, b), std::max(a, b)};
    }
    return spans;
}

void PolygonScanner::CountCrossings(const Rings& rings) {
    const Coordinate top = m_band.top;
    const Coordinate rows = Height(m_band);
    m_next.assign(rows + 1, 0);
    int* const next = m_next.data();
    ForEachEdge(rings, [=](Point from, Point to) {
        ++next[std::clamp<Coordinate>(std::min(from.y, to.y) - top, 0, rows)];
        --next[std::clamp<Coordinate>(std::max(from.y, to.y) - top, 0, rows)];
    });
    int inRow = 0;
    int total = 0;
    for (Coordinate row = 0; row < rows; ++row) {
        inRow += next[row];
        next[row] = total;
        total += inRow;
    }
    GrowTo(m_crossings, total);
    GrowTo(m_spans, total / 2);
}

void PolygonScanner::AddCrossings(Point from, Point to) {
    const int runsDown = from.y < to.y;
    const Point upper = runsDown ? from : to;
    const Point lower = runsDown ? to : from;
    const Coordinate firstRow = std::max<Coordinate>(upper.y, m_band.top);
    const Coordinate rows = std::min<Coordinate>(lower.y, m_band.bottom) - firstRow;
    if (rows <= 0)
        return;

    // The first pixel centre on or right of the edge is the exact crossing rounded up.
    const auto [dx, dy] = lower - upper;
    const Division step = DivideDown(dx, dy);
    auto [x, error] =
        firstRow == upper.y ? Division{0, dy - 1} : MultiplyDivideDown(firstRow - upper.y, dx, dy - 1, dy);
    x += upper.x;

    const Coordinate left = m_band.left;
    const Coordinate right = m_band.right;
    int* const crossings = m_crossings.data();
    for (int& next : std::span(m_next).subspan(firstRow - m_band.top, rows)) {
        crossings[next++] = static_cast<int>(std::min(std::max(x, left), right) * 2 + runsDown);
        error += step.remainder;
        const Coordinate carry = error >= dy;
        error -= dy & -carry;
        x += step.quotient + carry;
    }
}

std::span<const Span> PolygonScanner::CollectSpans(bool winding) {
    Span* out = m_spans.data();
    int* first = m_crossings.data();
    int y = m_band.top;
    for (const int end : std::span(m_next).first(Height(m_band))) {
        int* const last = m_crossings.data() + end;
        if (last - first == 2)
            *out++ = {y, std::min(first[0], first[1]) >> 1, std::max(first[0], first[1]) >> 1};
        else
            out = AppendSpans(out, y, {first, last}, winding);
        first = last;
        ++y;
    }
    return {m_spans.data(), out};
}

} // namespace Platform
