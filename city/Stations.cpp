#include "city/Stations.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ObjectsNear.h"

#include <set>

using namespace jqMap;
using namespace VeskData;

namespace {

using Routes = std::set<std::uint32_t>;

void CollectRoutesOfStop(const table_set& tables, std::uint32_t mapHash, Routes& routes) {
    const auto* index = tables.get<idx_maphash_to_route>();
    if (const auto ofStop = index ? index->lookup(mapHash) : nullptr)
        routes.insert(ofStop->begin(), ofStop->end());
}

/// The named layers in which stops lie, the last first. Houses and roads are many, and slow to read.
std::set<int, std::greater<>> FindLayersOfStops(City& city) {
    std::set<int, std::greater<>> numbers;
    if (const auto* table = city.GetDataFile().get_tables().get<tbl_ctr_st_stop>())
        for (std::uint32_t stop = 1; stop <= table->table_row_count(); ++stop)
            numbers.insert(static_cast<int>(city.GetQueryCache().ctr_st_stop_query()->layer(stop)));
    return numbers;
}

/// The map hashes of those layers' objects within the radius, the nearest first.
std::multimap<double, std::uint32_t> FindHashesNear(City& city, tagGeoPoint point, int radius) {
    const NamedLayerList& layers = city.GetNamedLayers();
    std::multimap<double, std::uint32_t> hashes;
    for (const int number : FindLayersOfStops(city)) {
        IJQMapLayer* layer = layers.GetLayer(number);
        if (!layer)
            continue;
        for (const auto& [objectId, distance] : FindObjectsNear(*layer, point, radius))
            if (distance <= radius)
                hashes.emplace(distance, layers.GetObjectId(number, objectId));
    }
    return hashes;
}

} // namespace

std::vector<Stations::StopObject> Stations::GetStopObjectsOfStation(std::uint32_t stationId) {
    if (stationId == 0 || !m_city.GetDataFile().get_tables().get<tbl_ctr_st_stop>())
        return {};

    auto& stops = *m_city.GetQueryCache().ctr_st_stop_query();
    const row_range rows = stops.rows_of(stationId);
    std::vector<StopObject> objects;
    for (std::uint32_t row = rows.first; row < rows.first + rows.count; ++row)
        objects.push_back({stops.oid(row), static_cast<int>(stops.layer(row))});
    return objects;
}

tagGeoPoint Stations::GetStationCentre(std::uint32_t stationId) {
    GeoDoublePoint sum{0, 0};
    std::size_t count = 0;
    for (const StopObject& stop : GetStopObjectsOfStation(stationId)) {
        IJQMapLayer* layer = m_city.GetNamedLayers().GetLayer(stop.layerNumber);
        const GeoObject* object = layer ? layer->GetObject(stop.mapObject) : nullptr;
        if (!object)
            continue;
        for (const GeoComplex& part : object->GetParts()) {
            for (const tagGeoPoint point : part.GetPoints())
                sum = {sum.x + point.x, sum.y + point.y};
            count += part.GetPoints().size();
        }
    }

    if (count == 0)
        return {kNoCoordinate, kNoCoordinate};
    return {ToCoordinate(sum.x / count + 0.5), ToCoordinate(sum.y / count + 0.5)};
}

std::wstring Stations::GetStationName(std::uint32_t stationId) {
    if (!m_city.GetDataFile().get_tables().get<tbl_ctr_station>())
        return {};
    const wchar_t* name = m_city.GetQueryCache().station_name_query()->name(stationId);
    return name ? name : L"";
}

std::wstring Stations::GetStationTypeName(std::uint32_t stationId) {
    const table_set& tables = m_city.GetDataFile().get_tables();
    if (!tables.get<tbl_ctr_station>() || !tables.get<tbl_station_type>())
        return {};

    BaseQueryCache& queries = m_city.GetQueryCache();
    auto& stations = *queries.station_name_query();
    if (!stations.name(stationId))
        return {};

    auto& types = *queries.station_type_query();
    const wchar_t* name = types.name(types.first_row_of(stations.type(stationId)));
    return name ? name : L"";
}

std::uint32_t Stations::GetStationOfStopHash(std::uint32_t mapHash) {
    const table_set& tables = m_city.GetDataFile().get_tables();
    const std::uint32_t stop = FirstInIndex<idx_maphash_to_st_stop>(tables, mapHash);
    if (stop == 0 || !tables.get<tbl_ctr_st_stop>())
        return 0;
    return m_city.GetQueryCache().ctr_st_stop_query()->key_of(stop);
}

std::uint32_t Stations::FindStationByMapKey(std::string_view layerTag, std::uint32_t mapObject) {
    const std::uint32_t mapHash = m_city.GetNamedLayers().GetObjectIdByName(layerTag, mapObject);
    return mapHash != 0 ? GetStationOfStopHash(mapHash) : 0;
}

std::vector<std::uint32_t> Stations::FindStationsNear(tagGeoPoint point, double radiusInMetres, std::size_t maxCount) {
    const int radius = ToCoordinate(MetresToMapUnits(m_city.GetMapProject(), radiusInMetres) + 0.5);

    std::set<std::uint32_t> stations;
    for (const auto& [distance, mapHash] : FindHashesNear(m_city, point, radius)) {
        if (stations.size() == maxCount)
            break;
        if (const std::uint32_t station = GetStationOfStopHash(mapHash))
            stations.insert(station);
    }
    return {stations.begin(), stations.end()};
}

std::size_t Stations::CountRoutesOfStopHash(std::uint32_t mapHash) {
    Routes routes;
    CollectRoutesOfStop(m_city.GetDataFile().get_tables(), mapHash, routes);
    return routes.size();
}

std::size_t Stations::CountRoutesOfStation(std::uint32_t stationId) {
    Routes routes;
    for (const StopObject& stop : GetStopObjectsOfStation(stationId)) {
        const std::uint32_t mapHash = m_city.GetNamedLayers().GetObjectId(stop.layerNumber, stop.mapObject);
        CollectRoutesOfStop(m_city.GetDataFile().get_tables(), mapHash, routes);
    }
    return routes.size();
}
