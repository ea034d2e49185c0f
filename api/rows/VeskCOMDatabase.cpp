#include "api/rows/VeskCOMDatabase.h"

#include "api/rows/RowTypes.h"
#include "api/rows/queries/VeskCOMQueryMapBuilding.h"
#include "api/rows/tables/MapTables.h"
#include "api/rows/tables/TableRef.h"
#include "api/rows/tables/VeskCOMTableAddress.h"
#include "api/util/ApiCall.h"

using namespace VeskCore;

namespace {

constexpr std::pair<std::string_view, std::wstring_view> kTypesOfLayers[] = {
    {VeskCOMTableMapBuilding::kLayerTag, RowType::kMapBuilding},
    {VeskCOMTableMapCity::kLayerTag, RowType::kMapCity},
    {VeskCOMTableMapStreet::kLayerTag, RowType::kMapStreet},
};

} // namespace

class DatabaseCOMObject final : public WrapperCOMBase<VeskCOMDatabase, IDatabase> {
public:
    HRESULT get_Table(BSTR type, ITable** table) override {
        return ApiResult(table, [&] {
            const std::wstring_view name = RequireText(type);
            return FalseIfNull(GetContent().GetTable(name));
        });
    }

    HRESULT CreateQuery(BSTR type, IQuery** query) override {
        const HRESULT result =
            ApiResult(query, [&] { return FalseIfNull(GetContent().CreateQuery(RequireText(type))); });
        return IsAttached() ? result : E_FAIL;
    }
};

// The pointer owns only a token, which lives as long as this object.
VeskCOMDatabase::VeskCOMDatabase(BaseViewThreadContext& context) : m_context(std::make_shared<char>(), &context) {}

VeskCOMDatabase::~VeskCOMDatabase() = default;

ComPtr<IDatabase> VeskCOMDatabase::GetCOMObject() {
    return m_apiObject.GetWrapper();
}

ComPtr<ITable> VeskCOMDatabase::GetTable(std::wstring_view type) {
    if (const auto known = m_tableRefs.find(type); known != m_tableRefs.end())
        return known->second->GetCOMObject();
    auto table = MakeTableRef(type);
    return table ? m_tableRefs.emplace(type, std::move(table)).first->second->GetCOMObject() : nullptr;
}

ComPtr<ITable> VeskCOMDatabase::GetLayerTable(std::string_view layerTag) {
    for (const auto& [tag, type] : kTypesOfLayers)
        if (tag == layerTag)
            return GetTable(type);
    return nullptr;
}

ComPtr<IQuery> VeskCOMDatabase::CreateQuery(std::wstring_view type) {
    if (type == kMapBuildingQuery)
        return MakeObject<VeskCOMQueryMapBuilding>(*m_context);
    return nullptr;
}

template <class Table>
Table& VeskCOMDatabase::Make(std::unique_ptr<Table>& table) {
    if (!table)
        table = std::make_unique<Table>(*m_context);
    return *table;
}

VeskCOMTableAddress& VeskCOMDatabase::GetAddressTable() {
    return Make(m_addresses);
}

VeskCOMTableMapBuilding& VeskCOMDatabase::GetMapBuildingTable() {
    return Make(m_mapBuildings);
}

VeskCOMTableMapCity& VeskCOMDatabase::GetMapCityTable() {
    return Make(m_mapCities);
}

VeskCOMTableMapStreet& VeskCOMDatabase::GetMapStreetTable() {
    return Make(m_mapStreets);
}

std::unique_ptr<TableRef> VeskCOMDatabase::MakeTableRef(std::wstring_view type) {
    const auto rows = [&](std::uint32_t count, TableRef::RowAccessor getRow) {
        return std::make_unique<TableRef>(type, count, std::move(getRow));
    };
    const auto features = [&](VeskCOMTableMapBase& table) {
        return rows(table.RecordCount(), [&table](std::uint32_t number) { return table.GetFeature(number); });
    };

    if (type == RowType::kCity)
        return rows(GetAddressTable().CityCount(), [this](std::uint32_t n) { return m_addresses->GetCity(n); });
    if (type == RowType::kStreet)
        return rows(GetAddressTable().StreetCount(), [this](std::uint32_t n) { return m_addresses->GetStreet(n); });
    if (type == RowType::kAddress)
        return rows(GetAddressTable().AddressCount(), [this](std::uint32_t n) { return m_addresses->GetAddress(n); });
    if (type == RowType::kMapBuilding)
        return features(GetMapBuildingTable());
    if (type == RowType::kMapCity)
        return features(GetMapCityTable());
    if (type == RowType::kMapStreet)
        return features(GetMapStreetTable());
    return nullptr;
}
