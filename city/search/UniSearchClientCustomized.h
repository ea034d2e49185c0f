#pragma once

#include "city/search/UniSearchContext.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Searches a fixed set of tables of one city, and keeps their context alive.
class UniSearchClientCustomized {
public:
    using Results = UniSearch::Interpreter::TranslatedSearchResults;

    UniSearchClientCustomized(std::shared_ptr<UniSearchContext> context, const UniSearch::TableSet& tables,
                              bool wordForms);

    /// The hits of a text, the best first and without the weak ones.
    Results Search(std::wstring_view text);
    /// The same with only the best 100 of each table: quick enough for every keystroke.
    Results SearchWithTableLimit(std::wstring_view text);

    const std::shared_ptr<UniSearchContext>& GetContext() const { return m_context; }

private:
    Results Search(std::wstring_view text, int tableLimit);
    Results SearchTyped(std::wstring_view text, int tableLimit);

    std::shared_ptr<UniSearchContext> m_context;
    std::shared_ptr<UniSearch::ISearchWorker> m_worker;
    bool m_wordForms;
};

/// A client over those tables of the keys (MakeResultKindKey) that the city has. With `wordForms`, other forms of a
/// typed word match too. Throws Tesvil::exception "no suitable tables".
std::shared_ptr<UniSearchClientCustomized> CreateUniSearchClient(const UniSearchData& data,
                                                                 const std::vector<std::string>& keys, bool wordForms);

/// Drops from sorted hits those below 90 when the best is above that, else those below 55.
void CutWeakHits(UniSearchClientCustomized::Results& results);
