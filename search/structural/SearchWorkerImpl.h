#pragma once

#include "search/dictionary/Words.h"
#include "search/structural/IMainSearch.h"
#include "search/structural/LinkedTable.h"
#include "search/structural/Query.h"

namespace UniSearch::Structural::Impl {

class SearchWorkerImpl final : public ISearchWorker {
public:
    SearchWorkerImpl(std::shared_ptr<const Dictionary::Binary::Impl::DictionaryUnit> unit,
                     std::vector<LinkedTable> scheme, std::set<Dictionary::Word> stopWords);

    std::vector<SearchHit> Search(std::wstring_view text, const SearchQueryOptions& options, int minScore) override;

private:
    Query MakeQuery(const Reading& reading, const SearchQueryOptions& options);
    void AddHitsOfShortWords(const std::vector<const LinkedTable*>& tables, const Reading& reading,
                             const SearchQueryOptions& options, std::vector<SearchHit>& hits);

    std::shared_ptr<const Dictionary::Binary::Impl::DictionaryUnit> m_unit;
    std::vector<LinkedTable> m_scheme;
    std::set<Dictionary::Word> m_stopWords;
    Dictionary::Stemmer m_stemmer;
};

} // namespace UniSearch::Structural::Impl
