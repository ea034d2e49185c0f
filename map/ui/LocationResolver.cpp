#include "map/ui/LocationResolver.h"

#include "api/map/JQWrpPluginLayer.h"
#include "api/rows/Features.h"
#include "api/rows/NamedValues.h"
#include "api/rows/RowTypes.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/places/PlaceUses.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/MapGeography.h"
#include "city/Stations.h"
#include "core/text/Escaping.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ObjectsNear.h"
#include "map/ui/MapView.h"
#include "map/ui/actions/RowValues.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/view/PointedThing.h"
#include "strings/EngineText.h"

#include <map>

using namespace jqMap;
using namespace VeskCore;
using namespace VeskData;

namespace {

constexpr double kNearbyMetres = 200;
constexpr double kOnRoadMetres = 25;
constexpr double kInAreaMetres = 5;

constexpr tagGeoPoint kNoPoint{kNoCoordinate, kNoCoordinate};

int Radius(BaseViewThreadContext& context, double metres) {
    return ToCoordinate(MetresToMapUnits(context.GetCity().GetMapProject(), metres));
}

std::wstring Suffix(const std::wstring& kind) {
    return kind.empty() ? std::wstring() : L" - " + kind;
}

std::wstring StationSuffix(const std::wstring& typeName) {
    return Suffix(typeName.empty() ? LoadStringResource(EngineText::kStop) : typeName);
}

std::wstring TextOfCity(IDataRow& area, const wchar_t* name) {
    const ComPtr<IDataRow> city = CityOf(area);
    return city ? TextValueOf(*city.Get(), name) : std::wstring();
}

std::wstring GetRowKindSuffix(IDataRow& row) {
    const std::wstring type = Ask(&row, &IDataRow::get_Type);
    if (type == RowType::kMapDistrict)
        return Suffix(LoadStringResource(EngineText::kDistrict));
    if (type == RowType::kMapMicrodistrict)
        return Suffix(LoadStringResource(EngineText::kMicrodistrict));
    if (LayerOfStopType(type))
        return StationSuffix(TextValueOf(row, L"tr_type"));
    if (type == RowType::kMapCity)
        return Suffix(TextOfCity(row, L"type_name"));
    return {};
}

/// The name of the road that an object of the layer of streets is, in a city whose roads lie in that layer; else empty.
std::wstring RoadNameOfObject(vesk_data_file& file, std::uint32_t mapObject) {
    const table_set& tables = file.get_tables();
    const auto* roads = tables.get<tbl_road_name>();
    const std::uint32_t row = FirstInIndex<idx_map_to_road_name>(tables, mapObject);
    return roads && row != 0 && file.get_options().rnprj == MapView::m_cstrLayNameStreet ? roads->get_name(row)
                                                                                         : std::wstring();
}

bool HasStreetName(vesk_data_file& file, std::uint32_t mapObject) {
    const auto* streets = file.get_tables().get<tbl_street>();
    return streets &&
           (!streets->street_name_of_map_object(mapObject).name.empty() || !RoadNameOfObject(file, mapObject).empty());
}

bool IsComplete(const LocationRecord& record) {
    return record.HasPoint() && record.feature && record.stationId != 0 && record.HasTexts();
}

/// True when the source had something that the record lacked.
bool TakeMissing(LocationRecord& record, const LocationRecord& source) {
    const bool point = !record.HasPoint() && source.HasPoint();
    const bool feature = !record.feature && source.feature;
    const bool station = record.stationId == 0 && source.stationId != 0;
    const bool texts = !record.HasTexts() && !source.name.empty();

    if (point)
        std::tie(record.x, record.y) = std::tie(source.x, source.y);
    if (feature)
        record.feature = source.feature;
    if (station)
        record.stationId = source.stationId;
    if (texts)
        std::tie(record.name, record.title) = std::tie(source.name, source.title);
    return point || feature || station || texts;
}

LocationRecord RecordAt(tagGeoPoint point) {
    LocationRecord record;
    record.x = point.x;
    record.y = point.y;
    return record;
}

/// What is drawn there; nothing without a map window.
PointedThing FindThing(BaseViewThreadContext& context, tagGeoPoint point) {
    return context.GetFrame() ? context.GetMapView().GetView().FindThingAt(point) : PointedThing();
}

/// A street, an area or a line is no place, but a point on it is.
bool IsPlace(const GeoObject& object, const IJQMapLayer& layer) {
    const auto part = std::ranges::find_if_not(object.GetParts(), &GeoComplex::IsEmpty);
    return layer.GetCode() == MapView::m_cstrLayNameHouse ||
           (part != object.GetParts().end() && part->GetType() == kPartPoints);
}

LocationHit FindCity(City& city, tagGeoPoint point) {
    IJQMapLayer* cities = city.GetMapProject().GetLayerByName(MapView::m_cstrLayNameCity, false);
    const auto found = cities ? FindObjectsNear(*cities, point, 0) : std::vector<ObjectNear>();
    return found.empty() ? LocationHit{} : LocationHit{found.front().objectId, cities->GetId(), 0};
}

} // namespace

