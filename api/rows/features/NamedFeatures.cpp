#include "api/rows/features/NamedFeatures.h"

#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "app/view/places/PlacesOnMap.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/Stations.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/alias_tables.h"
#include "data/tables/indexes.h"
#include "map/ui/MapView.h"

using namespace VeskData;

namespace {

constexpr std::wstring_view kAliasPrefix = L"alias_";

} // namespace

VeskCOMFeatureMapDistrict::VeskCOMFeatureMapDistrict(VeskCOMDatabase& database, std::uint32_t objectId, int layerId)
    : VeskCOMFeature(database, RowType::kMapDistrict, objectId, layerId) {}

bool VeskCOMFeatureMapDistrict::LoadValue(const std::wstring& name) {
    if ((name != L"name" && name != L"city") || std::exchange(m_loaded, true))
        return false;
    const std::uint32_t row = FirstInIndex<idx_map_to_district>(GetTables(), GetIndex());
    if (row == 0)
        return false;

    const name_in_city district = GetDatabase().GetCity().GetQueryCache().district_query()->get(row);
    SetValue(L"name", district.name);
    SetValue(L"city", CityValue(district.city_row));
    return true;
}

VeskCOMFeatureMapMicrodistrict::VeskCOMFeatureMapMicrodistrict(VeskCOMDatabase& database, std::uint32_t objectId,
                                                               int layerId, const std::wstring& name)
    : VeskCOMFeature(database, RowType::kMapMicrodistrict, objectId, layerId) {
    SetValue(L"name", name);
}

VeskCOMFeatureMapSight::VeskCOMFeatureMapSight(VeskCOMDatabase& database, std::uint32_t objectId, int layerId)
    : VeskCOMFeature(database, RowType::kMapSight, objectId, layerId) {}

bool VeskCOMFeatureMapSight::LoadValue(const std::wstring& name) {
    if ((name != L"name" && name != L"info") || std::exchange(m_loaded, true))
        return false;
    const std::uint32_t row = FirstInIndex<idx_map_to_sight>(GetTables(), GetIndex());
    auto* sights = row ? GetDatabase().GetCity().GetQueryCache().sight_query() : nullptr;
    if (!sights || !sights->seek(row))
        return false;

    SetValue(L"name", sights->name());
    SetValue(L"info", sights->info());
    return true;
}

VeskCOMFeatureMapTerritory::VeskCOMFeatureMapTerritory(VeskCOMDatabase& database, std::wstring_view type,
                                                       const PlaceKind& kind, std::uint32_t objectId, int layerId)
    : VeskCOMFeature(database, type, objectId, layerId), m_kind(kind) {}

bool VeskCOMFeatureMapTerritory::LoadValue(const std::wstring& name) {
    if (name == L"name")
        return !std::exchange(m_nameLoaded, true) && LoadName();
    return name.starts_with(kAliasPrefix) && !std::exchange(m_aliasesLoaded, true) && LoadAliases();
}

bool VeskCOMFeatureMapTerritory::LoadName() {
    const std::uint32_t row = FindRow();
    if (row != 0)
        SetValue(L"name", GetPlaceName(GetDatabase().GetCity(), {&m_kind, row}));
    return row != 0;
}

bool VeskCOMFeatureMapTerritory::LoadAliases() {
    const auto* table = GetTables().get<srv_alias_table_impl>(m_kind.aliases);
    if (!table)
        return false;

    const auto aliases = table->open_query();
    std::size_t count = 0;
    for (bool found = aliases->find(FindRow()); found; found = aliases->next())
        SetListItem(kAliasPrefix, ++count, aliases->alias());
    SetListCount(kAliasPrefix, count);
    return true;
}

std::uint32_t VeskCOMFeatureMapTerritory::FindRow() const {
    const auto* rows = GetTables().get<srv_idx_impl>("map_to_" + std::string(m_kind.table));
    return rows ? rows->first_value(GetIndex()) : 0;
}

bool VeskCOMFeatureStationBase::LoadValue(const std::wstring& name) {
    if (name != L"name" && name != L"tr_type")
        return false;
    Stations& stations = GetDatabase().GetCity().GetStations();
    const std::uint32_t station = stations.FindStationByMapKey(m_layerTag, GetIndex());
    if (station == 0)
        return false;

    SetValue(L"name", stations.GetStationName(station));
    SetValue(L"tr_type", stations.GetStationTypeName(station));
    return true;
}

VeskCOMFeatureMapRailwayStation::VeskCOMFeatureMapRailwayStation(VeskCOMDatabase& database, std::uint32_t objectId,
                                                                 int layerId)
    : VeskCOMFeatureStationBase(database, RowType::kMapRailwayStation, objectId, layerId,
                                MapView::m_cstrLayNameRailwayStation) {}

VeskCOMFeatureMapStationBay::VeskCOMFeatureMapStationBay(VeskCOMDatabase& database, std::uint32_t objectId, int layerId)
    : VeskCOMFeatureStationBase(database, RowType::kMapStationBay, objectId, layerId, MapView::m_cstrLayNameStop) {}
