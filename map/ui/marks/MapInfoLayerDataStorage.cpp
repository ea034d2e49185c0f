#include "map/ui/marks/MapInfoLayerDataStorage.h"

#include "core/Exceptions.h"
#include "map/ui/MapView.h"

using namespace MapInfoLayerDetails;
using jqMap::tagGeoPoint;

namespace {

bool EraseEntry(PointInfo& point, BlockNumbers block) {
    return std::erase_if(point.entries, [&](const PointEntry& entry) { return entry.block == block; }) != 0;
}

} // namespace

void MapInfoLayerDataStorage::Detach() {
    m_map = nullptr;
    m_points.clear();
}

void MapInfoLayerDataStorage::RequireAttached() const {
    if (!m_map)
        throw Tesvil::exception("view is absent");
}

MapView& MapInfoLayerDataStorage::GetMap() const {
    RequireAttached();
    return *m_map;
}

void MapInfoLayerDataStorage::RequestRefresh() {
    MapView& map = GetMap();
    if (!std::exchange(m_refreshRequested, true))
        map.RefreshMap();
}

void MapInfoLayerDataStorage::AddPoint(int id, tagGeoPoint position, PointEntry entry) {
    RequestRefresh();

    std::vector<PointEntry>& entries =
        m_points.try_emplace({position.x, position.y}, PointInfo{id, position, {}}).first->second.entries;
    const auto place = std::ranges::lower_bound(entries, entry.block, {}, &PointEntry::block);
    if (place != entries.end() && place->block == entry.block)
        *place = std::move(entry);
    else
        entries.insert(place, std::move(entry));
}

void MapInfoLayerDataStorage::RemovePoint(tagGeoPoint position, BlockNumbers block) {
    RequireAttached();
    const auto point = m_points.find({position.x, position.y});
    if (point == m_points.end() || !EraseEntry(point->second, block))
        return;

    if (point->second.entries.empty())
        m_points.erase(point);
    RequestRefresh();
}

void MapInfoLayerDataStorage::RemoveBlockPoints(BlockNumbers block) {
    RequestRefresh();
    for (auto point = m_points.begin(); point != m_points.end();) {
        EraseEntry(point->second, block);
        point = point->second.entries.empty() ? m_points.erase(point) : std::next(point);
    }
}

int MapInfoLayerDataStorage::GetPointId(tagGeoPoint position) const {
    const auto point = m_points.find({position.x, position.y});
    return point == m_points.end() ? 0 : point->second.id;
}

void MapInfoLayerDataStorage::ForEachPointInRect(const jqMap::GeoRect& rect,
                                                 const std::function<void(const PointInfo&)>& visit) const {
    for (auto point = m_points.lower_bound({rect.x1, rect.y1}); point != m_points.end(); ++point) {
        const auto [x, y] = point->first;
        if (x > rect.x2)
            break;
        if (y >= rect.y1 && y <= rect.y2)
            visit(point->second);
    }
}
