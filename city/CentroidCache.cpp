#include "city/CentroidCache.h"

#include "city/City.h"
#include "core/Exceptions.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "data/tables/places/tbl_address_elem.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ProjectSchema.h"

using namespace jqMap;

namespace {

struct UnknownObject : Tesvil::exception {
    UnknownObject() : Tesvil::exception("invalid OID") {}
};

class CentroidCacheBuilding final : public CentroidCache {
public:
    CentroidCacheBuilding(IJQMapLayer& layer, const VeskData::tbl_address_elem& addresses,
                          const VeskData::idx_map_to_addrelem& index)
        : CentroidCache(&layer), m_address(addresses.open_query_mapoid()), m_rows(index.make_cursor()) {}

private:
    tagGeoPoint ComputeCentroid(std::uint32_t oid, const GeoObject* object) override {
        if (m_rows.seek(oid) && m_address->get(m_rows.value) != 0 && m_address->has_coordinates())
            return {m_address->map_x(), m_address->map_y()};
        return CentroidCache::ComputeCentroid(oid, object);
    }

    std::unique_ptr<VeskData::tbl_address_elem::i_query_mapoid> m_address;
    VeskData::srv_idx_impl::cursor m_rows;
};

template <class Value, class Compute>
bool LookUp(std::unordered_map<std::uint32_t, Value>& known, std::uint32_t oid, Value& value, bool mayCompute,
            Compute compute) {
    if (const auto found = known.find(oid); found != known.end())
        value = found->second;
    else if (mayCompute)
        known.emplace(oid, value = compute());
    else
        return false;
    return true;
}

} // namespace

CentroidCache::CentroidCache(IJQMapLayer* layer) : m_layer(layer) {
    if (!layer)
        throw Tesvil::exception("layer is not specified");
}

bool CentroidCache::GetCentroid(std::uint32_t oid, const GeoObject* object, tagGeoPoint& point, bool compute) {
    return LookUp(m_centroids, oid, point, compute, [&] { return ComputeCentroid(oid, object); });
}

std::optional<tagGeoPoint> CentroidCache::FindCentroid(std::uint32_t oid) try {
    tagGeoPoint point{};
    GetCentroid(oid, point);
    return point;
} catch (const UnknownObject&) {
    return std::nullopt;
}

bool CentroidCache::GetValue(std::uint32_t oid, std::int32_t& value, bool compute) {
    return LookUp(m_values, oid, value, compute, [&] { return ComputeValue(oid, nullptr); });
}

const GeoObject& CentroidCache::Resolve(std::uint32_t oid, const GeoObject* object) const {
    if (!object)
        object = m_layer->GetObject(oid);
    if (!object)
        throw UnknownObject();
    return *object;
}

tagGeoPoint CentroidCache::ComputeCentroid(std::uint32_t oid, const GeoObject* given) {
    const GeoObject& object = Resolve(oid, given);
    if (object.HasLabelPoint() || object.GetPartCount() < 2)
        return ObjectRepresentativePoint(object);
    // Unlike the object's representative point, this counts parts at the same y once.
    std::map<std::int32_t, tagGeoPoint> centresByY;
    for (const GeoComplex& part : object.GetParts()) {
        const tagGeoPoint centre = PartRepresentativePoint(part);
        centresByY.emplace(centre.y, centre);
    }
    return std::next(centresByY.begin(), centresByY.size() / 2)->second;
}

std::int32_t CentroidCache::ComputeValue(std::uint32_t oid, const GeoObject* given) {
    const GeoObject& object = Resolve(oid, given);
    if (object.HasHeight() || object.IsEmpty())
        return object.GetHeight();
    tagGeoPoint centroid{};
    GetCentroid(oid, &object, centroid);
    const auto distance = [&](const GeoComplex& part) {
        return PointDistanceSquared(PartRepresentativePoint(part), centroid);
    };
    return std::ranges::min_element(object.GetParts(), {}, distance)->GetHeight();
}

CentroidCache* CentroidCacheRegistry::GetByTag(const std::string& tag) {
    if (const auto found = m_caches.find(tag); found != m_caches.end())
        return found->second.get();
    IJQMapLayer* layer = m_city.GetMapProject().GetLayerByName(tag, false);
    return layer ? m_caches.emplace(tag, CreateCache(*layer)).first->second.get() : nullptr;
}

CentroidCache* CentroidCacheRegistry::GetByLayer(const IJQMapLayer* layer) {
    return layer ? GetByTag(layer->GetCode()) : nullptr;
}

CentroidCache* CentroidCacheRegistry::GetByLayerId(int id) {
    return id != 0 ? GetByLayer(m_city.GetMapProject().GetLayerById(id)) : nullptr;
}

std::unique_ptr<CentroidCache> CentroidCacheRegistry::CreateCache(IJQMapLayer& layer) const {
    if (layer.GetCode() != ProjectSchema::kBuildingsLayer)
        return std::make_unique<CentroidCache>(&layer);
    const VeskData::table_set& tables = m_city.GetDataFile().get_tables();
    const auto* addresses = tables.get<VeskData::tbl_address_elem>();
    const auto* index = tables.get<VeskData::idx_map_to_addrelem>();
    if (addresses && addresses->has_map_coordinates() && index)
        return std::make_unique<CentroidCacheBuilding>(layer, *addresses, *index);
    return std::make_unique<CentroidCache>(&layer);
}
