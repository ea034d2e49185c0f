#include "search/structural/MainSearchImpl.h"

#include "search/dictionary/DictionaryUnit.h"
#include "search/structural/SearchWorkerImpl.h"

#include <algorithm>
#include <stdexcept>

namespace UniSearch::Structural::Impl {
namespace {

/// Nearly all stops are of one type, so "лётчика о" would find each in a street of a pilot.
constexpr std::string_view kStationTypes = "inf:ctr_station_type";

} // namespace

void MainSearchImpl::AddTables(Unit unit) {
    Dictionary::TableList tables;
    unit->GetTables(tables);
    for (const Table table : tables)
        m_units[table] = unit;
}

void MainSearchImpl::SetStopWords(StopWordSet words) {
    m_stopWords.clear();
    for (const std::wstring& text : words)
        for (Dictionary::Word& word : Dictionary::SplitWords(text))
            m_stopWords.insert(std::move(word));
}

std::shared_ptr<ISearchWorker> MainSearchImpl::CreateSearchWorker(const TableSet& tables) const {
    Unit unit = UnitOf(tables);
    std::vector<LinkedTable> scheme;
    for (const Table table : tables)
        scheme.push_back(Link(table));
    return std::make_shared<SearchWorkerImpl>(std::move(unit), std::move(scheme), m_stopWords);
}

MainSearchImpl::Unit MainSearchImpl::UnitOf(const TableSet& tables) const {
    std::set<Unit> units;
    for (const Table table : tables)
        units.insert(m_units.contains(table) ? m_units.at(table) : nullptr);
    if (units.size() != 1 || !*units.begin())
        throw std::invalid_argument("tables are not of one dictionary");
    return *units.begin();
}

LinkedTable MainSearchImpl::Link(Table table) const {
    LinkedTable linked;
    if (m_params.contains(table))
        linked.requiredAncestors = m_params.at(table);
    for (; table && linked.levels.size() < kMaxLevels; table = table->GetParent())
        linked.levels.push_back({table, m_values.contains(table) ? static_cast<std::uint32_t>(m_values.at(table)) : 0,
                                 table->GetKey() == kStationTypes});
    return linked;
}

} // namespace UniSearch::Structural::Impl
