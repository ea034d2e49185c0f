#pragma once

#include <string>

namespace Feedback {

/// How a card shows what the user has changed: declarations for the states, and for what is under the mouse.
struct Styles {
    std::wstring added;
    std::wstring deleted;
    std::wstring updated;
    std::wstring not_changed;
    std::wstring hover;
};

Styles MakeStylesOfExisting();
/// All of it is new, so nothing is marked.
Styles MakeStylesOfNew();

/// What the card and the list of the rubric editor have in common.
std::wstring BuildBaseStyleRules(const Styles& styles);
std::wstring BuildCardStyleSheet(const Styles& styles);

} // namespace Feedback
