#pragma once

#include "feedback/card/CardModel.h"

#include <string>
#include <string_view>

// The pieces that the card's HTML and its XML are built of. Names and values are taken as they are: what the user or
// the directory has written goes through XmlEscape first.

namespace Feedback {

/// " name="value"", or nothing for an empty value.
std::wstring MakeAttribute(std::wstring_view name, std::wstring_view value);
std::wstring MakeNumberAttribute(std::wstring_view name, std::int32_t number);

/// Nothing when there are neither content nor attributes.
std::wstring MakeElement(std::wstring_view name, std::wstring_view content, std::wstring_view attributes = {});
std::wstring MakeElementAlways(std::wstring_view name, std::wstring_view content, std::wstring_view attributes = {});
/// The element also tells what the user has done to its item, and is there for every change.
std::wstring WriteChangeStatus(std::wstring_view name, ChangeState state, std::wstring_view content,
                               std::wstring_view attributes = {});

/// What an element of the card carries.
struct CardAttributes {
    std::wstring id;
    std::wstring classes;
    std::wstring actions;
    std::wstring display; ///< Unless it is the tag's usual one.
};

std::wstring MakeTag(std::wstring_view name, const CardAttributes& attributes, std::wstring_view content = {});
std::wstring MakeDiv(const CardAttributes& attributes, std::wstring_view content = {});
std::wstring MakeImage(std::wstring_view name);
/// A note of the user's, or nothing when there is none. `owner` is the word for its item.
std::wstring MakeComment(std::wstring_view owner, std::wstring_view comment);

/// What the directory says by now of an item that the user has corrected, as markup.
std::wstring MakeNews(std::wstring_view owner, std::wstring_view value);

/// What a link shows that adds something.
std::wstring MakeAddText(std::wstring_view text);
/// A link that opens a menu of what can be added.
std::wstring MakeAddMenuLink(std::wstring id, std::wstring display);

/// "none" for what is hidden.
std::wstring DisplayIf(bool isShown, const wchar_t* display = L"");

// Nothing for an empty value or body.

std::wstring CssDeclaration(std::wstring_view property, std::wstring_view value);
std::wstring CssRule(std::wstring_view selector, std::wstring_view body);
std::wstring CssClassRule(std::wstring_view className, std::wstring_view body);

/// Its class on the card.
std::wstring_view ChangeStateName(ChangeState state);

/// Only one blank.
std::wstring StripLeadingSpace(std::wstring text);

} // namespace Feedback
