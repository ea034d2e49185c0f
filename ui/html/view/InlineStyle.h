#pragma once

#include <optional>
#include <string>
#include <string_view>

/// The text of a "style" attribute. Only declarations with exactly one name and one value count; names are compared
/// exactly.
namespace InlineStyle {

std::optional<std::wstring> Find(std::wstring_view style, std::wstring_view name);

/// The text with the value set; the very same text when it already holds that value.
std::wstring With(std::wstring_view style, std::wstring_view name, std::wstring_view value);

} // namespace InlineStyle
