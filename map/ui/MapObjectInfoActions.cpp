#include "map/ui/MapObjectInfoActions.h"

#include "api/idl/Callouts.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "city/Stations.h"
#include "core/Exceptions.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "directory/SpatialFilters.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "platform/windows/Input.h"
#include "platform/windows/WaitCursor.h"

using namespace VeskData;
using VeskCore::ISpatialFilter;

namespace {

using MapObjects = std::vector<std::uint32_t>;

struct Showing {
    bool zoom = false;
    bool focus = false;
    bool callout = false;
};

void PointOut(MapView& map, std::string_view layerTag, std::uint32_t mapObject, Showing how) {
    if (how.focus)
        SetFocus(map.Handle());
    if (how.callout)
        map.ShowObjectCallout(layerTag, mapObject);
}

void ShowObject(MapView* map, std::string_view layerTag, std::uint32_t mapObject, Showing how) {
    if (!map || mapObject == 0)
        return;
    map->SelectObjects(layerTag, mapObject, how.zoom);
    PointOut(*map, layerTag, mapObject, how);
}

void ShowObjects(MapView* map, std::string_view layerTag, const MapObjects& mapObjects, Showing how) {
    if (!map || mapObjects.empty())
        return;
    map->SelectObjectVector(layerTag, mapObjects, how.zoom);
    PointOut(*map, layerTag, mapObjects.front(), how);
}

template <class Table>
std::uint32_t MapObjectOfRow(const table_set& tables, std::uint32_t row) {
    const Table* table = tables.get<Table>();
    return table && row != 0 ? table->map_oid(row) : 0;
}

std::uint32_t MapObjectOfCity(const table_set& tables, std::uint32_t row) {
    const tbl_city* cities = tables.get<tbl_city>();
    return cities ? cities->find_city(row) : 0;
}

template <class Index>
MapObjects MapObjectsOfRow(const table_set& tables, std::uint32_t row) {
    const Index* index = tables.get<Index>();
    const auto mapObjects = index && row != 0 ? index->lookup(row) : nullptr;
    return mapObjects ? std::move(*mapObjects) : MapObjects();
}

/// Positioned on the sight; null when there is none.
tbl_sight::i_query_sight* FindSight(City& city, std::uint32_t sightId) {
    auto* sights = city.GetQueryCache().sight_query();
    return sights && sightId != 0 && sights->seek(sightId) ? sights : nullptr;
}

/// The visitor gets a map object for each address, and returns whether to go on.
void VisitHousesOfStreet(const table_set& tables, std::uint32_t streetId,
                         const std::function<bool(std::uint32_t)>& visit) {
    const auto* addresses = tables.get<tbl_address_elem>();
    if (!addresses)
        throw Tesvil::exception("Не могу получить таблицу домов");
    if (streetId == 0)
        return;

    const auto houses = addresses->open_query_mapoid();
    addresses->enumerate_map_addresses(
        [&](std::uint32_t address, const wchar_t*) {
            const std::uint32_t house = houses->get(address);
            return house == 0 || visit(house);
        },
        streetId);
}

ComPtr<ISpatialFilter> MakeAreaFilter(City& city, std::string_view layerTag, std::uint32_t mapObject) {
    if (mapObject == 0)
        return nullptr;
    jqMap::IJQMapLayer* layer = city.GetMapProject().GetLayerByName(layerTag, false);
    const jqMap::GeoObject* area = layer ? layer->GetObject(mapObject) : nullptr;
    if (!area || area->IsEmpty())
        return nullptr;
    return MakeObject<GeoObjectSpatialFilterCOMObject>(*area);
}

void ShowCalloutOfStop(MapView& map, const Stations::StopObject& stop) {
    if (const jqMap::IJQMapLayer* layer = map.GetCity().GetNamedLayers().GetLayer(stop.layerNumber))
        map.ShowObjectCalloutById(layer->GetId(), stop.mapObject);
}

} // namespace

City& MapObjectInfoActions::GetCity() const {
    return m_context.GetCity();
}

const VeskData::table_set& MapObjectInfoActions::GetTables() const {
    return GetCity().GetDataFile().get_tables();
}

MapView* MapObjectInfoActions::FindMapView() const {
    return m_context.GetFrame() ? &m_context.GetMapView() : nullptr;
}

void MapObjectInfoActions::ShowDistrict(std::uint32_t districtId, bool focus, bool callout) {
    ShowObject(FindMapView(), MapView::m_cstrLayNameAdm, MapObjectOfRow<tbl_district>(GetTables(), districtId),
               {.focus = focus, .callout = callout});
}

void MapObjectInfoActions::ShowCity(std::uint32_t cityId, bool focus, bool callout) {
    ShowObject(FindMapView(), MapView::m_cstrLayNameCity, MapObjectOfCity(GetTables(), cityId),
               {.focus = focus, .callout = callout});
}

void MapObjectInfoActions::ShowMicrodistrict(std::uint32_t microdistrictId, bool focus, bool callout) {
    ShowObject(FindMapView(), MapView::m_cstrLayNameEstate, MapObjectOfRow<tbl_larial>(GetTables(), microdistrictId),
               {.focus = focus, .callout = callout});
}

