#pragma once

#include "api/rows/Features.h"
#include "api/rows/rows/VeskCOMDataRow.h"
#include "map/engine/geometry/GeoPoint.h"

#include <optional>

class VeskCOMDatabase;

namespace jqMap {
class GeoObject;
}

namespace VeskData {
class table_set;
}

/// The row of one map object, whose number in its layer is the row's index. The object is read from the map at most
/// once, and only when something is asked that needs it.
class VeskCOMFeature : public Object<VeskCOMDataRowWithContext, VeskHidden::IFeaturePriv, IVeskCOMFeatureInternal> {
public:
    HRESULT get_Layer(VeskCore::ILayer** layer) override;
    HRESULT get_CenterPoint(VeskCore::IMapPoint** point) override;
    HRESULT get_BoundRect(VeskCore::IMapRect** rect) override;
    HRESULT get_LayerId(LONG* id) override;

    std::uint32_t GetObjectId() const override { return GetIndex(); }
    int GetLayerId() override;
    ComPtr<VeskCore::IMapPoint> GetCenterPoint() override;
    ComPtr<VeskCore::IMapRect> GetBoundRect() override;
    ComPtr<VeskCore::ILayer> GetLayer() override;

protected:
    /// A point that is given stands for the object in place of its centroid.
    VeskCOMFeature(VeskCOMDatabase& database, std::wstring_view type, std::uint32_t objectId, int layerId,
                   std::optional<jqMap::tagGeoPoint> point = {});

    /// Without the object, only a point that is known already.
    virtual std::optional<jqMap::tagGeoPoint> ComputeCenterPoint(const jqMap::GeoObject* object);

    const VeskData::table_set& GetTables() const;
    /// The row of a record of the city table; a null object for 0.
    Variant CityValue(std::uint32_t record) const;

private:
    void LoadMapObject();
    void SetCenterPoint(std::optional<jqMap::tagGeoPoint> point);

    const int m_layerId;
    ComPtr<VeskCore::IMapPoint> m_centerPoint;
    /// Null until the object is loaded.
    ComPtr<VeskCore::IMapRect> m_boundRect;
};
