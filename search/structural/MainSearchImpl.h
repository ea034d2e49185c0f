#pragma once

#include "search/dictionary/Words.h"
#include "search/structural/IMainSearch.h"
#include "search/structural/LinkedTable.h"

#include <map>

namespace UniSearch::Structural::Impl {

class MainSearchImpl final : public IMainSearch {
public:
    using Unit = std::shared_ptr<const Dictionary::Binary::Impl::DictionaryUnit>;

    void AddTables(Unit unit) override;
    void SetHouses(Table table, WrittenAddresses written) override { m_houses[table] = std::move(written); }
    void SetTableValue(Table table, int row) override { m_values[table] = row; }
    void RemoveTableValue(Table table) override { m_values.erase(table); }
    void SetStopWords(StopWordSet words) override;
    std::shared_ptr<ISearchWorker> CreateSearchWorker(const TableSet& tables) const override;

private:
    LinkedTable Link(Table table) const;

    std::map<Table, Unit> m_units;
    std::map<Table, WrittenAddresses> m_houses;
    std::map<Table, int> m_values;
    std::set<Dictionary::Word> m_stopWords;
};

} // namespace UniSearch::Structural::Impl
