#include "directory/org/query/TextHits.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"

namespace {

constexpr std::size_t kMostRubrics = 15;

/// One table at a time: among several, the strong hits of one would have the others' cut as weak.
UniSearchClientCustomized::Results Search(BaseViewThreadContext& context, std::string_view table,
                                          const std::wstring& text) {
    return CreateUniSearchClient(context.GetCity().GetUniSearchData(), {MakeResultKindKey(table)}, true)->Search(text);
}

} // namespace

TextScores FindOrgsByText(BaseViewThreadContext& context, const std::wstring& text) {
    TextScores scores;
    for (const auto& hit : Search(context, "org", text))
        scores.emplace(hit.GetRowId(), hit.GetMatchScore());
    return scores;
}

std::vector<FoundRubric> FindRubricsByText(BaseViewThreadContext& context, const std::wstring& text) {
    std::vector<FoundRubric> rubrics;
    for (const auto& hit : Search(context, "rub3", text)) {
        if (rubrics.size() == kMostRubrics)
            break;
        rubrics.push_back({hit.GetRowId(), hit.GetSynonym()});
    }
    return rubrics;
}
