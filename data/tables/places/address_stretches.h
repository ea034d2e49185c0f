#pragma once

#include "data/query/i_filter_spatial.h"

#include <cstdint>
#include <vector>

namespace VeskData {

/// Tells roughly where addresses lie, in less than two bytes for each: it keeps the bounds of each stretch of
/// consecutive rows of a street. An area meets few of them.
class address_stretches {
public:
    /// Rows must come in ascending order.
    void add(std::uint32_t row, std::uint32_t street, std::int32_t x, std::int32_t y);
    /// Called once, after the last `add`.
    void arrange();

    /// In ascending order, all added rows whose point is within the bounds, and some that lie near.
    std::vector<std::uint32_t> rows_near(const spatial_bounds& bounds) const;

private:
    struct stretch {
        spatial_bounds bounds = kEmptyBounds;
        std::uint32_t first_row = 0;
        std::uint32_t members = 0; ///< A bit for each row from the first on.
    };

    std::uint32_t m_last_street = 0;
    std::vector<stretch> m_stretches;
    std::vector<spatial_bounds> m_bundles; ///< Around each bundle of neighbouring stretches.
};

} // namespace VeskData
