#pragma once

#include "platform/Types.h"

#include <initializer_list>
#include <string>
#include <string_view>

struct Placeholder {
    std::wstring_view name;
    std::wstring_view value;
};

/// The text with every occurrence of each placeholder replaced, one placeholder after the other. Nothing is escaped.
std::wstring FillText(std::wstring text, std::initializer_list<Placeholder> placeholders);
/// The same for the text with that number: FillStringResource(kTextStreet, {{L"{name}", name}}).
std::wstring FillStringResource(UINT id, std::initializer_list<Placeholder> placeholders);
/// For the many texts whose only placeholder is "{name}".
std::wstring StringResourceWithName(UINT id, std::wstring_view name);
