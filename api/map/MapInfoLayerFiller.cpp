#include "api/map/MapInfoLayerFiller.h"

#include "api/idl/Database.h"
#include "api/util/ApiCall.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "city/CentroidCache.h"
#include "city/City.h"
#include "map/ui/MapView.h"
#include "map/ui/marks/IconLayout.h"

using namespace MapInfoLayerDetails;
using namespace VeskCore;
using jqMap::tagGeoPoint;

namespace {

/// Null for null.
RasterPtr ReadPlainIcon(IRaster* icon) {
    RasterPtr raster = VeskUtil::ReadRaster(icon);
    if (icon && (!raster || SIZE{raster->GetWidth(), raster->GetHeight()} != kPlainIconSize))
        RefuseCall(E_FAIL);
    return raster;
}

tagGeoPoint CentreOf(IFeature* feature) {
    const ComPtr<IMapPoint> centre = Ask(feature, &IFeature::get_CenterPoint);
    if (!centre)
        RefuseCall(E_FAIL);
    return VeskUtil::ReadMapPoint(centre);
}

class MapInfoLayerFillerCOMObject final : public Object<Private::IMapInfoLayerFillerInternal> {
public:
    MapInfoLayerFillerCOMObject(std::shared_ptr<MapInfoLayerDataStorage> storage, BlockNumbers block,
                                std::string layerTag)
        : m_storage(std::move(storage)), m_block(block), m_layerTag(std::move(layerTag)) {}

    HRESULT AddByID(LONG id) override { return AddByID3(id, nullptr, 0); }
    HRESULT AddByID2(LONG id, IRaster* icon) override { return AddByID3(id, icon, 0); }

    HRESULT AddByID3(LONG id, IRaster* icon, LONG priority) override {
        return ApiCall([&] {
            RequireArgument(id > 0);
            RasterPtr raster = ReadPlainIcon(icon);
            const std::optional<tagGeoPoint> point = FindPoint(id);
            RequireArgument(point);
            AddAtPoint(id, *point, priority, std::move(raster));
        });
    }

    HRESULT AddByFeature(IFeature* feature) override { return AddByFeature3(feature, nullptr, 0); }
    HRESULT AddByFeature2(IFeature* feature, IRaster* icon) override { return AddByFeature3(feature, icon, 0); }

    HRESULT AddByFeature3(IFeature* feature, IRaster* icon, LONG priority) override {
        return ApiCall([&] {
            const auto row = QueryAs<IDataRow>(feature);
            RequireArgument(row);
            const tagGeoPoint point = CentreOf(feature);
            RasterPtr raster = ReadPlainIcon(icon);
            AddAtPoint(Ask(row, &IDataRow::get_Index), point, priority, std::move(raster));
        });
    }

    HRESULT RemoveByID(LONG id) override {
        return ApiCall([&] {
            RequireArgument(id > 0);
            const std::optional<tagGeoPoint> point = FindPoint(id);
            RequireArgument(point);
            RemoveAtPoint(*point);
        });
    }

    HRESULT RemoveByFeature(IFeature* feature) override {
        return ApiCall([&] {
            RequireArgument(feature);
            RemoveAtPoint(CentreOf(feature));
        });
    }

    HRESULT RemoveAll() override {
        return ApiCall([&] { m_storage->RemoveBlockPoints(m_block); });
    }

    void AddByOID(int id, int priority, RasterPtr raster) override {
        const std::optional<tagGeoPoint> point = FindPoint(id);
        if (!point)
            throw std::runtime_error("Error during addition by OID");
        AddAtPoint(id, *point, priority, std::move(raster));
    }

    void AddAtPoint(int id, tagGeoPoint point, int priority, RasterPtr raster) override {
        m_storage->AddPoint(id, point, {m_block, priority, std::move(raster), nullptr});
    }

    void AddAtPointWithIcon(int id, tagGeoPoint point, int priority, std::shared_ptr<const RasterList> icon) override {
        m_storage->AddPoint(id, point, {m_block, priority, nullptr, std::move(icon)});
    }

    void RemoveByOID(int id) override {
        const std::optional<tagGeoPoint> point = FindPoint(id);
        if (!point)
            throw std::runtime_error("Error during removing by OID");
        RemoveAtPoint(*point);
    }

    void RemoveAtPoint(tagGeoPoint point) override { m_storage->RemovePoint(point, m_block); }

    std::optional<tagGeoPoint> FindPoint(int id) const override {
        // Not kept: the view ends its caches before its map window.
        CentroidCache* centroids = m_storage->GetMap().GetCity().GetCentroidCache().GetByTag(m_layerTag);
        if (!centroids)
            throw Tesvil::exception("layer is not specified");
        return centroids->FindCentroid(id);
    }

private:
    const std::shared_ptr<MapInfoLayerDataStorage> m_storage;
    const BlockNumbers m_block;
    const std::string m_layerTag;
};

} // namespace

ComPtr<IMapInfoLayerFiller> CreateMapInfoLayerFiller(std::shared_ptr<MapInfoLayerDataStorage> storage,
                                                     BlockNumbers block, std::string layerTag) {
    return MakeObject<MapInfoLayerFillerCOMObject>(std::move(storage), block, std::move(layerTag));
}
