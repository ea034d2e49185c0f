#include "search/interpreter/PutWrittenFirst.h"

#include "core/text/FilledText.h"
#include "core/text/RussianCase.h"
#include "data/tables/places/tbl_street.h"
#include "search/PlaceKinds.h"
#include "search/address/WrittenNames.h"
#include "search/dictionary/DictionaryTable.h"
#include "search/structural/Scoring.h"
#include "strings/EngineText.h"

#include <algorithm>
#include <ranges>

namespace UniSearch::Interpreter {
namespace {

/// The better first.
enum class Standing {
    Written,
    Short,       ///< "Горная" is the stop, but also short for Горная улица.
    WithoutTown, ///< Or without the postal code that is typed.
    Sure,
    Other
};

bool IsPlace(const TranslatedSearchResult& result) {
    const PlaceKind* kind = FindPlaceKind(result.GetTable()->GetKey());
    return kind && kind->isPlace;
}

bool EndsWithPart(std::wstring_view text, std::wstring_view part) {
    if (text.size() < part.size())
        return false;
    const std::wstring_view before = text.substr(0, text.size() - part.size());
    return (before.empty() || before.ends_with(L", ")) && EqualNoCase(text.substr(before.size()), part);
}

/// "ул. Вербная"
bool IsCriterion(const PlaceKind& kind, const std::wstring& title, const std::wstring& text) {
    return title.size() < text.size() && EqualNoCase(StringResourceWithName(kind.criterionText, title),
                                                     StringResourceWithName(EngineText::kBareCriterion, text));
}

bool IsShortFor(std::wstring_view text, std::wstring street) {
    for (const std::wstring_view type : {L"улица ", L" улица"})
        if (const int place = FindNoCase(street, type); place >= 0)
            return EndsWithPart(street.erase(place, type.size()), text);
    return false;
}

Standing StandingOf(const TranslatedSearchResult& result, const std::wstring& text) {
    const SearchHit& hit = result.GetHit();
    if ((hit.isSure || Structural::Impl::MayBeWholeName(hit.score)) && IsPlace(result)) {
        const PlaceKind& kind = *FindPlaceKind(result.GetTable()->GetKey());
        const std::wstring& title = result.GetTitle();
        const bool isBehindStreets = kind.titleForm == TitleForm::Station && result.GetWeight() == kind.weight;
        if (EndsWithPart(title, text) || IsCriterion(kind, title, text) || (hit.isSure && EndsWithPart(text, title)))
            return isBehindStreets ? Standing::Short : Standing::Written;
        if (kind.IsOf<VeskData::tbl_street>() && IsShortFor(text, title))
            return Standing::Short;
        if (EndsWithPart(text, title))
            return Standing::WithoutTown;
    }
    return hit.isSure ? Standing::Sure : Standing::Other;
}

} // namespace

void PutWrittenFirst(TranslatedSearchResults& results, std::wstring_view text) {
    const auto standingOf = [titles = Address::TitlesOf(text)](const TranslatedSearchResult& result) {
        return std::ranges::min(
            titles | std::views::transform([&](const std::wstring& title) { return StandingOf(result, title); }));
    };
    if (std::ranges::count(results, Standing::Other, standingOf) == std::ssize(results))
        return;
    TranslatedSearchResults places;
    std::ranges::copy_if(results, std::back_inserter(places), IsPlace);
    std::ranges::stable_sort(places, {}, standingOf);
    auto next = places.begin();
    for (TranslatedSearchResult& result : results)
        if (IsPlace(result))
            result = std::move(*next++);
}

} // namespace UniSearch::Interpreter
