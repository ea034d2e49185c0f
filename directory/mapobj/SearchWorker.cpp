#include "directory/mapobj/SearchWorker.h"

#include "api/util/ApiCall.h"
#include "api/util/values/CriteriaSet.h"
#include "api/util/values/SearchKeywords.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/Exceptions.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "directory/mapobj/MapObjFilters.h"
#include "search/dictionary/DictionaryTable.h"

#include <unordered_set>

using namespace VeskCore;
using Hit = UniSearch::Interpreter::TranslatedSearchResult;
using Hits = UniSearch::Interpreter::TranslatedSearchResults;

namespace {

constexpr const char* kInvalidCriteria = "Invalid search criteria";

std::uint32_t RequireNumber(std::uint32_t number) {
    if (number == 0)
        throw Tesvil::exception(kInvalidCriteria);
    return number;
}

// Of PlaceUse::size.
constexpr int kLargestAlongLine = 3;
constexpr int kLargestAroundPoint = 5;

/// The largest kinds that are searched for within a bound.
int LargestWithin(const PlaceUse& bound) {
    switch (bound.extent) {
    case PlaceExtent::Area: return bound.size - 1;
    case PlaceExtent::Line: return kLargestAlongLine;
    default: return kLargestAroundPoint;
    }
}

std::vector<std::string> KeysWithin(const PlaceKind* bound) {
    std::vector<std::string> keys;
    for (const PlaceKind& kind : PlaceKinds())
        if (kind.isPlace && (!bound || UseOf(kind).size <= LargestWithin(UseOf(*bound))))
            keys.push_back(MakeResultKindKey(kind.table));
    return keys;
}

PlaceOfKind ObjectOf(const Hit& hit) {
    return {FindPlaceKind(hit.GetTable()->GetKey()), hit.GetRowId()};
}

Hits Search(City& city, const std::vector<std::string>& keys, const std::wstring& text) {
    return CreateUniSearchClient(city.GetUniSearchData(), keys, true)->Search(text);
}

bool IsRubric(const Hit& hit) {
    return ObjectOf(hit).kind->IsOf<VeskData::tbl_rub3>();
}

/// Whether the text is the address of a house, which the city may lack.
bool HaveAddress(const Hits& hits) {
    if (hits.empty())
        return false;
    const Hit& first = hits.front();
    const bool isHouse = ObjectOf(first).kind->IsOf<VeskData::tbl_address_elem>();
    return first.GetHit().lacksHouse || (isHouse && !first.IsFoundBySynonym());
}

/// Leaves those that are on the map and pass, in their order.
void FilterHits(City& city, const FilterBase& filter, Hits& hits) {
    // A building is found once for each of its addresses.
    std::unordered_set<std::uint32_t> buildings;
    const auto isRepeated = [&](PlaceOfKind object) {
        return object.kind->IsOf<VeskData::tbl_address_elem>() &&
               !buildings.insert(city.GetQueryCache().address_query()->map_oid(object.row)).second;
    };
    std::erase_if(hits, [&](const Hit& hit) {
        const PlaceOfKind object = ObjectOf(hit);
        const jqMap::GeoObject* geometry = isRepeated(object) ? nullptr : FindMapObjGeometry(city, object);
        return !geometry || !filter.Accepts(*geometry);
    });
}

/// Of the houses that an address may mean. All those of a town are left for the choice.
void KeepBestHouses(Hits& hits) {
    if (hits.empty() || hits.front().GetHit().lacksHouse)
        return;
    const UniSearch::ScoreRecord best = hits.front().GetHit().score;
    std::erase_if(hits, [&](const Hit& hit) { return hit.GetHit().score != best; });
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

/// A building may come as its object on the map, all else comes as its row.
std::optional<PlaceOfKind> SearchWorker::ParseCriteria() const {
    if (const auto building = ReadNumber(SearchKeywords::searchkwd_addr_map_id_)) {
        const auto& tables = m_city.GetDataFile().get_tables();
        return PlaceOfKind{&GetPlaceKind(VeskData::tbl_address_elem::part_name()),
                           RequireNumber(FirstInIndex<VeskData::idx_map_to_addrelem>(tables, *building))};
    }
    for (const PlaceKind& kind : PlaceKinds())
        if (kind.isPlace)
            if (const auto row = ReadNumber(UseOf(kind).criterion))
                return PlaceOfKind{&kind, *row};
    return std::nullopt;
}

std::optional<std::uint32_t> SearchWorker::ReadNumber(const wchar_t* criterion) const {
    if (!Ask(m_criteria, &IDirectoryCriteriaHelper::get_Exists, criterion))
        return std::nullopt;
    return RequireNumber(Ask(m_criteria, &IDirectoryCriteriaHelper::get_Criterion, criterion).As(VT_UI4).ulVal);
}

std::vector<MapObjRecord> SearchWorker::SearchName() const {
    const auto filter = m_bound ? MakeMapObjFilter(m_city, *m_bound) : std::make_unique<MapFilter>();
    if (!filter)
        return {};

    // The user has finished the address: "1" is no longer the beginning of "10". Other words may be cut short.
    std::vector<std::string> keys = KeysWithin(m_bound ? m_bound->kind : nullptr);
    keys.push_back(MakeResultKindKey(VeskData::tbl_rub3::part_name()));
    Hits hits = Search(m_city, keys, m_name + L' ');
    const bool isBesideRubric = std::erase_if(hits, IsRubric) != 0;
    const bool isAddress = HaveAddress(hits);
    if (!isAddress) {
        keys.pop_back();
        hits = Search(m_city, keys, m_name);
    }

    FilterHits(m_city, *filter, hits);
    if (isAddress)
        KeepBestHouses(hits);
    std::vector<MapObjRecord> records;
    for (const Hit& hit : hits) {
        const bool isNamed = hit.GetHit().isSure && !hit.GetHit().lacksHouse;
        records.push_back({ObjectOf(hit), hit.GetDescription(), !isNamed, isAddress && isBesideRubric});
    }
    return records;
}
