#include "ui/search/items/MainGroupItems.h"

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/Replace.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "core/text/WordList.h"
#include "search/dictionary/Words.h"
#include "strings/EngineText.h"
#include "strings/SearchFieldText.h"
#include "ui/search/groups/TypedCriterion.h"
#include "ui/search/items/NormalisePhone.h"

using VeskCore::ICriteriaSet;

namespace {

/// For a typed text: nothing comes of an empty one.
std::wstring FormatTyped(UINT stringId, std::wstring_view placeholder, std::wstring_view text) {
    return text.empty() ? std::wstring() : FillStringResource(stringId, {{placeholder, text}});
}

/// Each may be the beginning of a word.
bool HasWordsInOrder(std::wstring_view name, std::wstring_view text) {
    using UniSearch::Dictionary::SplitWords;
    const auto typed = SplitWords(text);
    std::size_t found = 0;
    for (const auto& word : SplitWords(name))
        found += found < typed.size() && word.starts_with(typed[found]);
    return found == typed.size();
}

} // namespace

bool FillRowCriterion(ICriteriaSet* criteria, const wchar_t* name, std::uint32_t rowId) {
    if (!criteria || rowId == 0 || Ask(criteria, &ICriteriaSet::get_Exists, name))
        return false;

    Tell(criteria, &ICriteriaSet::put_Criterion, name, VARIANT{.vt = VT_INT, .lVal = static_cast<LONG>(rowId)});
    return true;
}

std::wstring FormatWithName(UINT stringId, std::wstring_view name) {
    return StringResourceWithName(stringId, HtmlEscape(name));
}

std::wstring FormatCriterionText(const PlaceKind& kind, std::wstring_view name) {
    const UINT ownWords = UseOf(kind).ownWords;
    const bool standsAlone = ownWords != 0 && HoldsWordOf(name, ownWords);
    return FormatWithName(standsAlone ? EngineText::kBareCriterion : kind.criterionText, name);
}

std::wstring MainGroupCityItem::GetCaption() const {
    std::wstring type = GetTypeText();
    if (type.empty())
        return MainGroupMapItem::GetCaption();

    type[0] = ToUpperRu(type[0]);
    return FillStringResource(SearchFieldText::kCityTypePrefix, {{L"{city_type}", HtmlEscape(type)}}) +
           MainGroupMapItem::GetCaption();
}

std::wstring MainGroupStationItem::GetCaption() const {
    std::wstring caption = MainGroupMapItem::GetCaption();
    if (GetRowId() != 0)
        ReplaceAll(caption, L"{station_type}", GetCity().GetStations().GetStationTypeName(GetRowId()));
    return caption;
}

bool IsMeantBy(std::wstring_view text, const IPopupCtrlItem& row) {
    if (const auto* item = dynamic_cast<const UniSearchItemBase*>(&row); item && item->IsWithinText())
        return false;
    const auto* firm = dynamic_cast<const UniSearchOrgItemBase*>(&row);
    return !firm || HasWordsInOrder(firm->GetText(), text) ||
           HasWordsInOrder(firm->UniSearchItemBase::GetAliasText(), text);
}

MainGroupPhoneSubStrItem::MainGroupPhoneSubStrItem(std::wstring text)
    : UniSearchFunctionalItemBase(SearchFieldText::kSearchByPhone, std::move(text)) {}

bool MainGroupPhoneSubStrItem::FillCriteria(ICriteriaSet* criteria) const {
    if (!criteria || !IsPhoneLike(GetText()))
        return false;

    Tell(criteria, &ICriteriaSet::put_Criterion, SearchKeywords::searchkwd_phone_, NormalisePhone(GetText()));
    return true;
}

std::wstring MainGroupPhoneSubStrItem::GetCaption() const {
    return kPhoneCriterion.Caption(GetText());
}

std::wstring MainGroupPhoneSubStrItem::GetCriterionText() const {
    return kPhoneCriterion.Description(GetText());
}

bool MainGroupStringItem::FillCriteria(ICriteriaSet* criteria) const {
    if (!criteria || GetText().empty())
        return false;

    Tell(criteria, &ICriteriaSet::put_Criterion, SearchKeywords::searchkwd_name_, GetText());
    return true;
}

std::wstring MainGroupStringItem::GetCaption() const {
    return FormatTyped(SearchFieldText::kOrganisationCaption, L"{name}", GetText());
}

std::wstring MainGroupStringItem::GetCriterionText() const {
    return FormatTyped(EngineText::kOrganisationCriterion, L"{name}", HtmlEscape(GetText()));
}