LocationRecord LocationResolver::ResolveAtPoint(tagGeoPoint point, Mode mode) {
    if (mode == Mode::Identify)
        return RecordOf(point, FindMeant(FindThing(m_context, point)));

    LocationRecord record;
    if (mode == Mode::NearestNamed)
        record = RecordOf(point, FindNearestNamed(point));
    if (record.name.empty() && mode != Mode::Area)
        record = RecordOf(point, FindNearest(point, MapView::m_cstrLayNameStreet, Radius(m_context, kNearbyMetres)));
    if (record.name.empty())
        record = RecordOf(point, FindArea(point));

    if (record.name.empty()) {
        record = RecordAt(point);
        record.name = record.title = m_context.GetCity().GetGeography().FormatLocationCoordinates(point);
    }
    return record;
}

/// The object itself; of a logo the building in which its firm is.
LocationHit LocationResolver::FindMeant(const PointedThing& thing) {
    JQMapProjectImpl& project = m_context.GetCity().GetMapProject();
    IJQMapLayer* layer = thing.object ? project.GetLayerById(thing.object->layerId) : nullptr;
    if (!layer)
        return {};
    const IJQMapLayer& shown = RepresentativeLayer(*layer);
    if (shown.GetCode() != MapView::m_cstrLayNameLogo && shown.GetCode() != MapView::m_cstrLayNameLogoAllRubrics)
        return {thing.object->objectId, shown.GetId(), 0};
    const GeoObject* logo = layer->GetObject(thing.object->objectId);
    return logo ? FindNearest(ObjectRepresentativePoint(*logo), MapView::m_cstrLayNameHouse,
                              Radius(m_context, kInAreaMetres))
                : LocationHit();
}

LocationRecord LocationResolver::ResolvePointed(tagGeoPoint point) {
    const PointedThing thing = FindThing(m_context, point);
    const LocationHit hit = FindMeant(thing);
    IJQMapLayer* layer = m_context.GetCity().GetMapProject().GetLayerById(hit.layerId);
    const GeoObject* object = layer ? layer->GetObject(hit.objectId) : nullptr;
    if (!object || !IsPlace(*object, *layer))
        return RecordAt(point);

    // A roof lies apart from its ground. A logo or a mark may lie anywhere.
    tagGeoPoint place = ObjectRepresentativePoint(*object);
    if (thing.layer && RepresentativeLayer(*thing.layer).GetId() == layer->GetId())
        object->DistanceToPoint(point, kToArea, &place);
    const LocationRecord record = RecordOf(place, hit);
    return record.name.empty() ? RecordAt(point) : record;
}

LocationRecord LocationResolver::ResolveOnRoad(tagGeoPoint point) {
    const LocationHit street = FindNearest(point, MapView::m_cstrLayNameStreet, Radius(m_context, kOnRoadMetres));
    const LocationRecord record = RecordOf(point, street);
    return record.name.empty() ? ResolveAtPoint(point, Mode::NearestNamed) : record;
}

