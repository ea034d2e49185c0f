#pragma once

#include "map/engine/geometry/GeoRect.h"

#include <compare>
#include <functional>
#include <map>
#include <memory>
#include <vector>

class MapView;

namespace jqMap {
class JQRaster;
}

namespace MapInfoLayerDetails {

using RasterPtr = std::shared_ptr<jqMap::JQRaster>;
/// One icon in several sizes, of which the map's scale chooses one.
using RasterList = std::vector<RasterPtr>;

/// Names a block within its layer. Blocks under one top control share a group.
struct BlockNumbers {
    int group = 0;
    int serial = 0;

    auto operator<=>(const BlockNumbers&) const = default;
};

/// One block's mark on one point. Without list and raster it shows the block's icon.
struct PointEntry {
    BlockNumbers block;
    int priority = 0;
    RasterPtr raster;
    std::shared_ptr<const RasterList> rasterList;
};

struct PointInfo {
    /// Of the map object that the point was first added with.
    int id = 0;
    jqMap::tagGeoPoint position{};
    /// Never empty; in the order of their blocks' numbers.
    std::vector<PointEntry> entries;
};

} // namespace MapInfoLayerDetails

/// The marks of a map info layer, which shares it with its blocks' fillers. Each change has the map drawn anew at its
/// next paint.
class MapInfoLayerDataStorage {
public:
    using BlockNumbers = MapInfoLayerDetails::BlockNumbers;
    using PointEntry = MapInfoLayerDetails::PointEntry;
    using PointInfo = MapInfoLayerDetails::PointInfo;

    explicit MapInfoLayerDataStorage(MapView& map) : m_map(&map) {}

    /// When the layer goes. The storage is empty then; GetMap and all changes throw.
    void Detach();
    MapView& GetMap() const;

    /// Replaces the entry that the block has there.
    void AddPoint(int id, jqMap::tagGeoPoint position, PointEntry entry);
    void RemovePoint(jqMap::tagGeoPoint position, BlockNumbers block);
    void RemoveBlockPoints(BlockNumbers block);

    /// The layer says when the window has been drawn. Until then one request for that is enough for all changes.
    void OnWindowDrawn() { m_refreshRequested = false; }

    bool IsEmpty() const { return m_points.empty(); }
    /// 0 when there is no point.
    int GetPointId(jqMap::tagGeoPoint position) const;
    /// By rising x, the rectangle's edges included. The visitor must change nothing.
    void ForEachPointInRect(const jqMap::GeoRect& rect, const std::function<void(const PointInfo&)>& visit) const;

private:
    void RequireAttached() const;
    void RequestRefresh();

    MapView* m_map;
    bool m_refreshRequested = false;
    /// By x and y.
    std::map<std::pair<int, int>, PointInfo> m_points;
};
