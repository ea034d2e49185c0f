#include "map/engine/project/Identify.h"

#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/IJQMapProject.h"

namespace jqMap {

bool LegacyIdentifyCallback::OnObject(const GeoObject& object) {
    if (HasRoom())
        m_places[m_count++] = {object.GetLayerCode(), object.GetObjectId()};
    return HasRoom();
}

int IdentifyAtPoint(IJQMapProject& project, IJQDevice& device, const tagGeoPoint& point, double tolerance,
                    std::span<FoundObject> found) {
    LegacyIdentifyCallback callback(found);
    project.Identify(device, point, tolerance, callback);
    return callback.GetCount();
}

int IdentifyAtPointInLayer(IJQMapLayer& layer, IJQDevice& device, const tagGeoPoint& point, double tolerance,
                           std::span<FoundObject> found, std::size_t firstIndex) {
    LegacyIdentifyCallback callback(found.subspan(std::min(firstIndex, found.size())));
    const bool goesOn = layer.Identify(device, point, tolerance, callback);
    return goesOn || !callback.HasRoom() ? callback.GetCount() : -1;
}

} // namespace jqMap
