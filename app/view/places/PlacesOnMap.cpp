#include "app/view/places/PlacesOnMap.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "city/Stations.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "map/engine/project/JQMapProjectImpl.h"

using namespace VeskData;

namespace {

PlaceOnMap OneObject(std::string_view layer, std::uint32_t mapObject) {
    return {std::string(layer), mapObject == 0 ? std::vector<std::uint32_t>() : std::vector{mapObject}};
}

template <class Index>
PlaceOnMap ObjectsOfIndex(City& city, std::string_view layer, std::uint32_t row) {
    const Index* index = city.GetDataFile().get_tables().get<Index>();
    const auto mapObjects = index && row != 0 ? index->lookup(row) : nullptr;
    return {std::string(layer), mapObjects ? std::move(*mapObjects) : std::vector<std::uint32_t>()};
}

PlaceOnMap FindSight(City& city, PlaceOfKind sight) {
    auto* sights = city.GetQueryCache().sight_query();
    if (!sights || !sights->seek(sight.row))
        return {};
    if (const std::uint32_t building = sights->map_oid_bld())
        return OneObject(UseOf(GetPlaceKind(tbl_address_elem::part_name())).layer, building);
    return OneObject(UseOf(*sight.kind).layer, sights->map_oid());
}

PlaceOnMap FindStation(City& city, std::uint32_t station) {
    const auto stops = city.GetStations().GetStopObjectsOfStation(station);
    const jqMap::IJQMapLayer* layer =
        stops.empty() ? nullptr : city.GetNamedLayers().GetLayer(stops.front().layerNumber);
    return layer ? OneObject(layer->GetCode(), stops.front().mapObject) : PlaceOnMap();
}

} // namespace

const jqMap::GeoObject* PlaceOnMap::GetGeometry(City& city) const {
    jqMap::IJQMapLayer* found = objects.empty() ? nullptr : city.GetMapProject().GetLayerByName(layer, false);
    return found ? found->GetObject(objects.front()) : nullptr;
}

PlaceOnMap FindPlaceOnMap(City& city, PlaceOfKind place) {
    const PlaceKind& kind = *place.kind;
    const std::string_view layer = UseOf(kind).layer;
    if (kind.IsOf<tbl_street>())
        return ObjectsOfIndex<idx_street_to_map>(city, layer, place.row);
    if (kind.IsOf<tbl_road_name>())
        return ObjectsOfIndex<idx_road_name_to_map>(city, city.GetDataFile().get_options().rnprj, place.row);
    if (kind.IsOf<tbl_sight>())
        return FindSight(city, place);
    if (kind.IsOf<tbl_ctr_station>())
        return FindStation(city, place.row);

    const table_set& tables = city.GetDataFile().get_tables();
    if (kind.IsOf<tbl_address_elem>() && tables.get<tbl_address_elem>())
        return OneObject(layer, city.GetQueryCache().address_map_query()->get(place.row));

    const auto* table = tables.get<srv_map_dictionary_impl>(kind.table);
    return OneObject(layer, table ? table->map_oid(place.row) : 0);
}

std::wstring GetPlaceName(City& city, PlaceOfKind place) {
    const auto* table = city.GetDataFile().get_tables().get<srv_map_dictionary_impl>(place.kind->table);
    if (!table)
        return {};
    return place.kind->titleForm == TitleForm::Place ? place_name_query(*table).get(place.row).full_name()
                                                     : table->get_name(place.row);
}