LocationRecord LocationResolver::DescribeObject(IFeature& object, tagGeoPoint point) {
    LocationRecord record = RecordAt(point);
    if (!record.HasPoint()) {
        const ComPtr<IMapPoint> centre = Ask(&object, &IFeature::get_CenterPoint);
        record = RecordAt(centre ? VeskUtil::ReadMapPoint(centre) : kNoPoint);
    }

    record.feature = &object;
    record.name = record.title = NameOfPluginShape(object);
    // That of a plug-in may have no row.
    if (const ComPtr<IDataRow> row = QueryAs<IDataRow>(&object)) {
        record.stationId = StationOfRow(m_context.GetCity().GetStations(), &object);
        if (record.name.empty()) {
            record.name = DescribeRow(*row.Get());
            record.title = record.name + GetRowKindSuffix(*row.Get());
        }
    }
    return record;
}

/// Empty for an object of the city's own.
std::wstring LocationResolver::NameOfPluginShape(IFeature& shape) {
    const auto own = QueryAs<IVeskCOMFeatureInternal>(&shape);
    auto* layer = own ? m_context.GetCity().GetMapProject().GetLayerById(own->GetLayerId()) : nullptr;
    auto* pluginLayer = dynamic_cast<JQWrpPluginLayer*>(layer);
    return pluginLayer ? pluginLayer->GetShapeName(own->GetObjectId()) : std::wstring();
}

LocationRecord LocationResolver::MakeLocation(std::uint32_t stationId) {
    LocationRecord record = RecordAt(m_context.GetCity().GetStations().GetStationCentre(stationId));
    record.stationId = stationId;
    record.name = HtmlUnescape(m_context.GetCity().GetStations().GetStationName(stationId));
    record.title = record.name + StationSuffix(m_context.GetCity().GetStations().GetStationTypeName(stationId));
    return record;
}

std::vector<std::wstring> LocationResolver::TellApart(const std::vector<std::wstring>& readings,
                                                      const std::function<tagGeoPoint(std::size_t)>& pointOf) {
    std::vector<std::wstring> surroundings(readings.size());
    for (const char* layerName :
         {MapView::m_cstrLayNameStreet, MapView::m_cstrLayNameAdm, MapView::m_cstrLayNameHouse}) {
        std::map<std::wstring, std::vector<std::size_t>> alike;
        for (std::size_t index = 0; index < readings.size(); ++index)
            alike[readings[index] + L'\n' + surroundings[index]].push_back(index);

        for (const auto& [reading, group] : alike) {
            if (group.size() == 1)
                continue;
            std::vector<std::wstring> names;
            for (const std::size_t index : group)
                names.push_back(FindAnotherName(pointOf(index), reading, layerName));
            if (std::ranges::count(names, names.front()) == std::ssize(names))
                continue;
            for (std::size_t number = 0; number < group.size(); ++number) {
                std::wstring& text = surroundings[group[number]];
                text += (text.empty() || names[number].empty() ? L"" : L", ") + names[number];
            }
        }
    }
    return surroundings;
}

bool LocationResolver::Complete(LocationRecord& record) {
    bool added = false;
    if (!IsComplete(record) && record.stationId != 0)
        added |= TakeMissing(record, MakeLocation(record.stationId));
    if (!IsComplete(record) && record.feature)
        added |= TakeMissing(record, DescribeObject(*record.feature.Get(), kNoPoint));
    if (!IsComplete(record) && record.HasPoint())
        added |= TakeMissing(record, ResolveAtPoint(record.GetPoint(), Mode::NearestNamed));
    return added;
}

LocationHit LocationResolver::FindNearest(tagGeoPoint point, std::string_view layerName, int radius) {
    IJQMapLayer* layer = m_context.GetCity().GetMapProject().GetLayerByName(layerName, false);
    if (!layer)
        return {};

    for (const auto& [objectId, distance] : FindObjectsNear(*layer, point, radius))
        if (const LocationHit hit{objectId, layer->GetId(), distance}; !OwnNameOf(point, hit, layerName).empty())
            return hit;
    return {};
}

