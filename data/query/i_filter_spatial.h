#pragma once

#include <cstdint>
#include <memory>

namespace VeskData {

/// A rectangle in map coordinates; its borders belong to it.
struct spatial_bounds {
    std::int32_t x_min = 0;
    std::int32_t x_max = 0;
    std::int32_t y_min = 0;
    std::int32_t y_max = 0;

    bool contains(std::int32_t x, std::int32_t y) const { return x >= x_min && x <= x_max && y >= y_min && y <= y_max; }
    bool operator==(const spatial_bounds&) const = default;
};

/// An area of the map that a search is confined to.
class i_filter_spatial {
public:
    virtual ~i_filter_spatial() = default;

    virtual bool contains(std::int32_t x, std::int32_t y) const = 0;
    /// Holds every point that `contains` accepts.
    virtual spatial_bounds bounds() const = 0;
};

/// Mind the order of the arguments, which is not that of spatial_bounds.
std::unique_ptr<i_filter_spatial> make_filter_spatial_rectangle(std::int32_t x_min, std::int32_t y_min,
                                                                std::int32_t x_max, std::int32_t y_max);
std::unique_ptr<i_filter_spatial> make_filter_spatial_circle(std::int32_t cx, std::int32_t cy, std::int32_t r);

} // namespace VeskData
