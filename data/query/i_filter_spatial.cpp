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

spatial_bounds intersection(const spatial_bounds& a, const spatial_bounds& b) {
    const spatial_bounds shared{std::max(a.x_min, b.x_min), std::min(a.x_max, b.x_max), std::max(a.y_min, b.y_min),
                                std::min(a.y_max, b.y_max)};
    return shared.x_min <= shared.x_max && shared.y_min <= shared.y_max ? shared : kEmptyBounds;
}

} // namespace

void filter_spatial_container::add(std::unique_ptr<i_filter_spatial> filter) {
    m_bounds = empty() ? filter->bounds() : intersection(m_bounds, filter->bounds());
    m_members.push_back(std::move(filter));
}

bool filter_spatial_container::contains(std::int32_t x, std::int32_t y) const {
    return m_bounds.contains(x, y) &&
           std::ranges::all_of(m_members, [x, y](const auto& member) { return member->contains(x, y); });
}

std::unique_ptr<i_filter_spatial> make_filter_spatial_rectangle(std::int32_t x_min, std::int32_t y_min,
                                                                std::int32_t x_max, std::int32_t y_max) {
    return std::make_unique<rectangle_filter>(spatial_bounds{x_min, x_max, y_min, y_max});
}

std::unique_ptr<i_filter_spatial> make_filter_spatial_circle(std::int32_t cx, std::int32_t cy, std::int32_t r) {
    return std::make_unique<circle_filter>(cx, cy, r);
}

} // namespace VeskData
