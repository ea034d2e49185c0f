#include "platform/drawing/raster/WideLines.h"

#include "platform/Rect.h"

#include <cmath>
#include <tuple>

namespace Platform {
namespace {

/// The dashes of wide lines are this much longer, so a picture drawn at double size keeps its look.
constexpr int kDashScale = 2;

/// Spans that wait to be mixed are merged whenever this many new ones have come.
constexpr std::size_t kMergeInterval = 1 << 18;

struct Position {
    double x;
    double y;
};

/// Sorts the spans and joins those that overlap.
void Merge(std::vector<Span>& spans) {
    std::ranges::sort(spans,
                      [](const Span& a, const Span& b) { return std::tie(a.y, a.left) < std::tie(b.y, b.left); });
    std::size_t kept = 0;
    for (const Span span : spans) {
        if (kept > 0 && spans[kept - 1].y == span.y && span.left <= spans[kept - 1].right)
            spans[kept - 1].right = std::max(spans[kept - 1].right, span.right);
        else
            spans[kept++] = span;
    }
    spans.resize(kept);
}

/// The first whole number above `value`, within limits that are not negative.
inline int NextAbove(double value, double low, double high) {
    return static_cast<int>(std::min(std::max(value + 1, low), high));
}

/// Paints segments with round ends. Such a figure is convex, so it has one span in each row.
class Stroker {
public:
    Stroker(const Canvas& canvas, int width) : m_canvas(canvas), m_bounds(canvas.Bounds()), m_radius(width / 2.0) {}

    void Segment(Position from, Position to);
    void DashedSegment(Position from, Position to, Dashes dashes);
    void Finish();

private:
    /// Sets one end of every span. `side` is -1 for the left outline and 1 for the right one.
    void Trace(std::span<Span> spans, Position upper, Position lower, Position direction, double side) const;

    /// The distances between which a segment is near enough to paint within the bounds.
    std::pair<double, double> VisibleStretch(Position from, Position direction, double length) const;

    void Put(std::span<const Span> spans);