void MapObjectInfoActions::ShowPlace(std::uint32_t territoryId, bool focus, bool callout) {
    ShowObject(FindMapView(), MapView::m_cstrLayNameTerritory, MapObjectOfRow<tbl_territory>(GetTables(), territoryId),
               {.zoom = true, .focus = focus, .callout = callout});
}

void MapObjectInfoActions::ShowHouse(std::uint32_t addressId, bool focus, bool callout) {
    if (const auto* addresses = GetTables().get<tbl_address_elem>())
        ShowObject(FindMapView(), MapView::m_cstrLayNameHouse, addresses->find_by_mapoid(addressId),
                   {.zoom = true, .focus = focus, .callout = callout});
}

void MapObjectInfoActions::ShowSight(std::uint32_t sightId, bool focus, bool callout) {
    auto* sight = FindSight(GetCity(), sightId);
    if (!sight)
        return;

    const Showing how{.zoom = true, .focus = focus, .callout = callout};
    if (const std::uint32_t building = sight->map_oid_bld())
        ShowObject(FindMapView(), MapView::m_cstrLayNameHouse, building, how);
    else
        ShowObject(FindMapView(), MapView::m_cstrLayNameSight, sight->map_oid(), how);
}

void MapObjectInfoActions::ShowStreets(std::uint32_t streetId, bool focus, bool callout) {
    ShowObjects(FindMapView(), MapView::m_cstrLayNameStreet, MapObjectsOfRow<idx_street_to_map>(GetTables(), streetId),
                {.zoom = true, .focus = focus, .callout = callout});
}

void MapObjectInfoActions::ShowRoadByName(std::uint32_t roadNameId, bool focus, bool callout) {
    ShowObjects(FindMapView(), GetCity().GetDataFile().get_options().rnprj,
                MapObjectsOfRow<idx_road_name_to_map>(GetTables(), roadNameId),
                {.zoom = true, .focus = focus, .callout = callout});
}

void MapObjectInfoActions::ShowStation(std::uint32_t stationId, bool callout) {
    MapView* map = FindMapView();
    const std::vector<Stations::StopObject> stops = GetCity().GetStations().GetStopObjectsOfStation(stationId);
    if (!map || stops.empty())
        return;

    const WaitCursor wait;
    std::vector<MapView::NamedLayerObject> objects;
    for (const Stations::StopObject& stop : stops)
        objects.push_back({stop.mapObject, stop.layerNumber});
    map->SelectNamedLayerObjects(objects, true);

    if (callout)
        ShowCalloutOfStop(*map, stops.front());
}

void MapObjectInfoActions::ShowTransportRoute(std::uint32_t routeId, bool highlighted, bool focus) {
    MapView* map = FindMapView();
    if (!map || routeId == 0 || !GetCity().HasTransportNetwork())
        return;

    const WaitCursor wait;
    const auto path = map->GetTransportRoutePath(true, true, true);
    path->AddRouteLines(routeId, highlighted);
    map->ShowRoute(path, true);
    if (focus)
        SetFocus(map->Handle());
}

bool MapObjectInfoActions::StreetHasHouses(std::uint32_t streetId) {
    bool found = false;
    VisitHousesOfStreet(GetTables(), streetId, [&](std::uint32_t) {
        found = true;
        return false;
    });
    return found;
}

void MapObjectInfoActions::ShowHousesOfStreet(std::uint32_t streetId, bool focus) {
    MapObjects houses;
    VisitHousesOfStreet(GetTables(), streetId, [&](std::uint32_t house) {
        houses.push_back(house);
        return true;
    });
    ShowObjects(FindMapView(), MapView::m_cstrLayNameHouse, houses, {.focus = focus});
}

ComPtr<ISpatialFilter> MapObjectInfoActions::GetMicrodistrictSpatialFilter(std::uint32_t microdistrictId) {
    return MakeAreaFilter(GetCity(), MapView::m_cstrLayNameEstate,
                          MapObjectOfRow<tbl_larial>(GetTables(), microdistrictId));
}

ComPtr<ISpatialFilter> MapObjectInfoActions::GetPlaceSpatialFilter(std::uint32_t territoryId) {
    return MakeAreaFilter(GetCity(), MapView::m_cstrLayNameTerritory,
                          MapObjectOfRow<tbl_territory>(GetTables(), territoryId));
}

ComPtr<ISpatialFilter> MapObjectInfoActions::GetCitySpatialFilter(std::uint32_t cityId) {
    return MakeAreaFilter(GetCity(), MapView::m_cstrLayNameCity, MapObjectOfCity(GetTables(), cityId));
}

std::uint32_t MapObjectInfoActions::GetMicrodistrictOfMapObject(std::uint32_t mapObject) {
    const auto* microdistricts = GetTables().get<tbl_larial>();
    if (!microdistricts || mapObject == 0)
        return 0;

    std::uint32_t found = 0;
    microdistricts->enumerate_map_names([&](std::uint32_t row, const wchar_t*, std::uint32_t objectOfRow) {
        if (objectOfRow == mapObject)
            found = row;
        return found == 0;
    });
    return found;
}
