#include "api/rows/VeskCOMDatabase.h"

#include "api/rows/QueryTypes.h"
#include "api/rows/RowTypes.h"
#include "api/rows/queries/AddressQueries.h"
#include "api/rows/queries/VeskCOMQueryMapBuilding.h"
#include "api/rows/queries/VeskCOMQuerySpartial.h"
#include "api/rows/tables/MapTables.h"
#include "api/rows/tables/TableRef.h"
#include "api/rows/tables/VeskCOMTableAddress.h"
#include "api/rows/tables/VeskCOMTableOrg.h"
#include "api/rows/tables/VeskCOMTableRub.h"
#include "api/rows/tables/VeskCOMTableWorkTime.h"
#include "api/util/ApiCall.h"
#include "map/ui/MapView.h"

using namespace VeskCore;

namespace {

struct LayerTable {
    std::string_view tag;
    std::wstring_view type;
    std::function<VeskCOMTableMapBase&(VeskCOMDatabase&)> get;
};

const LayerTable kLayerTables[] = {
    {MapView::m_cstrLayNameHouse, RowType::kMapBuilding, &VeskCOMDatabase::GetMapBuildingTable},
    {MapView::m_cstrLayNameCity, RowType::kMapCity, &VeskCOMDatabase::GetMapCityTable},
    {MapView::m_cstrLayNameAdm, RowType::kMapDistrict, &VeskCOMDatabase::GetMapDistrictTable},
    {MapView::m_cstrLayNameEstate, RowType::kMapMicrodistrict, &VeskCOMDatabase::GetMapMicrodistrictTable},
    {MapView::m_cstrLayNameStreet, RowType::kMapStreet, &VeskCOMDatabase::GetMapStreetTable},
    {MapView::m_cstrLayNameStop, RowType::kMapStationBay, &VeskCOMDatabase::GetMapStationBayTable},
    {MapView::m_cstrLayNameTerritory, RowType::kMapTerritory, &VeskCOMDatabase::GetMapTerritoryTable},
    {MapView::m_cstrLayNameSight, RowType::kMapSight, &VeskCOMDatabase::GetMapSightTable},
    {MapView::m_cstrLayNameRailwayStation, RowType::kMapRailwayStation, &VeskCOMDatabase::GetMapRailwayStationTable},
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

VeskCOMDatabase::VeskCOMDatabase(City& city, std::function<MapView&()> findMap)
    : m_city(city), m_findMap(std::move(findMap)), m_self(std::make_shared<char>(), this) {}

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
    for (const LayerTable& layer : kLayerTables)
        if (layer.tag == layerTag)
            return GetTable(layer.type);
    return nullptr;
}

ComPtr<IQuery> VeskCOMDatabase::CreateQuery(std::wstring_view type) {
    if (type == QueryType::kCity)
        return MakeObject<VeskCOMQueryCity>(*this);
    if (type == QueryType::kStreet)
        return MakeObject<VeskCOMQueryStreet>(*this);
    if (type == QueryType::kAddress)
        return MakeObject<VeskCOMQueryAddress>(*this);
    if (type == QueryType::kSpatial)
        return MakeObject<VeskCOMQuerySpartial>(*this);
    if (type == QueryType::kMapBuilding)
        return MakeObject<VeskCOMQueryMapBuilding>(*this);
    return nullptr;
}

template <class Table, class Base>
Base& VeskCOMDatabase::Make(std::unique_ptr<Base>& table) {
    if (!table)
        table = std::make_unique<Table>(*this);
    return *table;
}

VeskCOMTableRub& VeskCOMDatabase::GetRubTable() {
    return Make<VeskCOMTableRub>(m_rubrics);
}

VeskCOMTableOrg& VeskCOMDatabase::GetOrgTable() {
    return Make<VeskCOMTableOrg>(m_orgs);
}

VeskCOMTableAddress& VeskCOMDatabase::GetAddressTable() {
    return Make<VeskCOMTableAddress>(m_addresses);
}

VeskCOMTableWorkTime& VeskCOMDatabase::GetWorkTimeTable() {
    return Make<VeskCOMTableWorkTime>(m_workTimes);
}

VeskCOMTableMapBuilding& VeskCOMDatabase::GetMapBuildingTable() {
    return Make<VeskCOMTableMapBuilding>(m_mapBuildings);
}

VeskCOMTableMapBase& VeskCOMDatabase::GetMapCityTable() {
    return Make<VeskCOMTableMapCity>(m_mapCities);
}

VeskCOMTableMapBase& VeskCOMDatabase::GetMapDistrictTable() {
    return Make<VeskCOMTableMapDistrict>(m_mapDistricts);
}

VeskCOMTableMapBase& VeskCOMDatabase::GetMapMicrodistrictTable() {
    return Make<VeskCOMTableMapMicrodistrict>(m_mapMicrodistricts);
}

VeskCOMTableMapBase& VeskCOMDatabase::GetMapSightTable() {
    return Make<VeskCOMTableMapSight>(m_mapSights);
}

VeskCOMTableMapBase& VeskCOMDatabase::GetMapStreetTable() {
    return Make<VeskCOMTableMapStreet>(m_mapStreets);
}

VeskCOMTableMapBase& VeskCOMDatabase::GetMapStationBayTable() {
    return Make<VeskCOMTableMapStationBay>(m_mapStationBays);
}

VeskCOMTableMapBase& VeskCOMDatabase::GetMapRailwayStationTable() {
    return Make<VeskCOMTableMapRailwayStation>(m_mapRailwayStations);
}

VeskCOMTableMapBase& VeskCOMDatabase::GetMapTerritoryTable() {
    return Make<VeskCOMTableMapTerritory>(m_mapTerritories);
}

std::unique_ptr<TableRef> VeskCOMDatabase::MakeTableRef(std::wstring_view type) {
    const auto rows = [&](std::uint32_t count, auto... accessors) {
        return std::make_unique<TableRef>(type, count, accessors...);
    };

    if (type == RowType::kRub1)
        return rows(GetRubTable().RubricCount1(), [this](std::uint32_t n) { return m_rubrics->GetRub1(n); });
    if (type == RowType::kRub2)
        return rows(GetRubTable().RubricCount2(), [this](std::uint32_t n) { return m_rubrics->GetRub2(n); });
    if (type == RowType::kRub3)
        return rows(GetRubTable().RubricCount3(), [this](std::uint32_t n) { return m_rubrics->GetRub3(n); });
    if (type == RowType::kOrg)
        return rows(
            GetOrgTable().OrgCount(), [this](std::uint32_t n) { return m_orgs->GetOrg(n); },
            [this](std::uint32_t id) { return m_orgs->GetOrgByStableId(id); });
    if (type == RowType::kCity)
        return rows(GetAddressTable().CityCount(), [this](std::uint32_t n) { return m_addresses->GetCity(n); });
    if (type == RowType::kStreet)
        return rows(GetAddressTable().StreetCount(), [this](std::uint32_t n) { return m_addresses->GetStreet(n); });
    if (type == RowType::kAddress)
        return rows(GetAddressTable().AddressCount(), [this](std::uint32_t n) { return m_addresses->GetAddress(n); });

    const auto layer = std::ranges::find(kLayerTables, type, &LayerTable::type);
    if (layer == std::end(kLayerTables))
        return nullptr;
    VeskCOMTableMapBase& features = layer->get(*this);
    return rows(features.RecordCount(), [&features](std::uint32_t n) { return features.GetFeature(n); });
}