    const Canvas& m_canvas;
    RECT m_bounds;
    double m_radius;
    double m_distance = 0;
    bool m_coversAll = false; ///< An absurdly wide pen need not paint everything again for each segment.
    std::vector<Span> m_waiting;
    std::size_t m_nextMerge = kMergeInterval;
};

void Stroker::Segment(Position from, Position to) {
    const Position upper = from.y <= to.y ? from : to;
    const Position lower = from.y <= to.y ? to : from;
    const int top = NextAbove(upper.y - m_radius, m_bounds.top, m_bounds.bottom);
    const std::size_t rows = NextAbove(lower.y + m_radius, m_bounds.top, m_bounds.bottom) - top;
    if (rows == 0 || m_coversAll)
        return;

    thread_local std::vector<Span> memory;
    if (memory.size() < rows)
        memory.resize(rows);
    const std::span spans(memory.data(), rows);
    for (int y = top; Span & span : spans)
        span.y = y++;

    const Position delta{lower.x - upper.x, lower.y - upper.y};
    const double length = std::sqrt(delta.x * delta.x + delta.y * delta.y);
    const Position direction = length > 0 ? Position{delta.x / length, delta.y / length} : Position{0, 1};
    Trace(spans, upper, lower, direction, -1);
    Trace(spans, upper, lower, direction, 1);
    Put(spans);
    const auto isFull = [this](Span span) { return span.left == m_bounds.left && span.right == m_bounds.right; };
    m_coversAll = std::ssize(spans) == Height(m_bounds) && isFull(spans.front()) && isFull(spans.back());
}

void Stroker::Trace(std::span<Span> spans, Position upper, Position lower, Position direction, double side) const {
    const double radius = m_radius;
    const double left = m_bounds.left;
    const double right = m_bounds.right;
    int Span::*const end = side < 0 ? &Span::left : &Span::right;
    const auto onCircle = [=](Position centre, double y) {
        return centre.x + side * std::sqrt(std::abs(radius * radius - (y - centre.y) * (y - centre.y)));
    };
    // From the centre of either round end to where the straight side touches it.
    const Position touch{side * radius * direction.y, -side * radius * direction.x};
    const double slope = direction.y > 0 ? direction.x / direction.y : 0;
    for (Span& span : spans) {
        const double y = span.y;
        const double x = y < upper.y + touch.y    ? onCircle(upper, y)
                         : y >= lower.y + touch.y ? onCircle(lower, y)
                                                  : upper.x + touch.x + (y - upper.y - touch.y) * slope;
        span.*end = NextAbove(x, left, right);
    }
}

void Stroker::DashedSegment(Position from, Position to, Dashes dashes) {
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    if (length == 0)
        return;
    const Position direction{(to.x - from.x) / length, (to.y - from.y) / length};
    const auto [first, last] = VisibleStretch(from, direction, length);
    if (first >= last) {
        m_distance += length;
        return;
    }
    const auto at = [&](double distance) {
        return Position{from.x + direction.x * distance, from.y + direction.y * distance};
    };
    // The round ends reach into the gaps, which grow to make room for them.
    const auto centreLength = [&](std::size_t index) {
        return index % 2 == 0 ? (dashes[index] - 1) * kDashScale : dashes[index] * kDashScale + 2 * m_radius;
    };
    double period = 0;
    for (std::size_t index = 0; index < dashes.size(); ++index)
        period += centreLength(index);

    double start = first - std::fmod(m_distance + first, period);
    for (std::size_t index = 0; start < last; index = (index + 1) % dashes.size()) {
        const double stop = start + centreLength(index);
        if (index % 2 == 0 && stop > first)
            Segment(at(std::max(start, 0.0)), at(std::min(stop, length)));
        start = stop;
    }
    m_distance = std::fmod(m_distance + length, period);
}

std::pair<double, double> Stroker::VisibleStretch(Position from, Position direction, double length) const {
    double first = 0;
    double last = length;
    const auto limit = [&](double start, double speed, double low, double high) {
        if (speed == 0)
            return;
        const double toLow = (low - m_radius - start) / speed;
        const double toHigh = (high + m_radius - start) / speed;
        first = std::max(first, std::min(toLow, toHigh));
        last = std::min(last, std::max(toLow, toHigh));
    };
    limit(from.x, direction.x, m_bounds.left, m_bounds.right);
    limit(from.y, direction.y, m_bounds.top, m_bounds.bottom);
    return {first, last};
}

void Stroker::Put(std::span<const Span> spans) {
    if (!m_canvas.Toggles())
        return m_canvas.Fill(spans);
    m_waiting.insert(m_waiting.end(), spans.begin(), spans.end());
    if (m_waiting.size() >= m_nextMerge) {
        Merge(m_waiting);
        m_nextMerge = m_waiting.size() + kMergeInterval;
    }
}

void Stroker::Finish() {
    Merge(m_waiting);
    m_canvas.Fill(m_waiting);
}

} // namespace

void DrawWideLine(const Canvas& canvas, std::span<const Point> points, int width, Dashes dashes) {
    // An even width is symmetric only about a corner between pixels.
    const double shift = width % 2 == 0 ? -0.5 : 0;
    const auto position = [shift](Point point) { return Position{point.x + shift, point.y + shift}; };
    Stroker stroker(canvas, width);
    for (std::size_t i = 1; i < points.size(); ++i) {
        if (!dashes.empty())
            stroker.DashedSegment(position(points[i - 1]), position(points[i]), dashes);
        else if (ExtentOf(points[i - 1], points[i]).Touches(canvas.Bounds(), width / 2))
            stroker.Segment(position(points[i - 1]), position(points[i]));
    }
    stroker.Finish();
}

} // namespace Platform
