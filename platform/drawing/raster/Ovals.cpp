#include "platform/drawing/raster/Ovals.h"

#include <cmath>
#include <numbers>
#include <ranges>

namespace Platform {
namespace {

constexpr Coordinate kMaxPointsInOctant = 2048;
constexpr double kFullTurn = 2 * std::numbers::pi;

/// The part of an ellipse's top right quarter that is flatter than 45 degrees, from the top. Each point is given by
/// its distances from the right and the top edge of the box, whose outermost pixels are `size` apart.
std::vector<Point> FlatOctant(Point size) {
    const double radiusX = size.x / 2.0;
    const double radiusY = size.y / 2.0;
    const double reach = radiusX > 0 ? radiusX * radiusX / std::hypot(radiusX, radiusY) : 0;
    const Coordinate stride = static_cast<Coordinate>(reach) / kMaxPointsInOctant + 1;
    std::vector<Point> points{{size.x / 2, 0}};
    for (Coordinate inset = size.x / 2 - stride; radiusX - inset <= reach; inset -= stride) {
        const double across = (radiusX - inset) / radiusX;
        points.push_back(
            {inset, std::min<Coordinate>(std::llround(radiusY * (1 - std::sqrt(1 - across * across))), size.y / 2)});
    }
    return points;
}

/// The top right quarter from its right end to its top, in the same terms.
std::vector<Point> Quarter(Point size) {
    std::vector<Point> points = FlatOctant({size.y, size.x});
    for (Point& point : points)
        std::swap(point.x, point.y);
    const std::vector<Point> flat = FlatOctant(size);
    points.insert(points.end(), flat.rbegin(), flat.rend());
    return points;
}

} // namespace

std::vector<Point> RoundedOutline(const Extent& box, Point corner) {
    const Point size = box.max - box.min;
    const std::vector<Point> quarter =
        Quarter({std::clamp<Coordinate>(corner.x - 1, 0, size.x), std::clamp<Coordinate>(corner.y - 1, 0, size.y)});
    std::vector<Point> outline;
    outline.reserve(4 * quarter.size() + 1);
    for (const Point inset : quarter)
        outline.push_back({box.max.x - inset.x, box.min.y + inset.y});
    for (const Point inset : std::views::reverse(quarter))
        outline.push_back(box.min + inset);
    for (const Point inset : quarter)
        outline.push_back({box.min.x + inset.x, box.max.y - inset.y});
    for (const Point inset : std::views::reverse(quarter))
        outline.push_back(box.max - inset);
    outline.erase(std::unique(outline.begin(), outline.end()), outline.end());
    if (outline.size() == 1 || outline.back() != outline.front())
        outline.push_back(outline.front());
    return outline;
}

std::vector<Point> ArcOutline(const Extent& box, Point start, Point end) {
    const Point doubleCentre = box.min + box.max;
    const auto angleOf = [doubleCentre](Point point) {
        return std::atan2(doubleCentre.y - 2 * point.y, 2 * point.x - doubleCentre.x);
    };
    const auto turnTo = [&, startAngle = angleOf(start)](Point point) {
        return std::fmod(angleOf(point) - startAngle + kFullTurn, kFullTurn);
    };
    std::vector<Point> ring = RoundedOutline(box, box.max - box.min + Point{1, 1});
    ring.pop_back();
    std::ranges::rotate(ring, std::ranges::min_element(ring, {}, turnTo));
    ring.push_back(ring.front());
    if (const double sweep = turnTo(end); sweep > 0) {
        const auto last =
            std::find_if(ring.begin(), ring.end() - 1, [&](Point point) { return turnTo(point) >= sweep; });
        ring.erase(last + 1, ring.end());
    }
    return ring;
}

} // namespace Platform
