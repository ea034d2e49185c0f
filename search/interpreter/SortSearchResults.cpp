#include "search/interpreter/SortSearchResults.h"

#include "search/dictionary/DictionaryTable.h"

#include <algorithm>

namespace UniSearch::Interpreter {
namespace {

struct SortKey {
    int scoreLoss;
    int weight;
    decltype(ScoreRecord().FurtherKeys()) further;
    std::uint32_t place;
    std::uint32_t index;

    auto operator<=>(const SortKey&) const = default;
};

} // namespace

void SortSearchResults(TranslatedSearchResults& sorted, TranslatedSearchResults results, std::wstring_view) {
    std::vector<SortKey> keys;
    keys.reserve(results.size());
    for (const TranslatedSearchResult& result : results)
        keys.push_back({-result.GetMatchScore(), result.GetWeight(), result.GetHit().score.FurtherKeys(),
                        result.GetTable()->PlaceOf(result.GetRowId()), static_cast<std::uint32_t>(keys.size())});
    std::sort(keys.begin(), keys.end());
    sorted.clear();
    sorted.reserve(keys.size());
    for (const SortKey& key : keys)
        sorted.push_back(std::move(results[key.index]));
}

} // namespace UniSearch::Interpreter
