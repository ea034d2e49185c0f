#include "ui/search/groups/TypedCriterion.h"

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "api/util/values/SearchKeywords.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "strings/EngineText.h"
#include "strings/SearchFieldText.h"
#include "strings/SearchGroupText.h"
#include "ui/search/items/NormalisePhone.h"

using VeskCore::ICriteriaSet;

const TypedCriterion kNameCriterion{.name = SearchKeywords::searchkwd_name_,
                                    .placeholder = L"{name}",
                                    .captionFormat = SearchFieldText::kOrganisationCaption,
                                    .descriptionFormat = EngineText::kOrganisationCriterion};
const TypedCriterion kPhoneCriterion{.name = SearchKeywords::searchkwd_phone_,
                                     .placeholder = L"{phone}",
                                     .captionFormat = SearchFieldText::kPhoneCaption,
                                     .descriptionFormat = SearchFieldText::kPhoneCriterion,
                                     .isPhone = true};
const TypedCriterion kWebCriterion{.name = SearchKeywords::searchkwd_eaddr_,
                                   .placeholder = L"{eaddr}",
                                   .captionFormat = SearchGroupText::kWebCaption,
                                   .descriptionFormat = SearchGroupText::kWebCriterion};

bool TypedCriterion::IsIn(ICriteriaSet* criteria) const {
    return Ask(criteria, &ICriteriaSet::get_Exists, name);
}

void TypedCriterion::Write(ICriteriaSet* criteria, const std::wstring& value) const {
    Tell(criteria, &ICriteriaSet::put_Criterion, name, value);
}

std::wstring TypedCriterion::Caption(const std::wstring& text) const {
    return FillStringResource(captionFormat, {{placeholder, isPhone ? TypedNumber(text) : text}});
}

std::wstring TypedCriterion::Description(const std::wstring& text) const {
    return FillStringResource(descriptionFormat, {{placeholder, HtmlEscape(isPhone ? TypedNumber(text) : text)}});
}
