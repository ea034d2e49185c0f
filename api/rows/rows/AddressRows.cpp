#include "api/rows/rows/AddressRows.h"

#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/MapTables.h"
#include "api/rows/tables/VeskCOMTableAddress.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"

VeskCOMDataRowCity::VeskCOMDataRowCity(VeskCOMDatabase& database, std::uint32_t index, std::uint32_t key,
                                       const std::wstring& name)
    : m_key(key) {
    Init(database, RowType::kCity, index);
    if (!name.empty())
        SetValue(L"name", name);
}

HRESULT VeskCOMDataRowCity::LookupValue(const std::wstring& name, VARIANT& value) {
    if (name != L"feature")
        return VeskCOMDataRow::LookupValue(name, value);

    // Not stored, since the feature stores this row.
    if (!m_mapObject)
        m_mapObject = m_key ? GetDatabase().GetCity().GetQueryCache().city_query()->map_oid(m_key) : 0;
    if (*m_mapObject == 0)
        return S_FALSE;
    value = RowValue(GetDatabase().FindMapTable(RowType::kMapCity)->GetFeature(*m_mapObject)).Detach();
    return S_OK;
}

bool VeskCOMDataRowCity::LoadValue(const std::wstring& name) {
    VeskCOMDatabase& database = GetDatabase();
    if (name == L"name")
        SetValue(name, m_key ? database.GetCity().GetQueryCache().city_query()->name(m_key)
                             : database.GetCity().GetDataFile().get_header().name);
    else if (name == L"type_name" || name == L"type_name_addr")
        LoadTypeNames();
    else
        return false;
    return true;
}

void VeskCOMDataRowCity::LoadTypeNames() {
    BaseQueryCache& queries = GetDatabase().GetCity().GetQueryCache();
    const std::uint32_t type = m_key ? queries.city_query()->city_type(m_key) : 0;
    auto* types = type ? queries.city_type_query() : nullptr;
    SetValue(L"type_name", types ? types->name(type) : L"");
    SetValue(L"type_name_addr", types ? types->name_abbr(type) : L"");
}

VeskCOMDataRowStreet::VeskCOMDataRowStreet(VeskCOMDatabase& database, std::uint32_t index) {
    Init(database, RowType::kStreet, index);
}

void VeskCOMDataRowStreet::SetRecord(const VeskData::name_in_city& record) {
    if (m_valuesLoaded)
        return;
    SetValue(L"name", record.name);
    VeskCOMTableAddress& table = GetDatabase().GetAddressTable();
    SetValue(L"city", RowValue(table.GetCity(table.CityIndexOfRecord(record.city_row), record.city_name)));
    m_valuesLoaded = true;
}

bool VeskCOMDataRowStreet::LoadValue(const std::wstring& name) {
    if (name == L"name" || name == L"city")
        SetRecord(GetDatabase().GetCity().GetQueryCache().street_query()->get(GetIndex()));
    else if (name == L"feature" && !std::exchange(m_featureLoaded, true))
        LoadFeature();
    else
        return false;
    return true;
}

void VeskCOMDataRowStreet::LoadFeature() {
    VeskCOMDatabase& database = GetDatabase();
    const std::uint32_t object =
        FirstInIndex<VeskData::idx_street_to_map>(database.GetCity().GetDataFile().get_tables(), GetIndex());
    SetValue(L"feature", object ? RowValue(database.FindMapTable(RowType::kMapStreet)->GetFeature(object)) : Variant());
}

VeskCOMDataRowAddress::VeskCOMDataRowAddress(VeskCOMDatabase& database, std::uint32_t index, const wchar_t* number) {
    Init(database, RowType::kAddress, index);
    if (number)
        SetValue(L"number", number);
}

void VeskCOMDataRowAddress::LoadFromRecord(const VeskData::address_record& record) {
    if (m_recordLoaded)
        return;
    SetValue(L"number", record.building);
    SetValue(L"street", RowValue(GetDatabase().GetAddressTable().GetStreetForRecord(record.street)));
    m_recordLoaded = true;
}

bool VeskCOMDataRowAddress::LoadValue(const std::wstring& name) {
    if (name == L"feature")
        return !std::exchange(m_featureLoaded, true) && LoadFeature();
    if (name != L"number" && name != L"street")
        return false;

    const auto record = GetDatabase().GetCity().GetQueryCache().address_query()->get(GetIndex());
    if (record)
        LoadFromRecord(*record);
    return record != nullptr;
}

bool VeskCOMDataRowAddress::LoadFeature() {
    const auto building = FindBuildingOfAddress(GetDatabase().GetCity(), GetIndex());
    if (building)
        SetValue(L"feature", RowValue(GetDatabase().GetMapBuildingTable().GetBuildingWithPoint(*building)));
    return building.has_value();
}
