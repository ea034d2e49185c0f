#include "map/engine/project/ObjectsNear.h"

#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/IJQMapProject.h"

#include <numbers>

using namespace jqMap;

std::vector<ObjectNear> FindObjectsNear(IJQMapLayer& layer, tagGeoPoint point, int radius) {
    const GeoRect square(PointSub(point, {radius, radius}), PointAdd(point, {radius, radius}));
    const double toCorner = radius * std::numbers::sqrt2;

    std::vector<ObjectNear> objects;
    layer.QueryObjects(square, [&](const GeoObject& object) {
        const double distance = object.DistanceToPoint(point, kToArea);
        if (distance == kNoDistance || distance > toCorner)
            return;
        if (distance <= radius || object.Intersects(square))
            objects.push_back({object.GetObjectId(), distance});
    });
    std::ranges::stable_sort(objects, {}, &ObjectNear::distance);
    return objects;
}

double MetresToMapUnits(const IJQMapProject& project, double metres) {
    const double metresPerUnit = project.GetUnitFactor();
    return metresPerUnit != 0 ? metres / metresPerUnit : metres;
}
