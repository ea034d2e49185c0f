#include "search/structural/SearchWorkerImpl.h"

#include "search/dictionary/DictionaryUnit.h"
#include "search/structural/TableSearch.h"

namespace UniSearch::Structural::Impl {

SearchWorkerImpl::SearchWorkerImpl(std::shared_ptr<const Dictionary::Binary::Impl::DictionaryUnit> unit,
                                   std::vector<LinkedTable> scheme, std::set<Dictionary::Word> stopWords)
    : m_unit(std::move(unit)), m_scheme(std::move(scheme)), m_stopWords(std::move(stopWords)) {}

std::vector<SearchHit> SearchWorkerImpl::Search(std::wstring_view text, const SearchQueryOptions& options,
                                                int minScore) {
    std::vector<SearchHit> hits;
    for (const Reading& reading : ReadingsOf(text, m_stopWords)) {
        const Query query = MakeQuery(reading, options);
        std::vector<const LinkedTable*> withoutHits;
        for (const LinkedTable& table : m_scheme)
            if (!SearchTable(table, query, options, hits))
                withoutHits.push_back(&table);
        if (options.lenient && hits.empty())
            continue;
        if (options.lenient)
            AddHitsOfShortWords(withoutHits, reading, options, hits);
        break;
    }
    std::erase_if(hits, [&](const SearchHit& hit) { return hit.score.matchScore < minScore; });
    return hits;
}

Query SearchWorkerImpl::MakeQuery(const Reading& reading, const SearchQueryOptions& options) {
    return {reading, m_unit->GetWords(), options.wordForms ? &m_stemmer : nullptr};
}

/// That "сад 5" finds a kindergarten must not hide the house in Садовая.
void SearchWorkerImpl::AddHitsOfShortWords(const std::vector<const LinkedTable*>& tables, const Reading& reading,
                                           const SearchQueryOptions& options, std::vector<SearchHit>& hits) {
    const Reading shortened = WithShortWords(reading);
    for (const LinkedTable* table : tables)
        if (table->requiredAncestors && shortened != reading)
            SearchTable(*table, MakeQuery(shortened, options), options, hits);
}

} // namespace UniSearch::Structural::Impl
