#include "directory/mapobj/SearchWorker.h"

#include "api/util/ApiCall.h"
#include "api/util/values/CriteriaSet.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/search/ResultKinds.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/Exceptions.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "directory/SearchKeywords.h"
#include "directory/mapobj/MapObjFilters.h"
#include "search/dictionary/DictionaryTable.h"

#include <unordered_set>

using namespace VeskCore;
using enum MapObjKind;
using Hit = UniSearch::Interpreter::TranslatedSearchResult;

namespace {

constexpr const char* kInvalidCriteria = "Invalid search criteria";

struct BoundCriterion {
    const wchar_t* name;
    MapObjKind kind;
};

/// The first that is there decides.
constexpr BoundCriterion kBoundCriteria[] = {
    {SearchKeywords::searchkwd_addr_map_id_, Building}, {SearchKeywords::searchkwd_sight_id_, Sight},
    {SearchKeywords::searchkwd_station_id_, Stop},      {SearchKeywords::searchkwd_addr_street_id_, Street},
    {SearchKeywords::searchkwd_territory_id_, Place},   {SearchKeywords::searchkwd_microdistrict_id_, Microdistrict},
    {SearchKeywords::searchkwd_district_id_, District}, {SearchKeywords::searchkwd_city_id_, Settlement},
    {SearchKeywords::searchkwd_road_name_id_, Road},    {SearchKeywords::searchkwd_addr_id_, Building},
};

struct SearchedTable {
    const char* name;
    MapObjKind kind;
};

/// From the largest things to the smallest.
constexpr SearchedTable kTables[] = {
    {"city", Settlement},      {"road_name", Road},        {"district", District},
    {"larial", Microdistrict}, {"territory", Place},       {"street", Street},
    {"ctr_station", Stop},     {"address_elem", Building}, {"sight", Sight},
};

/// The largest kind that is searched for within a bound.
MapObjKind LargestWithin(MapObjKind bound) {
    switch (bound) {
    case Settlement: return District;
    case District: return Microdistrict;
    case Place: return Street;
    case Street:
    case Road: return Stop;
    default: return Place;
    }
}

std::vector<std::string> TableKeysFrom(MapObjKind largest) {
    std::vector<std::string> keys;
    for (auto table = std::ranges::find(kTables, largest, &SearchedTable::kind); table != std::end(kTables); ++table)
        keys.push_back(MakeResultKindKey(table->name));
    return keys;
}

std::optional<MapObj> ObjectOfHit(City& city, const Hit& hit) {
    const auto table = std::ranges::find(kTables, hit.GetTable()->GetKey(),
                                         [](const SearchedTable& entry) { return MakeResultKindKey(entry.name); });
    if (table == std::end(kTables))
        return std::nullopt;
    return MapObj{table->kind == Stop ? GetStationKind(city, hit.GetRowId()) : table->kind, hit.GetRowId()};
}

/// Those that are on the map and pass, in their order.
std::vector<MapObjRecord> FilterHits(City& city, const std::vector<Hit>& hits, const FilterBase& filter) {
    // A building is found once for each of its addresses.
    std::unordered_set<std::uint32_t> buildings;
    const auto isRepeated = [&](MapObj object) {
        return object.kind == Building &&
               !buildings.insert(city.GetQueryCache().address_query()->map_oid(object.row)).second;
    };

    std::vector<MapObjRecord> records;
    for (const Hit& hit : hits) {
        const std::optional<MapObj> object = ObjectOfHit(city, hit);
        const jqMap::GeoObject* geometry = object && !isRepeated(*object) ? FindMapObjGeometry(city, *object) : nullptr;
        if (geometry && filter.Accepts(*geometry))
            records.push_back({*object, hit.GetDescription(), true});
    }
    return records;
}

} // namespace

SearchWorker::SearchWorker(City& city, const ComPtr<ICriteriaSet>& criteria)
    : m_city(city), m_criteria(VeskUtil::CreateDirectoryCriteriaHelper(criteria)) {}

std::vector<MapObjRecord> SearchWorker::Run() {
    if (!CheckCriteria())
        return {};
    if (!m_name.empty())
        return SearchName();
    return {{*m_bound, GetMapObjectKindTitle(m_city, *m_bound), false}};
}

bool SearchWorker::CheckCriteria() {
    if (Ask(m_criteria, &IDirectoryCriteriaHelper::get_Exists, SearchKeywords::searchkwd_name_)) {
        m_name = Ask(m_criteria, &IDirectoryCriteriaHelper::get_Criterion, SearchKeywords::searchkwd_name_).AsText();
        if (m_name.empty())
            throw Tesvil::exception(kInvalidCriteria);
    }
    m_bound = ParseCriteria();
    return Ask(m_criteria, &IDirectoryCriteriaHelper::get_UsedAll) && (m_bound || !m_name.empty());
}

std::optional<MapObj> SearchWorker::ParseCriteria() const {
    for (const auto& [name, kind] : kBoundCriteria)
        if (Ask(m_criteria, &IDirectoryCriteriaHelper::get_Exists, name))
            return ResolveBound(name, kind,
                                Ask(m_criteria, &IDirectoryCriteriaHelper::get_Criterion, name).As(VT_UI4).ulVal);
    return std::nullopt;
}

/// A building may come as its object on the map, all else comes as its row.
MapObj SearchWorker::ResolveBound(std::wstring_view criterion, MapObjKind kind, std::uint32_t number) const {
    if (criterion == SearchKeywords::searchkwd_addr_map_id_)
        number = FirstInIndex<VeskData::idx_map_to_addrelem>(m_city.GetDataFile().get_tables(), number);
    if (number == 0)
        throw Tesvil::exception(kInvalidCriteria);
    return {kind == Stop ? GetStationKind(m_city, number) : kind, number};
}

std::vector<MapObjRecord> SearchWorker::SearchName() const {
    const std::vector<std::string> keys = TableKeysFrom(m_bound ? LargestWithin(m_bound->kind) : Settlement);
    const auto hits = CreateUniSearchClient(m_city.GetUniSearchData(), keys, true)->Search(m_name);
    const auto filter = m_bound ? MakeMapObjFilter(m_city, *m_bound) : std::make_unique<MapFilter>();
    return filter ? FilterHits(m_city, hits, *filter) : std::vector<MapObjRecord>();
}
