#include "directory/mapobj/MapObjRecord.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "search/interpreter/TableTranslators.h"

using namespace VeskData;

namespace {

template <class Table>
const Table* FindTable(City& city) {
    return city.GetDataFile().get_tables().get<Table>();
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
    return record ? UniSearch::Interpreter::AddressTitle(record->street.full_name(), record->building) : std::wstring();
}

std::wstring NameOfStation(City& city, std::uint32_t station) {
    if (!FindTable<tbl_ctr_station>(city))
        return {};
    const name_in_city& name = city.GetQueryCache().station_name_query()->full_name(station);
    return name.city_name.empty() ? name.name : name.name + L" (" + name.city_name + L")";
}

std::wstring TypeOf(City& city, PlaceOfKind object) {
    BaseQueryCache& queries = city.GetQueryCache();
    if (object.kind->IsOf<tbl_ctr_station>())
        return city.GetStations().GetStationTypeName(object.row);
    if (object.kind->IsOf<tbl_sight>() && queries.sight_type_query())
        return queries.sight_type_query()->get(object.row);
    if (object.kind->IsOf<tbl_city>() && FindTable<tbl_city>(city) && queries.city_type_query())
        return queries.city_type_query()->name(queries.city_query()->city_type(object.row));
    return {};
}

} // namespace

std::wstring GetMapObjectFullName(City& city, PlaceOfKind object) {
    const PlaceKind& kind = *object.kind;
    if (kind.IsOf<tbl_address_elem>())
        return NameOfBuilding(city, object.row);
    if (kind.IsOf<tbl_ctr_station>())
        return NameOfStation(city, object.row);
    return GetPlaceName(city, object);
}

std::wstring GetMapObjectKindTitle(City& city, PlaceOfKind object) {
    const std::wstring type = TypeOf(city, object);
    return type.empty() ? LoadStringResource(object.kind->title) : type;
}

const jqMap::GeoObject* FindMapObjGeometry(City& city, PlaceOfKind object) {
    // Where a sight stands is told more closely by its own point than by its building.
    auto* sights = object.kind->IsOf<tbl_sight>() ? city.GetQueryCache().sight_query() : nullptr;
    if (sights && sights->seek(object.row) && sights->map_oid() != 0)
        return PlaceOnMap{std::string(UseOf(*object.kind).layer), {sights->map_oid()}}.GetGeometry(city);
    return FindPlaceOnMap(city, object).GetGeometry(city);
}
