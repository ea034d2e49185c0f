#include "directory/org/query/Vicinities.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "city/Stations.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "directory/SpatialFilters.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"

namespace {

using Area = std::unique_ptr<VeskData::i_filter_spatial>;

constexpr double kAlongMetres = 50;
constexpr double kAroundMetres = 500;

/// Gathers map objects into one shape.
class Place {
public:
    explicit Place(City& city) : m_map(city.GetMapProject()) {}

    void Add(std::string_view layerTag, std::uint32_t mapObject) { Add(m_map.GetLayerByName(layerTag), mapObject); }

    void Add(jqMap::IJQMapLayer* layer, std::uint32_t mapObject) {
        const jqMap::GeoObject* object = layer && mapObject != 0 ? layer->GetObject(mapObject) : nullptr;
        if (!object)
            return;
        for (const jqMap::GeoComplex& part : object->GetParts())
            m_shape.AddPart(part);
    }

    Area MakeVicinity(double metres) const {
        const double metresPerUnit = m_map.GetUnitFactor();
        return m_shape.IsEmpty() ? nullptr
                                 : MakeVicinityFilter(m_shape, metresPerUnit > 0 ? metres / metresPerUnit : metres);
    }

private:
    jqMap::JQMapProjectImpl& m_map;
    jqMap::GeoObject m_shape;
};

} // namespace

Area MakeStreetVicinity(City& city, std::uint32_t street) {
    Place place(city);
    if (const auto* index = city.GetDataFile().get_tables().get<VeskData::idx_street_to_map>())
        place.Add(MapView::m_cstrLayNameStreet, index->first_value(street));
    return place.MakeVicinity(kAlongMetres);
}

Area MakeRoadVicinity(City& city, std::uint32_t roadName) {
    VeskData::vesk_data_file& data = city.GetDataFile();
    const auto* index = data.get_tables().get<VeskData::idx_road_name_to_map>();
    const auto mapObjects = index ? index->lookup(roadName) : nullptr;
    if (!mapObjects)
        return nullptr;

    Place place(city);
    for (const std::uint32_t mapObject : *mapObjects)
        place.Add(data.get_options().rnprj, mapObject);
    return place.MakeVicinity(kAlongMetres);
}

Area MakeSightVicinity(City& city, std::uint32_t sight) {
    auto* sights = city.GetQueryCache().sight_query();
    if (!sights || !sights->seek(sight))
        return nullptr;

    Place place(city);
    if (const std::uint32_t building = sights->map_oid_bld())
        place.Add(MapView::m_cstrLayNameHouse, building);
    else
        place.Add(MapView::m_cstrLayNameSight, sights->map_oid());
    return place.MakeVicinity(kAroundMetres);
}

Area MakeStationVicinity(City& city, std::uint32_t station) {
    Place place(city);
    for (const auto& stop : city.GetStations().GetStopObjectsOfStation(station))
        place.Add(city.GetNamedLayers().GetLayer(stop.layerNumber), stop.mapObject);
    return place.MakeVicinity(kAroundMetres);
}
