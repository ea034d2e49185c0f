#include "api/rows/features/VeskCOMFeature.h"

#include "api/map/MapCOMObject.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableAddress.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "city/CentroidCache.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"

using namespace VeskCore;

namespace {

constexpr const char* kNotFound = "can't find feature";

} // namespace

VeskCOMFeature::VeskCOMFeature(VeskCOMDatabase& database, std::wstring_view type, std::uint32_t objectId, int layerId,
                               std::optional<jqMap::tagGeoPoint> point)
    : m_layerId(layerId) {
    Init(database, type, objectId);
    SetCenterPoint(point);
}

HRESULT VeskCOMFeature::get_Layer(ILayer** layer) {
    return ApiResult(layer, [&] { return FalseIfNull(GetLayer()); });
}

HRESULT VeskCOMFeature::get_CenterPoint(IMapPoint** point) {
    return ApiResult(point, [&] { return FalseIfNull(GetCenterPoint()); });
}

HRESULT VeskCOMFeature::get_BoundRect(IMapRect** rect) {
    return ApiResult(rect, [&] { return GetBoundRect(); });
}

HRESULT VeskCOMFeature::get_LayerId(LONG* id) {
    return ApiResult(id, [&] { return GetLayerId(); });
}

int VeskCOMFeature::GetLayerId() {
    LoadMapObject();
    return m_layerId;
}

ComPtr<IMapPoint> VeskCOMFeature::GetCenterPoint() {
    RequireUsable();
    if (!m_centerPoint)
        SetCenterPoint(ComputeCenterPoint(nullptr));
    if (!m_centerPoint)
        LoadMapObject();
    return m_centerPoint;
}

ComPtr<IMapRect> VeskCOMFeature::GetBoundRect() {
    LoadMapObject();
    return m_boundRect;
}

ComPtr<ILayer> VeskCOMFeature::GetLayer() {
    LoadMapObject();
    MapView& map = GetDatabase().GetMapView();
    return map.GetMapCOMObject().GetLayerObject(map.GetProject().GetLayerById(m_layerId));
}

std::optional<jqMap::tagGeoPoint> VeskCOMFeature::ComputeCenterPoint(const jqMap::GeoObject* object) {
    CentroidCache* centroids =
        GetIndex() ? GetDatabase().GetCity().GetCentroidCache().GetByLayerId(m_layerId) : nullptr;
    if (!centroids)
        throw std::runtime_error(kNotFound);
    jqMap::tagGeoPoint point{};
    return centroids->GetCentroid(GetIndex(), object, point, object != nullptr) ? std::optional(point) : std::nullopt;
}

const VeskData::table_set& VeskCOMFeature::GetTables() const {
    return GetDatabase().GetCity().GetDataFile().get_tables();
}

Variant VeskCOMFeature::CityValue(std::uint32_t record) const {
    VeskCOMTableAddress& table = GetDatabase().GetAddressTable();
    return RowValue(record ? table.GetCity(table.CityIndexOfRecord(record)) : nullptr);
}

void VeskCOMFeature::LoadMapObject() {
    RequireUsable();
    if (m_boundRect)
        return;
    jqMap::IJQMapProject& project = GetDatabase().GetCity().GetMapProject();
    const auto object = m_layerId && GetIndex() ? project.GetObject(m_layerId, GetIndex()) : nullptr;
    if (!object)
        throw std::runtime_error(kNotFound);

    if (!m_centerPoint)
        SetCenterPoint(ComputeCenterPoint(object.get()));
    m_boundRect = VeskUtil::MakeMapRectRO(*object);
}

void VeskCOMFeature::SetCenterPoint(std::optional<jqMap::tagGeoPoint> point) {
    if (point)
        m_centerPoint = VeskUtil::MakeMapPointRO(*point);
}
