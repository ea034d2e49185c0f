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
#include "search/PlaceKinds.h"

using namespace VeskCore;

namespace {

using MapTable = std::unique_ptr<VeskCOMTableMapBase>;

template <class Table>
MapTable MakeMapTable(VeskCOMDatabase& database) {
    return std::make_unique<Table>(database);
}

struct LayerTable {
    std::string_view tag;
    std::wstring_view type;
    MapTable (*make)(VeskCOMDatabase&);
};

constexpr LayerTable kLayerTables[] = {
    {MapView::m_cstrLayNameHouse, RowType::kMapBuilding, MakeMapTable<VeskCOMTableMapBuilding>},
    {MapView::m_cstrLayNameCity, RowType::kMapCity, MakeMapTable<VeskCOMTableMapCity>},
    {MapView::m_cstrLayNameAdm, RowType::kMapDistrict, MakeMapTable<VeskCOMTableMapDistrict>},
    {MapView::m_cstrLayNameEstate, RowType::kMapMicrodistrict, MakeMapTable<VeskCOMTableMapMicrodistrict>},
    {MapView::m_cstrLayNameStreet, RowType::kMapStreet, MakeMapTable<VeskCOMTableMapStreet>},
    {MapView::m_cstrLayNameStop, RowType::kMapStationBay, MakeMapTable<VeskCOMTableMapStationBay>},
    {MapView::m_cstrLayNameSight, RowType::kMapSight, MakeMapTable<VeskCOMTableMapSight>},
    {MapView::m_cstrLayNameRailwayStation, RowType::kMapRailwayStation, MakeMapTable<VeskCOMTableMapRailwayStation>},
};

constexpr std::wstring_view kMapTypePrefix = L"vesk_map_";

/// Whether the kind is on the map, but has no table above.
bool IsPlain(const PlaceKind& kind) {
    const std::string_view layer = UseOf(kind).layer;
    return !layer.empty() && std::ranges::count(kLayerTables, layer, &LayerTable::tag) == 0;
}

} // namespace

const PlaceKind* FindPlainPlaces(std::wstring_view rowType) {
    if (!rowType.starts_with(kMapTypePrefix))
        return nullptr;
    const auto isMeant = [table = rowType.substr(kMapTypePrefix.size())](const PlaceKind& kind) {
        return std::ranges::equal(table, kind.table) && IsPlain(kind);
    };
    const auto found = std::ranges::find_if(PlaceKinds(), isMeant);
    return found == PlaceKinds().end() ? nullptr : &*found;
}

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
    for (const PlaceKind& kind : PlaceKinds())
        if (UseOf(kind).layer == layerTag && IsPlain(kind))
            return GetTable(std::wstring(kMapTypePrefix).append(kind.table.begin(), kind.table.end()));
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
    return static_cast<VeskCOMTableMapBuilding&>(*FindMapTable(RowType::kMapBuilding));
}

VeskCOMTableMapBase* VeskCOMDatabase::FindMapTable(std::wstring_view type) {
    if (const auto known = m_mapTables.find(type); known != m_mapTables.end())
        return known->second.get();
    const auto* layer = std::ranges::find(kLayerTables, type, &LayerTable::type);
    const PlaceKind* places = FindPlainPlaces(type);
    if (layer == std::end(kLayerTables) && !places)
        return nullptr;
    MapTable table = places ? std::make_unique<VeskCOMTableMapTerritory>(*this, type, *places) : layer->make(*this);
    return m_mapTables.emplace(type, std::move(table)).first->second.get();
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

    VeskCOMTableMapBase* features = FindMapTable(type);
    return features ? rows(features->RecordCount(), [features](std::uint32_t n) { return features->GetFeature(n); })
                    : nullptr;
}
