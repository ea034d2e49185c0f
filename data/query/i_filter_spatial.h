#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace VeskData {

/// A rectangle in map coordinates; its borders belong to it.
struct spatial_bounds {
    std::int32_t x_min = 0;
    std::int32_t x_max = 0;
    std::int32_t y_min = 0;
    std::int32_t y_max = 0;

    bool contains(std::int32_t x, std::int32_t y) const { return x >= x_min && x <= x_max && y >= y_min && y <= y_max; }
    bool overlaps(const spatial_bounds& other) const {
        return x_min <= other.x_max && other.x_min <= x_max && y_min <= other.y_max && other.y_min <= y_max;
    }
    bool operator==(const spatial_bounds&) const = default;
};

/// Holds no point.
inline constexpr spatial_bounds kEmptyBounds{INT32_MAX, INT32_MIN, INT32_MAX, INT32_MIN};

/// An area of the map that a search is confined to.
class i_filter_spatial {
public:
    virtual ~i_filter_spatial() = default;

    virtual bool contains(std::int32_t x, std::int32_t y) const = 0;
    /// Holds every point that `contains` accepts.
    virtual spatial_bounds bounds() const = 0;
};

/// The area that all its members share. Without members it holds no point.
class filter_spatial_container : public i_filter_spatial {
public:
    void add(std::unique_ptr<i_filter_spatial> filter);
    bool empty() const { return m_members.empty(); }

    bool contains(std::int32_t x, std::int32_t y) const override;
    spatial_bounds bounds() const override { return m_bounds; }

private:
    std::vector<std::unique_ptr<i_filter_spatial>> m_members;
    spatial_bounds m_bounds = kEmptyBounds;
};

/// Mind the order of the arguments, which is not that of spatial_bounds.
std::unique_ptr<i_filter_spatial> make_filter_spatial_rectangle(std::int32_t x_min, std::int32_t y_min,
                                                                std::int32_t x_max, std::int32_t y_max);
std::unique_ptr<i_filter_spatial> make_filter_spatial_circle(std::int32_t cx, std::int32_t cy, std::int32_t r);

} // namespace VeskData
