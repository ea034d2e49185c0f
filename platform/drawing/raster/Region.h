#pragma once

#include "platform/drawing/Fineness.h"

#include <span>
#include <vector>

namespace Platform {

/// A set of pixels, as a value.
class Region {
public:
    Region() = default;

    /// A rectangle of negative size is empty.
    Region(const RECT& rect);

    bool IsEmpty() const { return m_bounds.left == m_bounds.right; }
    bool IsComplex() const { return !m_rects.empty(); }

    /// All zero when empty.
    const RECT& Bounds() const { return m_bounds; }

    /// Disjoint rectangles, in bands of equal top and bottom; from the top, then from the left.
    std::span<const RECT> Rects() const;

    /// The rectangles that cross one row.
    std::span<const RECT> RectsInRow(int y) const;

    bool Contains(POINT point) const;

    /// The same area of a surface that is so fine, when this one counts in units.
    Region InPixels(Fineness fineness) const;

    void Offset(int dx, int dy);
    void Unite(const Region& other);
    void Intersect(const Region& other);
    void Subtract(const Region& other);

    /// Adds rectangles of equal top and bottom, from the left and apart from each other, below all that is there.
    void AppendBand(std::span<const RECT> band);

    bool operator==(const Region&) const = default;

private:
    Region Within(const RECT& area) const;
    void Combine(const Region& other, bool (*keeps)(bool inThis, bool inOther));

    RECT m_bounds{};
    std::vector<RECT> m_rects; ///< Empty unless there are several.
};

} // namespace Platform
