#include "api/rows/features/PlaceFeatures.h"

#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableAddress.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/ParseUnsigned.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ProjectSchema.h"

using namespace VeskData;

namespace {

constexpr std::wstring_view kAddressPrefix = L"addr_";
constexpr std::wstring_view kAddressCount = L"addr_count";
constexpr std::wstring_view kStreetPrefix = L"street_";
constexpr std::wstring_view kNumberPrefix = L"number_";

/// 0 in a map without buildings.
int BuildingsLayerId(City& city) {
    const auto* layer = city.GetMapProject().GetLayerByName(jqMap::ProjectSchema::kBuildingsLayer, false);
    return layer ? layer->GetId() : 0;
}

} // namespace

std::optional<BuildingPlace> FindBuildingOfAddress(City& city, std::uint32_t address) {
    auto& query = *city.GetQueryCache().address_map_query();
    const std::uint32_t objectId = query.get(address);
    if (objectId == 0)
        return std::nullopt;
    if (!query.has_coordinates())
        return BuildingPlace{objectId, {}};
    return BuildingPlace{objectId, jqMap::tagGeoPoint{query.map_x(), query.map_y()}};
}

VeskCOMFeatureMapBuilding::VeskCOMFeatureMapBuilding(VeskCOMDatabase& database, const BuildingPlace& place)
    : VeskCOMFeature(database, RowType::kMapBuilding, place.objectId, BuildingsLayerId(database.GetCity()),
                     place.point) {}

HRESULT VeskCOMFeatureMapBuilding::LookupValue(const std::wstring& name, VARIANT& value) {
    if (!name.starts_with(kAddressPrefix) || name == kAddressCount)
        return VeskCOMDataRow::LookupValue(name, value);

    // Not stored, since the address's row stores this feature.
    LoadAddresses();
    const std::size_t number = ParseUnsigned(name.substr(kAddressPrefix.size())).value_or(0);
    if (number < 1 || number > m_addresses.size())
        throw std::runtime_error("invalid address index");
    VeskCOMTableAddress& table = GetDatabase().GetAddressTable();
    value = RowValue(table.GetAddressForRecord(m_addresses[number - 1])).Detach();
    return S_OK;
}

bool VeskCOMFeatureMapBuilding::LoadValue(const std::wstring& name) {
    if (name == L"name" || name == L"purpose" || name == L"post_index")
        return !std::exchange(m_recordLoaded, true) && LoadBuildingRecord();
    if (name != kAddressCount && name != L"city" && !name.starts_with(kStreetPrefix) &&
        !name.starts_with(kNumberPrefix))
        return false;
    LoadAddresses();
    return true;
}

bool VeskCOMFeatureMapBuilding::LoadBuildingRecord() {
    const tbl_building* buildings = GetTables().get<tbl_building>();
    if (!buildings)
        return false;
    const building_information building = buildings->building_info(GetIndex());
    SetValue(L"name", building.name);
    SetValue(L"purpose", building.purpose);
    SetValue(L"post_index", building.post_index);
    return true;
}

void VeskCOMFeatureMapBuilding::LoadAddresses() {
    const tbl_address_elem* table = GetTables().get<tbl_address_elem>();
    if (std::exchange(m_addressesLoaded, true) || !table)
        return;

    m_addresses = table->find_addresses(GetIndex());
    SetListCount(kAddressPrefix, m_addresses.size());
    for (std::size_t number = 1; const address_record& address : m_addresses) {
        SetListItem(kStreetPrefix, number, address.street.name);
        SetListItem(kNumberPrefix, number++, address.building);
    }
    if (!m_addresses.empty()) {
        const std::wstring& city = m_addresses.front().street.city_name;
        SetValue(L"city", city.empty() ? GetDatabase().GetCity().GetDataFile().get_header().name : city);
    }
}

VeskCOMFeatureMapCity::VeskCOMFeatureMapCity(VeskCOMDatabase& database, std::uint32_t objectId, int layerId)
    : VeskCOMFeature(database, RowType::kMapCity, objectId, layerId) {}

bool VeskCOMFeatureMapCity::LoadValue(const std::wstring& name) {
    if (name != L"city")
        return false;
    SetValue(name, CityValue(FirstInIndex<idx_map_to_city>(GetTables(), GetIndex())));
    return true;
}

VeskCOMFeatureMapStreet::VeskCOMFeatureMapStreet(VeskCOMDatabase& database, std::uint32_t objectId, int layerId)
    : VeskCOMFeature(database, RowType::kMapStreet, objectId, layerId) {}

HRESULT VeskCOMFeatureMapStreet::LookupValue(const std::wstring& name, VARIANT& value) {
    if (name != L"street")
        return VeskCOMDataRow::LookupValue(name, value);

    // Not stored, since the street's row stores this feature.
    const std::uint32_t street = FirstInIndex<idx_map_to_street>(GetTables(), GetIndex());
    value = RowValue(street ? GetDatabase().GetAddressTable().GetStreet(street) : nullptr).Detach();
    return S_OK;
}

bool VeskCOMFeatureMapStreet::LoadValue(const std::wstring& name) {
    if (name != L"name" || std::exchange(m_nameLoaded, true))
        return false;
    const tbl_street* streets = GetTables().get<tbl_street>();
    const std::wstring text = streets ? streets->street_name_of_map_object(GetIndex()).full_name() : L"";
    if (!text.empty())
        SetValue(name, text);
    return !text.empty();
}
