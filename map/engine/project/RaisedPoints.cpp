#include "map/engine/project/RaisedPoints.h"

#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/engine/project/ProjectSchema.h"

namespace jqMap {

bool AreBuildingsRaised(const IJQMapProject& project, IJQDevice& device) {
    const IJQMapLayer* buildings = project.GetLayerByName(ProjectSchema::kBuildingsLayer);
    return buildings && buildings->IsRaised(device);
}

std::optional<GeoObject> OnItsRoof(const GeoObject& object, const IJQMapProject& project, IJQDevice& device) {
    const auto standsHigh = [](const GeoComplex& part) { return part.GetType() == kPartPoints && part.HasHeight(); };
    if (!std::ranges::all_of(object.GetParts(), standsHigh) || !AreBuildingsRaised(project, device))
        return std::nullopt;

    GeoObject raised;
    for (const GeoComplex& part : object.GetParts())
        for (const tagGeoPoint& point : part.GetPoints())
            raised.AddPart(GeoComplex(kPartPoints, {RaisedPoint(project, point, part.GetHeight())}));
    return raised;
}

} // namespace jqMap