std::wstring LocationResolver::DescribeRow(IDataRow& row) {
    const std::wstring type = Ask(&row, &IDataRow::get_Type);
    if (type == RowType::kMapCity)
        return TextOfCity(row, L"name");
    if (type == RowType::kMapBuilding)
        return PlainAddressOfBuilding(m_context.GetCity().GetDataFile().get_tables(), Ask(&row, &IDataRow::get_Index));
    if (!FindRowValue(type, L"name")) // that of a plug-in
        return {};

    const std::wstring name = TextValueOf(row, L"name");
    return name.empty() && type == RowType::kMapStreet
               ? RoadNameOfObject(m_context.GetCity().GetDataFile(), Ask(&row, &IDataRow::get_Index))
               : name;
}

LocationRecord LocationResolver::RecordOf(tagGeoPoint point, const LocationHit& hit) {
    const ComPtr<IFeature> object =
        hit ? CreateMapFeature(m_context.GetCOMDatabase(), hit.layerId, hit.objectId) : nullptr;
    return object ? DescribeObject(*object.Get(), point) : LocationRecord();
}

std::wstring LocationResolver::OwnNameOf(tagGeoPoint point, const LocationHit& hit, std::string_view layerName) {
    const bool isNameless =
        layerName == MapView::m_cstrLayNameStreet && !HasStreetName(m_context.GetCity().GetDataFile(), hit.objectId);
    return isNameless ? std::wstring() : RecordOf(point, hit).name;
}

LocationHit LocationResolver::FindNearestNamed(tagGeoPoint point) {
    const int radius = Radius(m_context, kNearbyMetres);
    LocationHit nearest;
    bool isHouse = false;
    // Of those that are equally near, the house comes last.
    for (const std::string_view layerName : LayersOfPoints()) {
        if (const LocationHit hit = FindNearest(point, layerName, radius); hit && hit.distance <= nearest.distance) {
            nearest = hit;
            isHouse = layerName == MapView::m_cstrLayNameHouse;
        }
    }
    if (!isHouse)
        return nearest;

    const LocationHit street = FindNearest(point, MapView::m_cstrLayNameStreet, radius);
    return nearest.distance < street.distance || IsHouseOnStreet(nearest, street) ? nearest : street;
}

/// The nearest that doesn't stand in the reading: at a stop on a street, the street that crosses it.
std::wstring LocationResolver::FindAnotherName(tagGeoPoint point, const std::wstring& reading,
                                               std::string_view layerName) {
    IJQMapLayer* layer = m_context.GetCity().GetMapProject().GetLayerByName(layerName, false);
    if (!layer || point == kNoPoint)
        return {};

    const std::wstring known = ToLowerRu(reading);
    for (const auto& [objectId, distance] : FindObjectsNear(*layer, point, Radius(m_context, kNearbyMetres))) {
        const std::wstring name = OwnNameOf(point, {objectId, layer->GetId(), distance}, layerName);
        if (!name.empty() && known.find(ToLowerRu(name)) == known.npos)
            return name;
    }
    return {};
}

LocationHit LocationResolver::FindArea(tagGeoPoint point) {
    for (const char* layerName : {MapView::m_cstrLayNameEstate, MapView::m_cstrLayNameAdm})
        if (const LocationHit area = FindNearest(point, layerName, Radius(m_context, kInAreaMetres)))
            return area;
    return FindCity(m_context.GetCity(), point);
}

bool LocationResolver::IsHouseOnStreet(const LocationHit& house, const LocationHit& street) {
    const table_set& tables = m_context.GetCity().GetDataFile().get_tables();
    const auto* addresses = tables.get<tbl_address_elem>();
    const auto* streetIndex = tables.get<idx_map_to_street>();
    if (!addresses || !streetIndex)
        return false;

    const std::vector<address_record> ofHouse = addresses->find_addresses(house.objectId);
    const auto streets = streetIndex->lookup(street.objectId);
    return !ofHouse.empty() && streets && std::ranges::count(*streets, ofHouse.front().street.row) != 0;
}
