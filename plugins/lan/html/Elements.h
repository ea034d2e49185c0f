#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace LumoLan {

struct Attribute {
    std::wstring_view name;
    /// Already escaped.
    std::wstring_view value;
};

/// A start tag: "<img src="a">".
std::wstring Tag(std::wstring_view name, std::initializer_list<Attribute> attributes);

/// The whole element, with content that is HTML already.
std::wstring Element(std::wstring_view name, std::initializer_list<Attribute> attributes, std::wstring_view content);

/// For a page of such elements: beside the middle of a line, pictures would hang below it by themselves.
inline constexpr std::wstring_view kPictureStyle = L"<style>img { vertical-align: middle }</style>";

/// The thin line between the parts of a card.
std::wstring Rule();

} // namespace LumoLan
