#pragma once

#include "platform/Types.h"

#include <string>

namespace VeskCore {
struct ICriteriaSet;
}

/// A criterion whose value is a text that the user has typed, with the words for it.
struct TypedCriterion {
    const wchar_t* name;
    const wchar_t* placeholder;
    UINT captionFormat;
    UINT descriptionFormat;
    bool isPhone = false; ///< Both formats have a word for it, and so need none of the text's.

    bool IsIn(VeskCore::ICriteriaSet* criteria) const;
    void Write(VeskCore::ICriteriaSet* criteria, const std::wstring& value) const;

    /// The text goes in as it is.
    std::wstring Caption(const std::wstring& text) const;
    /// The text is escaped.
    std::wstring Description(const std::wstring& text) const;
};

extern const TypedCriterion kNameCriterion;
extern const TypedCriterion kPhoneCriterion;
/// A web or e-mail address.
extern const TypedCriterion kWebCriterion;

/// A phone number or address of fewer characters is not searched for.
constexpr std::size_t kLeastContactLength = 2;
