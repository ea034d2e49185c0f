#include "ui/search/combo/ContactCombos.h"

#include "core/text/Escaping.h"
#include "ui/search/groups/TypedCriterion.h"

bool MainSearchSite::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    if (GetEditText().size() < kLeastContactLength)
        return false;

    AddToHistory(GetEditText());
    kWebCriterion.Write(criteria, GetEditText());
    return true;
}

std::wstring MainSearchSite::SearchCaption() const {
    return kWebCriterion.Caption(HtmlEscape(GetEditText()));
}

std::wstring MainSearchSite::SearchDescription() const {
    return kWebCriterion.Description(GetEditText());
}

bool SearchPhone::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    if (GetEditText().size() < kLeastContactLength)
        return false;

    AddToHistory(GetEditText());
    std::wstring number = GetEditText();
    std::erase(number, L' ');
    kPhoneCriterion.Write(criteria, number);
    return true;
}

std::wstring SearchPhone::SearchCaption() const {
    return kPhoneCriterion.Caption(GetEditText());
}

std::wstring SearchPhone::SearchDescription() const {
    return kPhoneCriterion.Description(GetEditText());
}
