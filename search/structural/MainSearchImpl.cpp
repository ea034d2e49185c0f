#include "search/structural/MainSearchImpl.h"

#include "search/dictionary/DictionaryUnit.h"
#include "search/structural/Reading.h"
#include "search/structural/Respelling.h"
#include "search/structural/SearchWorkerImpl.h"

#include <algorithm>
#include <stdexcept>

namespace UniSearch::Structural::Impl {
namespace {

/// Nearly all stops are of one type, so "лётчика о" would find each in a street of a pilot.
constexpr std::string_view kStationTypes = "inf:ctr_station_type";
constexpr std::string_view kTowns = "inf:city";
constexpr std::string_view kStreets = "inf:street";
constexpr std::string_view kTerritories = "inf:territory";

std::u16string_view PlaceWordFor(std::string_view table) {
    return table == kTowns ? u"город" : table == kStops ? u"станция" : u"";
}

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
    std::vector<LinkedTable> scheme;
    for (const Table table : tables)
        scheme.push_back(Link(table));
    return std::make_shared<SearchWorkerImpl>(std::move(scheme), m_stopWords);
}

LinkedTable MainSearchImpl::Link(Table table) const {
    if (!m_units.contains(table))
        throw std::invalid_argument("table is not of a known dictionary");
    LinkedTable linked{
        .unit = m_units.at(table), .place = PlaceWordFor(table->GetKey()), .holdsRubrics = table->GetKey() == kRubrics};
    for (const std::u16string_view word : kPlaceWords)
        linked.placeWords.push_back(linked.unit->GetWords().Find(word));
    if (table->GetKey() == kStreets)
        linked.honour = linked.unit->GetWords().Find(kHonour);
    if (linked.holdsRubrics)
        linked.conjunction = linked.unit->GetWords().Find(u"и");
    if (m_houses.contains(table))
        linked.written = m_houses.at(table);
    for (; table && linked.levels.size() < kMaxLevels; table = table->GetParent())
        linked.levels.push_back({table, m_values.contains(table) ? static_cast<std::uint32_t>(m_values.at(table)) : 0,
                                 table->GetKey() == kStationTypes});
    // "Ясный, мкр. Южный"
    if (linked.At(0).GetKey() == kNeighbourhoods || linked.At(0).GetKey() == kTerritories)
        for (const auto& [town, row] : m_values)
            if (town->GetKey() == kTowns)
                linked.levels.push_back({town, static_cast<std::uint32_t>(row)});
    return linked;
}

} // namespace UniSearch::Structural::Impl
