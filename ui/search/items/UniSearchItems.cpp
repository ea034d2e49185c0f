#include "ui/search/items/UniSearchItems.h"

#include "api/rows/VeskCOMDatabase.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/Exceptions.h"
#include "core/text/Characters.h"
#include "core/text/FilledText.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/MapView.h"
#include "platform/drawing/Text.h"

namespace {

constexpr std::wstring_view kTextPlaceholder = L"{text}";

using ShowOperation = void (MapObjectInfoActions::*)(std::uint32_t row, bool focus, bool callout);

/// The keyboard stays where it is, and no callout opens.
UniSearchItemBase::RowCallback ShowBy(MapObjectInfoActions& actions, ShowOperation show) {
    return [&actions, show](std::uint32_t row) { (actions.*show)(row, false, false); };
}

template <class Table>
std::uint32_t FindMapObject(City& city, std::uint32_t row) {
    const Table* table = city.GetDataFile().get_tables().get<Table>();
    return table ? table->map_oid(row) : 0;
}

jqMap::tagGeoPoint PointOf(City& city, const char* layerName, std::uint32_t mapObject) {
    jqMap::IJQMapLayer* layer = city.GetMapProject().GetLayerByName(layerName, false);
    const jqMap::GeoObject* object = layer ? layer->GetObject(mapObject) : nullptr;
    return object ? jqMap::ObjectRepresentativePoint(*object)
                  : jqMap::tagGeoPoint{jqMap::kNoCoordinate, jqMap::kNoCoordinate};
}

} // namespace

UniSearchItemBase::UniSearchItemBase(const SearchResult& result, RowCallback activate, RowCallback select)
    : m_result(result), m_activate(std::move(activate)), m_select(std::move(select)) {}

std::wstring UniSearchItemBase::GetText() const {
    return m_result.GetTitle();
}

std::wstring UniSearchItemBase::GetTypeText() const {
    const std::wstring type = ToLowerRu(m_result.GetDescription());
    return type.empty() || m_surroundings.empty() ? type + m_surroundings : type + L", " + m_surroundings;
}

std::wstring UniSearchItemBase::GetAliasText() const {
    return m_result.GetSynonym();
}

void UniSearchItemBase::OnSelect() {
    if (m_select)
        m_select(GetRowId());
}

void UniSearchItemBase::OnActivate() {
    if (m_activate)
        m_activate(GetRowId());
}

// Places

UniSearchCityItemBase::UniSearchCityItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                             const SearchResult& result)
    : UniSearchItemBase(result, ShowBy(actions, &MapObjectInfoActions::ShowCity)),
      m_mapObject(database.GetCity().GetQueryCache().city_query()->map_oid(GetRowId())) {
    if (m_mapObject == 0)
        throw std::invalid_argument("search exclude city without map_oid");
}

UniSearchHouseItemBase::UniSearchHouseItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                               const SearchResult& result)
    : UniSearchItemBase(result, ShowBy(actions, &MapObjectInfoActions::ShowHouse)),
      m_mapObject(database.GetCity().GetQueryCache().address_map_query()->get(GetRowId())) {}

void UniSearchHouseItemBase::RequireOnMap() const {
    if (m_mapObject == 0)
        throw Tesvil::exception("address is not exists in current map");
}

UniSearchStreetItemBase::UniSearchStreetItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                                 const SearchResult& result)
    : UniSearchItemBase(result, ShowBy(actions, &MapObjectInfoActions::ShowStreets)), m_city(database.GetCity()) {}

std::uint32_t UniSearchStreetItemBase::GetFirstMapObject() const {
    const auto* index = m_city.GetDataFile().get_tables().get<VeskData::idx_street_to_map>();
    if (!index)
        return 0;

    auto objects = index->make_cursor();
    return objects.seek(GetRowId()) ? objects.value : 0;
}

jqMap::tagGeoPoint UniSearchStreetItemBase::FindPoint() const {
    return PointOf(m_city, MapView::m_cstrLayNameStreet, GetFirstMapObject());
}

void UniSearchStreetItemBase::RequireOnMap() const {
    if (!m_city.GetQueryCache().street_query()->is_map(GetRowId()))
        throw Tesvil::exception("street is not exists in current map");
}

