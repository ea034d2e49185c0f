#include "directory/mapobj/MapObjRecord.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/MapView.h"
#include "strings/EngineText.h"

#include <array>

using namespace VeskData;
using enum MapObjKind;

namespace {

constexpr std::uint32_t kRailwayStationType = 2;

/// The strings, in the order of MapObjKind.
constexpr std::array<UINT, 10> kKindTitles{
    EngineText::kCity,     EngineText::kDistrict, EngineText::kMicrodistrict, EngineText::kPlace, EngineText::kStreet,
    EngineText::kBuilding, EngineText::kSight,    EngineText::kStop,          EngineText::kStop,  EngineText::kRoad};

template <class Table>
const Table* FindTable(City& city) {
    return city.GetDataFile().get_tables().get<Table>();
}

template <class Table>
std::wstring NameOfRow(City& city, std::uint32_t row) {
    const Table* table = FindTable<Table>(city);
    return table ? table->get_name(row) : std::wstring();
}

std::wstring NameOfBuilding(City& city, std::uint32_t address) {
    BaseQueryCache& queries = city.GetQueryCache();
    const std::uint32_t mapObject = FindTable<tbl_address_elem>(city) ? queries.address_query()->map_oid(address) : 0;
    if (mapObject == 0)
        return {};

    if (FindTable<tbl_building>(city)) {
        auto& buildings = *queries.building_query();
        if (const std::wstring& name = buildings.name(buildings.building_of(mapObject)); !name.empty())
            return name;
    }
    const auto record = queries.address_query()->get(address);
    return record ? record->street.full_name() + L", " + record->building : std::wstring();
}

std::wstring NameOfStation(City& city, std::uint32_t station) {
    if (!FindTable<tbl_ctr_station>(city))
        return {};
    const name_in_city& name = city.GetQueryCache().station_name_query()->full_name(station);
    return name.city_name.empty() ? name.name : name.name + L" (" + name.city_name + L")";
}

std::wstring TypeOf(City& city, MapObj object) {
    BaseQueryCache& queries = city.GetQueryCache();
    if (object.kind == Stop || object.kind == RailwayStation)
        return city.GetStations().GetStationTypeName(object.row);
    if (object.kind == Sight && queries.sight_type_query())
        return queries.sight_type_query()->get(object.row);
    if (object.kind == Settlement && FindTable<tbl_city>(city) && queries.city_type_query())
        return queries.city_type_query()->name(queries.city_query()->city_type(object.row));
    return {};
}

/// An object of the map; 0 is none.
struct Feature {
    std::string layer;
    std::uint32_t object = 0;
};

template <class Table>
std::uint32_t MapObjectOfRow(City& city, std::uint32_t row) {
    const Table* table = FindTable<Table>(city);
    return table ? table->map_oid(row) : 0;
}

Feature FeatureOfSight(City& city, std::uint32_t row) {
    auto* sight = city.GetQueryCache().sight_query();
    if (!sight || !sight->seek(row))
        return {};
    if (sight->map_oid() != 0)
        return {MapView::m_cstrLayNameSight, sight->map_oid()};
    return {MapView::m_cstrLayNameHouse, sight->map_oid_bld()};
}

Feature FeatureOfStation(City& city, MapObj station) {
    const auto stops = city.GetStations().GetStopObjectsOfStation(station.row);
    if (stops.empty())
        return {};

    const bool hasOwnLayer = station.kind == RailwayStation &&
                             city.GetMapProject().GetLayerByName(MapView::m_cstrLayNameRailwayStation, false);
    return {hasOwnLayer ? MapView::m_cstrLayNameRailwayStation : MapView::m_cstrLayNameStop, stops.front().mapObject};
}

Feature ResolveFeature(City& city, MapObj object) {
    const table_set& tables = city.GetDataFile().get_tables();
    BaseQueryCache& queries = city.GetQueryCache();
    const std::uint32_t row = object.row;
    switch (object.kind) {
    case Settlement:
        return {MapView::m_cstrLayNameCity, FindTable<tbl_city>(city) ? queries.city_query()->map_oid(row) : 0};
    case District: return {MapView::m_cstrLayNameAdm, MapObjectOfRow<tbl_district>(city, row)};
    case Microdistrict: return {MapView::m_cstrLayNameEstate, MapObjectOfRow<tbl_larial>(city, row)};
    case Place: return {MapView::m_cstrLayNameTerritory, MapObjectOfRow<tbl_territory>(city, row)};
    case Street: return {MapView::m_cstrLayNameStreet, FirstInIndex<idx_street_to_map>(tables, row)};
    case Building:
        return {MapView::m_cstrLayNameHouse,
                FindTable<tbl_address_elem>(city) ? queries.address_query()->map_oid(row) : 0};
    case Sight: return FeatureOfSight(city, row);
    case Stop:
    case RailwayStation: return FeatureOfStation(city, object);
    case Road: return {city.GetDataFile().get_options().rnprj, FirstInIndex<idx_road_name_to_map>(tables, row)};
    }
    return {};
}

} // namespace

