#include "search/structural/SearchWorkerImpl.h"

#include "search/structural/TableSearch.h"

#include <algorithm>
#include <map>

namespace UniSearch::Structural::Impl {

std::vector<SearchHit> SearchWorkerImpl::Search(std::wstring_view text, const SearchQueryOptions& options,
                                                int minScore) {
    std::vector<SearchHit> hits;
    const std::vector<Wordings> readings = ReadingsOf(text, m_stopWords, m_stemmer);
    for (const Wordings& wordings : readings) {
        Tables withoutHits = SearchTables(AllTables(), wordings, options, hits);
        if (options.lenient && hits.empty())
            continue;
        if (options.lenient)
            AddHitsOfShortWords(std::move(withoutHits), wordings, options, hits);
        break;
    }
    if (options.lenient && hits.empty() && !readings.empty())
        AddRubricsWithin(readings.front(), options, hits);
    std::erase_if(hits, [&](const SearchHit& hit) { return hit.score.matchScore < minScore; });
    return hits;
}

SearchWorkerImpl::Tables SearchWorkerImpl::AllTables() const {
    Tables tables;
    for (const LinkedTable& table : m_scheme)
        tables.push_back(&table);
    return tables;
}

SearchWorkerImpl::Tables SearchWorkerImpl::SearchTables(Tables tables, const Wordings& wordings,
                                                        const SearchQueryOptions& options,
                                                        std::vector<SearchHit>& hits) {
    for (const Reading& reading : wordings) {
        std::map<const Dictionary::WordList*, Query> queries;
        std::erase_if(tables, [&](const LinkedTable* table) {
            if (reading.onlyRubrics && !table->holdsRubrics)
                return false;
            const Dictionary::WordList& words = table->unit->GetWords();
            const auto query = queries.try_emplace(&words, reading, words, options.wordForms ? &m_stemmer : nullptr);
            return SearchTable(*table, query.first->second, options, hits);
        });
    }
    return tables;
}

/// That "сад 5" finds a kindergarten must not hide the house in Садовая.
void SearchWorkerImpl::AddHitsOfShortWords(Tables tables, const Wordings& wordings, const SearchQueryOptions& options,
                                           std::vector<SearchHit>& hits) {
    std::erase_if(tables, [](const LinkedTable* table) { return !table->requiredAncestors; });
    Wordings shortened;
    std::ranges::transform(wordings, std::back_inserter(shortened), WithShortWords);
    if (shortened != wordings)
        SearchTables(std::move(tables), shortened, options, hits);
}

void SearchWorkerImpl::AddRubricsWithin(const Wordings& text, const SearchQueryOptions& options,
                                        std::vector<SearchHit>& hits) {
    Tables rubrics = AllTables();
    std::erase_if(rubrics, [](const LinkedTable* table) { return !table->holdsRubrics; });
    const auto search = [&](bool asWholeNames) {
        for (const Reading& wording : text)
            for (const Reading& part : PartsOf(wording, asWholeNames))
                if (hits.empty())
                    SearchTables(rubrics, {part}, options, hits);
    };
    search(true);
    if (std::ranges::none_of(text, HasNumber))
        search(false);
    for (SearchHit& hit : hits)
        hit.isWithinText = true;
}

} // namespace UniSearch::Structural::Impl