UniSearchSightItemBase::UniSearchSightItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                               const SearchResult& result)
    : UniSearchItemBase(result, ShowBy(actions, &MapObjectInfoActions::ShowSight)), m_city(database.GetCity()) {
    if (auto* sight = m_city.GetQueryCache().sight_query(); sight && sight->seek(GetRowId())) {
        m_mapObject = sight->map_oid();
        m_building = sight->map_oid_bld();
    }
}

jqMap::tagGeoPoint UniSearchSightItemBase::FindPoint() const {
    return PointOf(m_city, HasBuilding() ? MapView::m_cstrLayNameHouse : MapView::m_cstrLayNameSight, GetMapObject());
}

UniSearchMapItemBase::UniSearchMapItemBase(City& city, const SearchResult& result, RowCallback activate,
                                           MapObjectFinder findMapObject)
    : UniSearchItemBase(result, std::move(activate)), m_city(city), m_findMapObject(findMapObject) {}

std::uint32_t UniSearchMapItemBase::GetMapObject() const {
    return m_findMapObject(m_city, GetRowId());
}

UniSearchDistrictItemBase::UniSearchDistrictItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                                     const SearchResult& result)
    : UniSearchMapItemBase(database.GetCity(), result, ShowBy(actions, &MapObjectInfoActions::ShowDistrict),
                           FindMapObject<VeskData::tbl_district>) {}

UniSearchLarialItemBase::UniSearchLarialItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                                 const SearchResult& result)
    : UniSearchMapItemBase(database.GetCity(), result, ShowBy(actions, &MapObjectInfoActions::ShowMicrodistrict),
                           FindMapObject<VeskData::tbl_larial>) {}

UniSearchTerritoryItemBase::UniSearchTerritoryItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                                       const SearchResult& result)
    : UniSearchMapItemBase(database.GetCity(), result, ShowBy(actions, &MapObjectInfoActions::ShowPlace),
                           FindMapObject<VeskData::tbl_territory>) {}

UniSearchRoadNameItemBase::UniSearchRoadNameItemBase(VeskCOMDatabase&, MapObjectInfoActions& actions,
                                                     const SearchResult& result)
    : UniSearchItemBase(result, ShowBy(actions, &MapObjectInfoActions::ShowRoadByName)) {}

UniSearchStationItemBase::UniSearchStationItemBase(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                                   const SearchResult& result)
    : UniSearchItemBase(result, [&actions](std::uint32_t row) { actions.ShowStation(row, false); }),
      m_city(database.GetCity()) {}

jqMap::tagGeoPoint UniSearchStationItemBase::FindPoint() const {
    return m_city.GetStations().GetStationCentre(GetRowId());
}

UniSearchTrRouteItemBase::UniSearchTrRouteItemBase(VeskCOMDatabase&, MapObjectInfoActions& actions,
                                                   const SearchResult& result)
    : UniSearchItemBase(result, ShowBy(actions, &MapObjectInfoActions::ShowTransportRoute)) {}

std::wstring UniSearchRubItemBase::GetText() const {
    return std::wstring(TrimmedLeft(UniSearchItemBase::GetText()));
}

// The typed text

SIZE UniSearchFunctionalItemBase::MeasureContent(HDC dc) const {
    return MeasureText(dc, FillStringResource(m_stringId, {{kTextPlaceholder, m_text}}));
}

void UniSearchFunctionalItemBase::Draw(HDC dc, const RECT& rect, bool highlighted, bool hotOnly) {
    RECT line = DrawBackground(dc, rect, highlighted, hotOnly);
    const PopupCtrlColors::Texts& colours = GetTextColors(highlighted);
    const std::wstring pattern = LoadStringResource(m_stringId);
    const std::size_t placeholder = pattern.find(kTextPlaceholder);

    DrawNext(dc, line, pattern.substr(0, placeholder), colours.templateText, DT_VCENTER);
    if (placeholder == std::wstring::npos)
        return;
    DrawNext(dc, line, m_text, colours.text, DT_VCENTER);
    DrawNext(dc, line, pattern.substr(placeholder + kTextPlaceholder.size()), colours.templateText, DT_VCENTER);
}
