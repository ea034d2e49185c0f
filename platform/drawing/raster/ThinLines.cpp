#include "platform/drawing/raster/ThinLines.h"

#include "platform/Rect.h"

#include <cstdlib>
#include <numeric>

namespace Platform {
namespace {

/// A segment as steps along its longer axis. After n of them it has made (n * rise + bias) / run steps sideways.
struct Walk {
    Walk(Point from, Point to) {
        const auto [dx, dy] = to - from;
        const Point stepX{dx < 0 ? -1 : 1, 0};
        const Point stepY{0, dy < 0 ? -1 : 1};
        const bool flat = std::abs(dx) >= std::abs(dy);
        forward = flat ? stepX : stepY;
        sideways = flat ? stepY : stepX;
        steps = std::max(std::abs(dx), std::abs(dy));
        rise = 2 * std::min(std::abs(dx), std::abs(dy));
        run = 2 * steps;
        // A line midway between two pixels takes the one with the smaller coordinate.
        bias = steps - (sideways.x + sideways.y > 0);
    }

    Point forward;
    Point sideways;
    Coordinate steps;
    Coordinate rise;
    Coordinate run;
    Coordinate bias;
};

void StoreSegment(Surface& surface, Pixel colour, Point from, Point to) {
    const Walk walk(from, to);
    const std::ptrdiff_t forward = walk.forward.x + walk.forward.y * surface.Stride();
    const std::ptrdiff_t sideways = walk.sideways.x + walk.sideways.y * surface.Stride();
    Pixel* pixel = surface.Row(from.y) + from.x;
    Coordinate error = walk.bias - walk.run;
    for (Coordinate step = 0; step < walk.steps; ++step) {
        *pixel = colour;
        error += walk.rise;
        const Coordinate carry = -static_cast<Coordinate>(error >= 0);
        error -= walk.run & carry;
        pixel += forward + (sideways & carry);
    }
}

/// Calls `visit(pixel, step)` for the segment's pixels within the bounds.
template <class Visit>
void WalkSegment(const RECT& bounds, Point from, const Walk& walk, Visit visit) {
    const auto stepsTo = [&](Point corner) {
        return (corner.x - from.x) * walk.forward.x + (corner.y - from.y) * walk.forward.y;
    };
    const Coordinate toTopLeft = stepsTo({bounds.left, bounds.top});
    const Coordinate toBottomRight = stepsTo({bounds.right - 1, bounds.bottom - 1});
    const Coordinate first = std::max<Coordinate>(std::min(toTopLeft, toBottomRight), 0);
    const Coordinate end = std::min(std::max(toTopLeft, toBottomRight) + 1, walk.steps);
    if (first >= end)
        return;
    auto [aside, error] = MultiplyDivideDown(first, walk.rise, walk.bias, walk.run);
    for (Coordinate step = first; step < end; ++step) {
        const POINT pixel{Narrow(from.x + walk.forward.x * step + walk.sideways.x * aside),
                          Narrow(from.y + walk.forward.y * step + walk.sideways.y * aside)};
        if (PtInRect(&bounds, pixel))
            visit(pixel, step);
        error += walk.rise;
        if (error >= walk.run) {
            error -= walk.run;
            ++aside;
        }
    }
}

bool IsInDash(Dashes dashes, Coordinate distance) {
    if (dashes.empty())
        return true;
    distance %= std::accumulate(dashes.begin(), dashes.end(), 0);
    std::size_t index = 0;
    while (distance >= dashes[index])
        distance -= dashes[index++];
    return index % 2 == 0;
}

/// `distance` is how far along the line it begins.
inline void DrawSegment(const Canvas& canvas, const Canvas* gaps, Point from, Point to, Dashes dashes,
                        Coordinate distance) {
    const RECT& bounds = canvas.Bounds();
    const Extent extent = ExtentOf(from, to);
    if (canvas.IsPlain() && dashes.empty() && extent.IsInside(bounds))
        return StoreSegment(canvas.Target(), canvas.Colour(), from, to);
    if (!extent.Touches(bounds))
        return;
    WalkSegment(bounds, from, Walk(from, to), [&](POINT pixel, Coordinate step) {
        if (const Canvas* painter = IsInDash(dashes, distance + step) ? &canvas : gaps)
            painter->Dot(pixel.x, pixel.y);
    });
}

/// From the line through the squares' corners to the first of the lines of pixels that lie side by side in them. One
/// that runs left or up begins at the far side of its first square.
Point ToFirstLane(Point run, int width) {
    const bool flat = std::abs(run.x) >= std::abs(run.y);
    return {flat && run.x < 0 ? width - 1 : 0, !flat && run.y < 0 ? width - 1 : 0};
}

} // namespace

void DrawThinLine(const Canvas& canvas, const Canvas* gaps, std::span<const Point> points, Dashes dashes, int width) {
    Coordinate distance = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Point run = points[i] - points[i - 1];
        if (width == 1) {
            DrawSegment(canvas, gaps, points[i - 1], points[i], dashes, distance);
        } else {
            const bool flat = std::abs(run.x) >= std::abs(run.y);
            Point shift = ToFirstLane(run, width);
            for (int lane = 0; lane < width; ++lane, shift = shift + Point{!flat, flat})
                DrawSegment(canvas, gaps, points[i - 1] + shift, points[i] + shift, dashes, distance);
        }
        distance += std::max(std::abs(run.x), std::abs(run.y));
    }
}

} // namespace Platform
