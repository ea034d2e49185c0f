#include "platform/drawing/raster/Region.h"

#include "platform/Rect.h"
#include "platform/drawing/raster/Geometry.h"

#include <algorithm>

namespace Platform {
namespace {

/// The values that the two given edges take in both lists, sorted and each once.
std::vector<LONG> Edges(std::span<const RECT> a, std::span<const RECT> b, LONG RECT::*first, LONG RECT::*second) {
    std::vector<LONG> edges;
    for (const auto rects : {a, b}) {
        for (const RECT& rect : rects)
            edges.insert(edges.end(), {rect.*first, rect.*second});
    }
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    return edges;
}

bool Covers(std::span<const RECT> row, LONG x) {
    const auto found = std::ranges::upper_bound(row, x, {}, &RECT::right);
    return found != row.end() && found->left <= x;
}

bool HaveSameColumns(const RECT& a, const RECT& b) {
    return a.left == b.left && a.right == b.right;
}

} // namespace

Region::Region(const RECT& rect) : m_bounds(IsRectEmpty(&rect) ? RECT{} : rect) {}

std::span<const RECT> Region::Rects() const {
    if (IsComplex())
        return m_rects;
    return {&m_bounds, IsEmpty() ? 0u : 1u};
}

std::span<const RECT> Region::RectsInRow(int y) const {
    const auto rects = Rects();
    const auto first = std::ranges::upper_bound(rects, y, {}, &RECT::bottom);
    return {first, std::ranges::upper_bound(first, rects.end(), y, {}, &RECT::top)};
}

bool Region::Contains(POINT point) const {
    return Covers(RectsInRow(point.y), point.x);
}

Region Region::InPixels(Fineness fineness) const {
    if (fineness.IsPlain())
        return *this;
    Region scaled = *this;
    scaled.m_bounds = Scaled(m_bounds, fineness);
    for (RECT& rect : scaled.m_rects)
        rect = Scaled(rect, fineness);
    return scaled;
}

void Region::Offset(int dx, int dy) {
    if (IsEmpty())
        return;
    for (RECT& rect : m_rects)
        rect = Shifted(rect, {dx, dy});
    m_bounds = Shifted(m_bounds, {dx, dy});
    if (IsRectEmpty(&m_bounds))
        *this = {};
}

void Region::Unite(const Region& other) {
    Combine(other, [](bool inThis, bool inOther) { return inThis || inOther; });
}

void Region::Intersect(const Region& other) {
    if (IsComplex() && other.IsComplex())
        Combine(other, [](bool inThis, bool inOther) { return inThis && inOther; });
    else if (IsComplex())
        *this = Within(other.m_bounds);
    else if (other.IsComplex())
        *this = other.Within(m_bounds);
    else
        IntersectRect(&m_bounds, &m_bounds, &other.m_bounds);
}

Region Region::Within(const RECT& area) const {
    Region result;
    std::vector<RECT> band;
    for (const RECT& rect : Rects()) {
        RECT part;
        if (!IntersectRect(&part, &rect, &area))
            continue;
        if (!band.empty() && band.back().top != part.top) {
            result.AppendBand(band);
            band.clear();
        }
        band.push_back(part);
    }
    result.AppendBand(band);
    return result;
}

void Region::Subtract(const Region& other) {
    if (RECT shared; IntersectRect(&shared, &m_bounds, &other.m_bounds))
        Combine(other, [](bool inThis, bool inOther) { return inThis && !inOther; });
}

void Region::AppendBand(std::span<const RECT> band) {
    if (band.empty())
        return;
    if (!IsComplex() && !IsEmpty())
        m_rects.push_back(m_bounds);
    const RECT bounds{band.front().left, band.front().top, band.back().right, band.front().bottom};
    if (!IsEmpty() && std::ranges::equal(RectsInRow(bounds.top - 1), band, HaveSameColumns)) {
        for (RECT& rect : std::span(m_rects).last(band.size()))
            rect.bottom = bounds.bottom;
    } else {
        m_rects.insert(m_rects.end(), band.begin(), band.end());
    }
    UnionRect(&m_bounds, &m_bounds, &bounds);
    if (m_rects.size() == 1)
        m_rects.clear();
}

void Region::Combine(const Region& other, bool (*keeps)(bool inThis, bool inOther)) {
    Region result;
    const auto rows = Edges(Rects(), other.Rects(), &RECT::top, &RECT::bottom);
    for (std::size_t row = 1; row < rows.size(); ++row) {
        const auto mine = RectsInRow(rows[row - 1]);
        const auto others = other.RectsInRow(rows[row - 1]);
        const auto columns = Edges(mine, others, &RECT::left, &RECT::right);
        std::vector<RECT> band;
        for (std::size_t column = 1; column < columns.size(); ++column) {
            const RECT cell{columns[column - 1], rows[row - 1], columns[column], rows[row]};
            if (!keeps(Covers(mine, cell.left), Covers(others, cell.left)))
                continue;
            if (!band.empty() && band.back().right == cell.left)
                band.back().right = cell.right;
            else
                band.push_back(cell);
        }
        result.AppendBand(band);
    }
    *this = std::move(result);
}

} // namespace Platform
