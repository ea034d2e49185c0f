#pragma once

#include "platform/drawing/raster/Geometry.h"

#include <functional>
#include <vector>

namespace Platform {

/// Closed rings that make one figure.
struct Rings {
    std::span<const Point> points; ///< Not empty.
    std::span<const int> counts;   ///< Positive; they add up to the number of points.
};

/// Finds the pixels inside polygons, exactly: points are pixel centres, and a centre on an edge belongs to the figure
/// right of it or below it. It keeps its working memory from one figure to the next.
class PolygonScanner {
public:
    using Sink = std::function<void(std::span<const Span>)>;

    /// Hands over the spans within `bounds`, from the top and from the left, in one or more batches of whole rows.
    void Scan(const Rings& rings, bool winding, const RECT& bounds, const Sink& sink);

private:
    /// The short way for a single ring with one span in each row. The area has all its rows.
    std::span<const Span> ScanMonotone(const Rings& rings, const RECT& area);
    void CountCrossings(const Rings& rings);
    void AddCrossings(Point from, Point to);
    std::span<const Span> CollectSpans(bool winding);

    RECT m_band{};
    std::vector<int> m_next;      ///< For each row, where its next crossing goes; in the end, where the row's end.
    std::vector<int> m_crossings; ///< Twice the column, plus 1 when the edge runs down.
    std::vector<Span> m_spans;
};

} // namespace Platform
