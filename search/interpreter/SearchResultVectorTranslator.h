#pragma once

#include "search/interpreter/TranslatedSearchResult.h"

#include <map>
#include <memory>
#include <vector>

namespace UniSearch::Interpreter {

class SearchResultVectorTranslator {
public:
    void RegisterTable(const Dictionary::DictionaryTable* table, std::shared_ptr<ITableTranslator> translator);

    /// One result for each hit whose table has a translator, in the order of the hits. No row is read yet.
    TranslatedSearchResults Translate(const std::vector<SearchHit>& hits) const;

private:
    std::map<const Dictionary::DictionaryTable*, std::shared_ptr<ITableTranslator>> m_translators;
};

} // namespace UniSearch::Interpreter
