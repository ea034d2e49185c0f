#include "data/tables/places/address_stretches.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <span>

namespace VeskData {
namespace {

constexpr std::uint32_t kStretchRows = 16;
constexpr std::size_t kBundleStretches = 32;

spatial_bounds united(const spatial_bounds& a, const spatial_bounds& b) {
    return {std::min(a.x_min, b.x_min), std::max(a.x_max, b.x_max), std::min(a.y_min, b.y_min),
            std::max(a.y_max, b.y_max)};
}

/// The items from the first on, but no more than there are.
template <class Items>
auto slice(Items& items, std::size_t first, std::size_t count) {
    return std::span(items).subspan(first, std::min(count, items.size() - first));
}

} // namespace

void address_stretches::add(std::uint32_t row, std::uint32_t street, std::int32_t x, std::int32_t y) {
    if (m_stretches.empty() || street != m_last_street || row - m_stretches.back().first_row >= kStretchRows)
        m_stretches.push_back({.first_row = row});
    m_last_street = street;
    stretch& last = m_stretches.back();
    last.bounds = united(last.bounds, {x, x, y, y});
    last.members |= 1U << (row - last.first_row);
}

// Upright strips, each sorted along its length, make bundles that are about square.
void address_stretches::arrange() {
    const auto bundles_in_strip = static_cast<std::size_t>(std::sqrt(m_stretches.size() / kBundleStretches)) + 1;
    const std::size_t strip = bundles_in_strip * kBundleStretches;
    std::ranges::sort(m_stretches, {}, [](const stretch& item) { return item.bounds.x_min; });
    for (std::size_t first = 0; first < m_stretches.size(); first += strip)
        std::ranges::sort(slice(m_stretches, first, strip), {}, [](const stretch& item) { return item.bounds.y_min; });

    for (std::size_t first = 0; first < m_stretches.size(); first += kBundleStretches) {
        spatial_bounds& bundle = m_bundles.emplace_back(kEmptyBounds);
        for (const stretch& item : slice(m_stretches, first, kBundleStretches))
            bundle = united(bundle, item.bounds);
    }
}

std::vector<std::uint32_t> address_stretches::rows_near(const spatial_bounds& bounds) const {
    std::vector<std::pair<std::uint32_t, std::uint32_t>> met;
    for (std::size_t bundle = 0; bundle < m_bundles.size(); ++bundle) {
        if (!bounds.overlaps(m_bundles[bundle]))
            continue;
        for (const stretch& item : slice(m_stretches, bundle * kBundleStretches, kBundleStretches))
            if (bounds.overlaps(item.bounds))
                met.emplace_back(item.first_row, item.members);
    }
    std::ranges::sort(met);

    std::vector<std::uint32_t> rows;
    for (const auto& [first_row, members] : met)
        for (std::uint32_t left = members; left != 0; left &= left - 1)
            rows.push_back(first_row + std::countr_zero(left));
    return rows;
}

} // namespace VeskData
