#include "directory/org/query/Vicinities.h"

#include "city/City.h"
#include "city/NamedLayerList.h"
#include "city/Stations.h"
#include "data/tables/places/tbl_street.h"
#include "data/tables/transport/tbl_ctr_station.h"
#include "directory/SpatialFilters.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"

namespace {

using Area = std::unique_ptr<VeskData::i_filter_spatial>;

constexpr double kAlongMetres = 50;
constexpr double kAroundMetres = 500;

/// Gathers map objects into one shape.
class Gathering {
public:
    explicit Gathering(City& city) : m_map(city.GetMapProject()) {}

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

Area MakeVicinity(City& city, PlaceOfKind place) {
    Gathering shape(city);
    if (place.kind->IsOf<VeskData::tbl_ctr_station>()) {
        for (const auto& stop : city.GetStations().GetStopObjectsOfStation(place.row))
            shape.Add(city.GetNamedLayers().GetLayer(stop.layerNumber), stop.mapObject);
    } else {
        PlaceOnMap found = FindPlaceOnMap(city, place);
        if (place.kind->IsOf<VeskData::tbl_street>() && !found.objects.empty())
            found.objects.resize(1);
        for (const std::uint32_t mapObject : found.objects)
            shape.Add(city.GetMapProject().GetLayerByName(found.layer), mapObject);
    }
    return shape.MakeVicinity(UseOf(*place.kind).extent == PlaceExtent::Line ? kAlongMetres : kAroundMetres);
}
