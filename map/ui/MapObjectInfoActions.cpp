#include "map/ui/MapObjectInfoActions.h"

#include "api/idl/Callouts.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "city/Stations.h"
#include "core/Exceptions.h"
#include "data/file/vesk_data_file.h"
#include "directory/SpatialFilters.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/IJQMapLayer.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "platform/windows/Input.h"
#include "platform/windows/WaitCursor.h"

using namespace VeskData;
using VeskCore::ISpatialFilter;

namespace {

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

void MapObjectInfoActions::ShowPlace(PlaceOfKind place, bool focus, bool callout) {
    const PlaceKind& kind = *place.kind;
    if (kind.IsOf<tbl_ctr_station>())
        return ShowStation(place.row, callout);

    MapView* map = FindMapView();
    const PlaceOnMap found = FindPlaceOnMap(GetCity(), place);
    if (!map || found.objects.empty())
        return;
    const PlaceUse& use = UseOf(kind);
    if (use.extent == PlaceExtent::Line)
        map->SelectObjectVector(found.layer, found.objects, use.isZoomedTo);
    else
        map->SelectObjects(found.layer, found.objects.front(), use.isZoomedTo);
    if (focus)
        SetFocus(map->Handle());
    if (callout)
        map->ShowObjectCallout(found.layer, found.objects.front());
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
    std::vector<std::uint32_t> houses;
    VisitHousesOfStreet(GetTables(), streetId, [&](std::uint32_t house) {
        houses.push_back(house);
        return true;
    });
    MapView* map = FindMapView();
    if (!map || houses.empty())
        return;
    map->SelectObjectVector(MapView::m_cstrLayNameHouse, houses, false);
    if (focus)
        SetFocus(map->Handle());
}

ComPtr<ISpatialFilter> MapObjectInfoActions::GetPlaceSpatialFilter(PlaceOfKind area) {
    const jqMap::GeoObject* shape = FindPlaceOnMap(GetCity(), area).GetGeometry(GetCity());
    return shape && !shape->IsEmpty() ? MakeObject<GeoObjectSpatialFilterCOMObject>(*shape) : nullptr;
}
