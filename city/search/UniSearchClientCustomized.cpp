#include "city/search/UniSearchClientCustomized.h"

#include "core/Exceptions.h"
#include "core/text/Characters.h"
#include "search/interpreter/PutWrittenFirst.h"
#include "search/interpreter/SortSearchResults.h"

#include <algorithm>

namespace {

constexpr int kNoLimit = 0;
constexpr int kSuggestionLimit = 100;
constexpr int kStrongScore = 90;
constexpr int kLeastScore = 55;

bool AnswerWholeText(const UniSearchClientCustomized::Results& results) {
    return !results.empty() && !results.front().GetHit().isWithinText && !results.front().GetHit().lacksHouse;
}

} // namespace

UniSearchClientCustomized::UniSearchClientCustomized(std::shared_ptr<UniSearchContext> context,
                                                     const UniSearch::TableSet& tables, bool wordForms)
    : m_context(std::move(context)), m_worker(m_context->GetMainSearch().CreateSearchWorker(tables)),
      m_wordForms(wordForms) {}

UniSearchClientCustomized::Results UniSearchClientCustomized::Search(std::wstring_view text) {
    return Search(text, kNoLimit);
}

UniSearchClientCustomized::Results UniSearchClientCustomized::SearchWithTableLimit(std::wstring_view text) {
    return Search(text, kSuggestionLimit);
}

UniSearchClientCustomized::Results UniSearchClientCustomized::Search(std::wstring_view text, int tableLimit) {
    const std::wstring typed = AsTyped(text);
    Results results = SearchTyped(typed, tableLimit);
    std::wstring hyphened(text); // many PDFs have soft hyphens for all
    std::ranges::replace(hyphened, L'\u00AD', L'-');
    if (hyphened != text && !AnswerWholeText(results))
        if (Results others = SearchTyped(AsTyped(hyphened), tableLimit); AnswerWholeText(others))
            return others;
    if (results.empty() && typed != text) { // some cities have such signs in their names
        results = SearchTyped(text, tableLimit);
        std::erase_if(results, [](const auto& each) { return AsTyped(each.GetTitle()) == each.GetTitle(); });
    }
    return results;
}

UniSearchClientCustomized::Results UniSearchClientCustomized::SearchTyped(std::wstring_view text, int tableLimit) {
    const auto hits =
        m_worker->Search(text, {.tableLimit = tableLimit, .wordForms = m_wordForms, .isTyped = tableLimit != kNoLimit});
    Results results;
    SortSearchResults(results, m_context->GetResultTranslator().Translate(hits), text);
    CutWeakHits(results);
    PutWrittenFirst(results, text);
    return results;
}

std::shared_ptr<UniSearchClientCustomized> CreateUniSearchClient(const UniSearchData& data,
                                                                 const std::vector<std::string>& keys, bool wordForms) {
    UniSearch::TableSet tables;
    for (const std::string& key : keys)
        if (const UniSearchContext::Table table = data.GetContext()->GetTable(key))
            tables.insert(table);
    if (tables.empty())
        throw Tesvil::exception("no suitable tables");
    return std::make_shared<UniSearchClientCustomized>(data.GetContext(), tables, wordForms);
}

void CutWeakHits(UniSearchClientCustomized::Results& results) {
    if (results.empty())
        return;
    const int least = results.front().GetMatchScore() > kStrongScore ? kStrongScore : kLeastScore;
    const auto isKept = [least](const auto& result) { return result.GetMatchScore() >= least; };
    results.erase(std::ranges::partition_point(results, isKept), results.end());
}
