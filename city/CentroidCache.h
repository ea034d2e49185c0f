#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

class City;

namespace jqMap {
class GeoObject;
class IJQMapLayer;
} // namespace jqMap

/// The point that stands for each object of one map layer, and the object's height there. Each is worked out once.
/// Working one out raises Tesvil::exception "invalid OID" when the layer has no such object.
class CentroidCache {
public:
    /// Raises Tesvil::exception for a null layer.
    explicit CentroidCache(jqMap::IJQMapLayer* layer);
    virtual ~CentroidCache() = default;

    /// Without `compute`, false for what is not known yet. A caller that has the object at hand passes it.
    bool GetCentroid(std::uint32_t oid, const jqMap::GeoObject* object, jqMap::tagGeoPoint& point, bool compute = true);
    bool GetCentroid(std::uint32_t oid, jqMap::tagGeoPoint& point, bool compute = true) {
        return GetCentroid(oid, nullptr, point, compute);
    }
    /// Nothing for an object that the layer does not have.
    std::optional<jqMap::tagGeoPoint> FindCentroid(std::uint32_t oid);
    /// The height of the object, or else of its part nearest to the centroid; 0 when neither has one.
    bool GetValue(std::uint32_t oid, std::int32_t& value, bool compute = true);

protected:
    virtual jqMap::tagGeoPoint ComputeCentroid(std::uint32_t oid, const jqMap::GeoObject* object);
    virtual std::int32_t ComputeValue(std::uint32_t oid, const jqMap::GeoObject* object);

private:
    const jqMap::GeoObject& Resolve(std::uint32_t oid, const jqMap::GeoObject* object) const;

    jqMap::IJQMapLayer* m_layer;
    std::unordered_map<std::uint32_t, jqMap::tagGeoPoint> m_centroids;
    std::unordered_map<std::uint32_t, std::int32_t> m_values;
};

/// One CentroidCache for each top-level layer of a city's map, made on first request. A building's point is that of its
/// address in the directory, where there is one. Each getter answers null when there is no such layer.
class CentroidCacheRegistry {
public:
    explicit CentroidCacheRegistry(City& city) : m_city(city) {}

    CentroidCache* GetByTag(const std::string& tag);
    CentroidCache* GetByLayer(const jqMap::IJQMapLayer* layer);
    CentroidCache* GetByLayerId(int id);

private:
    std::unique_ptr<CentroidCache> CreateCache(jqMap::IJQMapLayer& layer) const;

    City& m_city;
    std::map<std::string, std::unique_ptr<CentroidCache>> m_caches;
};
