#include "ui/search/rubrics/Rubrics.h"

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "api/util/values/SearchKeywords.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/text/Characters.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "platform/windows/Messages.h"
#include "platform/windows/WindowIcons.h"
#include "strings/SearchFieldText.h"

void SetRubricatorIcon(HWND window) {
    constexpr int kIcon = 323;
    SendMessageW(window, WM_SETICON, ICON_SMALL, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kIcon)));
}

void SetRubricCriterion(VeskCore::ICriteriaSet& criteria, std::uint32_t rubric) {
    Tell(&criteria, &VeskCore::ICriteriaSet::put_Criterion, std::wstring(SearchKeywords::searchkwd_rub_id_),
         Variant(VARIANT{.vt = VT_INT, .intVal = static_cast<int>(rubric)}));
}

std::shared_ptr<UniSearchClientCustomized> CreateRubricSearchClient(City& city) {
    return CreateUniSearchClient(city.GetUniSearchData(), {MakeResultKindKey("rub3")}, true);
}

std::wstring FormatRubricText(City& city, std::uint32_t rubric, UINT textId, bool escape) {
    const std::wstring name(TrimmedLeft(city.GetQueryCache().rub3_query_name()->get(rubric)));
    return name.empty() ? name : StringResourceWithName(textId, escape ? HtmlEscape(name) : name);
}

std::wstring FormatRubricCaption(City& city, std::uint32_t rubric) {
    return FormatRubricText(city, rubric, SearchFieldText::kRubricCaption, false);
}
