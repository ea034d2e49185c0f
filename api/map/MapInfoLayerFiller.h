#pragma once

#include "api/idl/MapInfoLayer.h"
#include "map/ui/marks/MapInfoLayerDataStorage.h"
#include "platform/objects/ComPtr.h"

#include <optional>
#include <string>

namespace Private {

/// For the program's own blocks, whose pictures may have any size. All members throw once the view has closed.
struct IMapInfoLayerFillerInternal : VeskCore::IMapInfoLayerFiller3 {
    static constexpr IID kIid{0x1278C27E, 0xF9BC, 0x4E2C, {0xB0, 0x35, 0x2E, 0x15, 0x81, 0x0E, 0xD8, 0xDF}};
    using Base = IMapInfoLayerFiller3;

    /// Throws for an object that the layer does not have, as RemoveByOID does.
    virtual void AddByOID(int id, int priority, MapInfoLayerDetails::RasterPtr raster) = 0;
    virtual void AddAtPoint(int id, jqMap::tagGeoPoint point, int priority, MapInfoLayerDetails::RasterPtr raster) = 0;
    virtual void AddAtPointWithIcon(int id, jqMap::tagGeoPoint point, int priority,
                                    std::shared_ptr<const MapInfoLayerDetails::RasterList> icon) = 0;
    virtual void RemoveByOID(int id) = 0;
    virtual void RemoveAtPoint(jqMap::tagGeoPoint point) = 0;
    /// Where the object's mark stands; nothing for one that the layer does not have.
    virtual std::optional<jqMap::tagGeoPoint> FindPoint(int id) const = 0;
};

} // namespace Private

/// What one block writes its marks with. Ids are those of the objects of the layer with that tag.
ComPtr<VeskCore::IMapInfoLayerFiller> CreateMapInfoLayerFiller(std::shared_ptr<MapInfoLayerDataStorage> storage,
                                                               MapInfoLayerDetails::BlockNumbers block,
                                                               std::string layerTag);
