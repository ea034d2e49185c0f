#include "city/HouseHeightProvider.h"

#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/ProjectSchema.h"

using namespace jqMap;

int HouseHeightProvider::GetHeight(tagGeoPoint point) {
    if (const auto known = m_heights.find({point.x, point.y}); known != m_heights.end())
        return known->second;
    const int height = FindHouseHeight(point);
    if (height != 0)
        m_heights[{point.x, point.y}] = height;
    return height;
}

int HouseHeightProvider::FindHouseHeight(tagGeoPoint point) const {
    int height = 0;
    m_houses.QueryObjects(Inflated({point, point}, 1), [&](const GeoObject& house) {
        for (const GeoComplex& part : house.GetParts())
            if (height == 0 && part.HasHeight() && part.ContainsPoint(point))
                height = part.GetHeight();
    });
    return height;
}

void InitHousesAndLogos(IJQMapProject& project) {
    IJQMapLayer* houses = project.GetLayerByName(ProjectSchema::kBuildingsLayer);
    if (!houses)
        return;
    const auto provider = std::make_shared<HouseHeightProvider>(*houses);
    for (const char* tag : {"LOGO", "LOGOALLR"})
        if (auto* logos = dynamic_cast<JQBullonLayerImpl*>(project.GetLayerByName(tag)))
            logos->SetHeightProvider(provider);
}
