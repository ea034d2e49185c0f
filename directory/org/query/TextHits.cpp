#include "directory/org/query/TextHits.h"

#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"

namespace {

constexpr std::size_t kMostRubrics = 15;

/// One table at a time: among several, the strong hits of one would have the others' cut as weak.
UniSearchClientCustomized::Results Search(City& city, std::string_view table, const std::wstring& text) {
    return CreateUniSearchClient(city.GetUniSearchData(), {MakeResultKindKey(table)}, true)->Search(text);
}

} // namespace

TextScores FindOrgsByText(City& city, const std::wstring& text) {
    TextScores scores;
    for (const auto& hit : Search(city, "org", text))
        scores.emplace(hit.GetRowId(), hit.GetMatchScore());
    return scores;
}

std::vector<FoundRubric> FindRubricsByText(City& city, const std::wstring& text) {
    std::vector<FoundRubric> rubrics;
    for (const auto& hit : Search(city, "rub3", text)) {
        if (rubrics.size() == kMostRubrics)
            break;
        rubrics.push_back({hit.GetRowId(), hit.GetSynonym()});
    }
    return rubrics;
}