std::wstring GetMapObjectFullName(City& city, MapObj object) {
    BaseQueryCache& queries = city.GetQueryCache();
    const std::uint32_t row = object.row;
    switch (object.kind) {
    case Settlement: return NameOfRow<tbl_city>(city, row);
    case District: return FindTable<tbl_district>(city) ? queries.district_query()->get(row).full_name() : L"";
    case Microdistrict: return NameOfRow<tbl_larial>(city, row);
    case Place: return NameOfRow<tbl_territory>(city, row);
    case Street: return FindTable<tbl_street>(city) ? queries.street_query()->get(row).full_name() : L"";
    case Building: return NameOfBuilding(city, row);
    case Sight: return NameOfRow<tbl_sight>(city, row);
    case Stop:
    case RailwayStation: return NameOfStation(city, row);
    case Road: return NameOfRow<tbl_road_name>(city, row);
    }
    return {};
}

std::wstring GetMapObjectKindTitle(City& city, MapObj object) {
    const std::wstring type = TypeOf(city, object);
    return type.empty() ? LoadStringResource(kKindTitles.at(static_cast<int>(object.kind) - 1)) : type;
}

MapObjKind GetStationKind(City& city, std::uint32_t station) {
    const bool isRailway = FindTable<tbl_ctr_station>(city) &&
                           city.GetQueryCache().station_name_query()->type(station) == kRailwayStationType;
    return isRailway ? RailwayStation : Stop;
}

const jqMap::GeoObject* FindMapObjGeometry(City& city, MapObj object) {
    const Feature feature = ResolveFeature(city, object);
    jqMap::IJQMapLayer* layer = feature.object ? city.GetMapProject().GetLayerByName(feature.layer, false) : nullptr;
    return layer ? layer->GetObject(feature.object) : nullptr;
}

void ShowMapObj(MapObjectInfoActions& actions, MapObj object, bool openCallout) {
    constexpr bool kFocusMap = true;
    switch (object.kind) {
    case Settlement: actions.ShowCity(object.row, kFocusMap, openCallout); break;
    case District: actions.ShowDistrict(object.row, kFocusMap, openCallout); break;
    case Microdistrict: actions.ShowMicrodistrict(object.row, kFocusMap, openCallout); break;
    case Place: actions.ShowPlace(object.row, kFocusMap, openCallout); break;
    case Street: actions.ShowStreets(object.row, kFocusMap, openCallout); break;
    case Building: actions.ShowHouse(object.row, kFocusMap, openCallout); break;
    case Sight: actions.ShowSight(object.row, kFocusMap, openCallout); break;
    case Stop:
    case RailwayStation: actions.ShowStation(object.row, openCallout); break;
    case Road: actions.ShowRoadByName(object.row, kFocusMap, openCallout); break;
    }
}
