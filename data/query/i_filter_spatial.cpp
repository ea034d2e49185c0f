#include "data/query/i_filter_spatial.h"

#include <algorithm>
#include <limits>

namespace VeskData {
namespace {

class rectangle_filter : public i_filter_spatial {
public:
    explicit rectangle_filter(const spatial_bounds& bounds) : m_bounds(bounds) {}

    bool contains(std::int32_t x, std::int32_t y) const override { return m_bounds.contains(x, y); }
    spatial_bounds bounds() const override { return m_bounds; }

private:
    spatial_bounds m_bounds;
};

std::int32_t clamped(std::int64_t coordinate) {
    using limits = std::numeric_limits<std::int32_t>;
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(coordinate, limits::min(), limits::max()));
}

double squared(double value) {
    return value * value;
}

class circle_filter : public rectangle_filter {
public:
    circle_filter(std::int32_t cx, std::int32_t cy, std::int64_t r)
        : rectangle_filter({clamped(cx - r), clamped(cx + r), clamped(cy - r), clamped(cy + r)}), m_cx(cx), m_cy(cy),
          m_squared_radius(squared(static_cast<double>(r))) {}

    bool contains(std::int32_t x, std::int32_t y) const override {
        return rectangle_filter::contains(x, y) && squared(x - m_cx) + squared(y - m_cy) <= m_squared_radius;
    }

private:
    double m_cx;
    double m_cy;
    double m_squared_radius;
};

} // namespace

std::unique_ptr<i_filter_spatial> make_filter_spatial_rectangle(std::int32_t x_min, std::int32_t y_min,
                                                                std::int32_t x_max, std::int32_t y_max) {
    return std::make_unique<rectangle_filter>(spatial_bounds{x_min, x_max, y_min, y_max});
}

std::unique_ptr<i_filter_spatial> make_filter_spatial_circle(std::int32_t cx, std::int32_t cy, std::int32_t r) {
    return std::make_unique<circle_filter>(cx, cy, r);
}

} // namespace VeskData
