#include "map/ui/LocationResolver.h"

#include "api/map/JQWrpPluginLayer.h"
#include "api/rows/Features.h"
#include "api/rows/NamedValues.h"
#include "api/rows/RowTypes.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/MapGeography.h"
#include "city/Stations.h"
#include "core/text/Escaping.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ObjectsNear.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/MapView.h"
#include "map/ui/actions/PlaceNames.h"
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

/// Of objects that are equally near, that of the earlier layer is taken.
constexpr const char* kLayersOfNamedObjects[] = {MapView::m_cstrLayNameSight, MapView::m_cstrLayNameRailwayStation,
                                                 MapView::m_cstrLayNameStop, MapView::m_cstrLayNameHouse};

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

bool IsStreetNameEmpty(vesk_data_file& file, std::uint32_t mapObject) {
    const auto* streets = file.get_tables().get<tbl_street>();
    return !streets ||
           (streets->street_name_of_map_object(mapObject).name.empty() && StreetNameOfObject(file, mapObject).empty());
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
        if (const LocationHit hit{objectId, layer->GetId(), distance}; !ShouldSkip(layerName, hit))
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
               ? StreetNameOfObject(m_context.GetCity().GetDataFile(), Ask(&row, &IDataRow::get_Index))
               : name;
}

LocationRecord LocationResolver::RecordOf(tagGeoPoint point, const LocationHit& hit) {
    const ComPtr<IFeature> object =
        hit ? CreateMapFeature(m_context.GetCOMDatabase(), hit.layerId, hit.objectId) : nullptr;
    return object ? DescribeObject(*object.Get(), point) : LocationRecord();
}

LocationHit LocationResolver::FindNearestNamed(tagGeoPoint point) {
    const int radius = Radius(m_context, kNearbyMetres);
    LocationHit nearest;
    bool isHouse = false;
    for (const std::string_view layerName : kLayersOfNamedObjects) {
        if (const LocationHit hit = FindNearest(point, layerName, radius); hit.distance < nearest.distance) {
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
        const LocationHit hit{objectId, layer->GetId(), distance};
        if (ShouldSkip(layerName, hit))
            continue;
        if (const std::wstring name = RecordOf(point, hit).name; known.find(ToLowerRu(name)) == known.npos)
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

bool LocationResolver::ShouldSkip(std::string_view layerName, const LocationHit& hit) {
    vesk_data_file& file = m_context.GetCity().GetDataFile();
    if (!hit)
        return true;
    if (layerName == MapView::m_cstrLayNameAdm)
        return IsDistrictNameEmpty(&file.get_tables(), hit.objectId);
    if (layerName == MapView::m_cstrLayNameSight)
        return IsSightNameEmpty(&file.get_tables(), hit.objectId);
    if (layerName == MapView::m_cstrLayNameStreet)
        return IsStreetNameEmpty(file, hit.objectId);
    if (layerName == MapView::m_cstrLayNameHouse)
        return PlainAddressOfBuilding(file.get_tables(), hit.objectId).empty();
    if (layerName == MapView::m_cstrLayNameStop || layerName == MapView::m_cstrLayNameRailwayStation)
        return m_context.GetCity()
            .GetStations()
            .GetStationName(m_context.GetCity().GetStations().FindStationByMapKey(layerName, hit.objectId))
            .empty();
    if (layerName != MapView::m_cstrLayNameEstate)
        return true;

    const std::uint32_t microdistrict = m_context.GetMapObjectInfoActions().GetMicrodistrictOfMapObject(hit.objectId);
    return microdistrict == 0 || GetPlaceName(m_context.GetCity(), {&GetPlaceKind("larial"), microdistrict}).empty();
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
