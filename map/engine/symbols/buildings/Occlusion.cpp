#include "map/engine/symbols/buildings/Occlusion.h"

#include "map/engine/geometry/Chains.h"
#include "map/engine/project/IJQMapProject.h"

namespace jqMap {

namespace {

constexpr double kRightPerHeight = 0.342;
constexpr double kUpPerHeight = 0.9397;

// A wall is tested a little smaller than it is, so that houses that merely touch do not cover each other.
constexpr double kWallSetBack = 200;
constexpr double kWallShortening = 100;

using WallRing = std::array<tagGeoPoint, 5>;

tagGeoPoint Lifted(tagGeoPoint point, tagGeoPoint offset) {
    return {ToCoordinate(double(point.x) + offset.x), ToCoordinate(double(point.y) - offset.y)};
}

WallRing TestRingOfWall(tagGeoPoint p, tagGeoPoint q, tagGeoPoint offset) {
    const tagGeoPoint side = PointSub(q, p);
    const double length = PointDistance(p, q);
    const tagGeoPoint back = PointScale(PointPerp(side), kWallSetBack / length);
    const tagGeoPoint along = PointScale(side, kWallShortening / length);
    const tagGeoPoint first = PointAdd(PointAdd(p, back), along);
    const tagGeoPoint second = PointSub(PointAdd(q, back), along);
    return {first, second, Lifted(second, offset), Lifted(first, offset), first};
}

bool Meets(const GeoComplex& part, const WallRing& wall, const GeoRect& wallBounds) {
    if (part.GetType() != kPartRing || part.IsEmpty() || !part.BoundsMeet(wallBounds))
        return false;
    const GeoChain ground = part.GetPoints();
    return PolylinesIntersect(ground, wall) || PointInPolygon(ground[0], wall) || PointInPolygon(wall[0], ground);
}

bool WallsCover(const GeoComplex& ring, tagGeoPoint offset, const Block& other) {
    const GeoChain points = ring.GetPoints();
    for (std::size_t index = 1; index < points.size(); ++index) {
        if (points[index - 1] == points[index])
            continue;
        const WallRing wall = TestRingOfWall(points[index - 1], points[index], offset);
        GeoRect bounds;
        PointsBoundingRect(wall, bounds);
        if (std::ranges::any_of(other.parts, [&](const GeoComplex& part) { return Meets(part, wall, bounds); }))
            return true;
    }
    return false;
}

} // namespace

tagGeoPoint HeightOffset(const IJQMapProject* project, int height) {
    if (project)
        return project->GetHeightOffset(height);
    return {ToCoordinate(height * kRightPerHeight), ToCoordinate(height * kUpPerHeight)};
}

Block::Block(std::span<const GeoComplex> groundParts, const IJQMapProject* project) : parts(groundParts) {
    for (const GeoComplex& part : parts) {
        height = std::max(height, part.GetHeight());
        box = Union(box, part);
    }
    const tagGeoPoint roofCorner = Lifted({box.x2, box.y1}, HeightOffset(project, height));
    box.SetRect(box.x1, roofCorner.y, roofCorner.x, box.y2);
}

bool Occludes(const Block& front, const Block& other, const IJQMapProject* project) {
    return front.box.BoundsMeet(other.box) && std::ranges::any_of(front.parts, [&](const GeoComplex& part) {
               return part.GetType() == kPartRing && WallsCover(part, HeightOffset(project, part.GetHeight()), other);
           });
}

bool IsHiddenWall(tagGeoPoint p, tagGeoPoint q) {
    if (p == q || (q.x <= p.x && q.y < p.y))
        return true;
    // At 120 degrees or more from the x axis.
    const double dx = double(q.x) - p.x;
    return dx < 0 && 4 * dx * dx >= PointDistanceSquared(p, q);
}

} // namespace jqMap
