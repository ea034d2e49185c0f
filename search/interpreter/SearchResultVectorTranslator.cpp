#include "search/interpreter/SearchResultVectorTranslator.h"

namespace UniSearch::Interpreter {

void SearchResultVectorTranslator::RegisterTable(const Dictionary::DictionaryTable* table,
                                                 std::shared_ptr<ITableTranslator> translator) {
    m_translators[table] = std::move(translator);
}

TranslatedSearchResults SearchResultVectorTranslator::Translate(const std::vector<SearchHit>& hits) const {
    TranslatedSearchResults results;
    results.reserve(hits.size());
    for (const SearchHit& hit : hits)
        if (const auto found = m_translators.find(hit.table); found != m_translators.end())
            results.emplace_back(hit, found->second);
    return results;
}

} // namespace UniSearch::Interpreter
