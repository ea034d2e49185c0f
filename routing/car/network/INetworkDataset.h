#pragma once

#include "map/engine/geometry/GeoObject.h"

#include <cstdint>
#include <memory>

namespace jqMap::jqcmp {
class JQDBTable;
}

namespace VeskRouting {

/// The router's view of the map's layer of roads. The shapes that it hands out belong to the layer.
class INetworkDataset {
public:
    virtual ~INetworkDataset() = default;

    /// Throws when the layer has been released.
    virtual void GetExtent(jqMap::GeoRect& rect) = 0;
    /// Starts the layer's one running query.
    virtual int SelectInRect(const jqMap::GeoRect& rect) = 0;
    /// Null at the end of the query.
    virtual const jqMap::GeoObject* NextFeature(int* objectId = nullptr) = 0;
    /// Null when there is no such object or part.
    virtual const jqMap::GeoComplex* GetGeometryPart(int objectId, std::uint32_t part) = 0;
};

/// The dataset's second face, which walks the first part of every road. The getters need a successful MoveNext.
class IConstructNetworkHelper {
public:
    virtual ~IConstructNetworkHelper() = default;

    /// Starts the walk and returns what SelectInRect does.
    virtual int CountFeatures() = 0;
    virtual bool MoveNext() = 0;
    virtual int GetLength() const = 0;
    virtual jqMap::tagGeoPoint GetFirstPoint() const = 0;
    virtual jqMap::tagGeoPoint GetLastPoint() const = 0;
    virtual int GetGeometryType() const = 0;
    virtual int GetFeatureId() const = 0;
};

/// Opens the layer, which must outlive the dataset. Throws Tesvil::exception when there is none or it does not open.
std::shared_ptr<INetworkDataset> CreateNetworkDataset(jqMap::jqcmp::JQDBTable* layer);

} // namespace VeskRouting
