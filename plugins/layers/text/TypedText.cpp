#include "plugins/layers/text/TypedText.h"

#include "platform/text/LetterCase.h"

#include <boost/algorithm/string/replace.hpp>

#include <algorithm>
#include <unordered_set>

namespace LumoLayer {
namespace {

constexpr std::wstring_view kTags[] = {
    L"a",      L"abbr",   L"acronym", L"address", L"article", L"aside",  L"audio",  L"b",       L"base",   L"basefont",
    L"big",    L"body",   L"br",      L"button",  L"caption", L"center", L"cite",   L"code",    L"col",    L"colgroup",
    L"dd",     L"del",    L"dfn",     L"dir",     L"div",     L"dl",     L"dt",     L"em",      L"embed",  L"fieldset",
    L"figure", L"font",   L"footer",  L"form",    L"h1",      L"h2",     L"h3",     L"h4",      L"h5",     L"h6",
    L"head",   L"header", L"hr",      L"html",    L"i",       L"iframe", L"img",    L"input",   L"ins",    L"kbd",
    L"label",  L"li",     L"link",    L"main",    L"map",     L"meta",   L"nav",    L"nobr",    L"object", L"ol",
    L"p",      L"param",  L"pre",     L"q",       L"s",       L"samp",   L"script", L"section", L"small",  L"source",
    L"span",   L"strike", L"strong",  L"style",   L"sub",     L"sup",    L"table",  L"tbody",   L"td",     L"tfoot",
    L"th",     L"thead",  L"title",   L"tr",      L"tt",      L"u",      L"ul",     L"var",     L"video"};

constexpr bool IsDigit(wchar_t unit) {
    return unit >= L'0' && unit <= L'9';
}

constexpr bool IsNameUnit(wchar_t unit) {
    const wchar_t small = unit | 0x20;
    return (small >= L'a' && small <= L'z') || IsDigit(unit) || unit == L'-' || unit == L':' || unit == L'_';
}

constexpr bool IsBlank(wchar_t unit) {
    return unit <= L' ';
}

/// Takes what the text begins with, as far as that is wanted.
std::wstring_view TakeWhile(std::wstring_view& text, bool (*isWanted)(wchar_t)) {
    const std::size_t length = std::ranges::find_if_not(text, isWanted) - text.begin();
    const std::wstring_view taken = text.substr(0, length);
    text.remove_prefix(length);
    return taken;
}

bool Take(std::wstring_view& text, std::wstring_view start) {
    const bool isThere = text.starts_with(start);
    text.remove_prefix(isThere ? start.size() : 0);
    return isThere;
}

/// A name with a value. In "a<b and c>d" there is none.
bool TakeAttribute(std::wstring_view& text) {
    if (TakeWhile(text, IsNameUnit).empty())
        return false;
    TakeWhile(text, IsBlank);
    if (!Take(text, L"="))
        return false;
    TakeWhile(text, IsBlank);
    const wchar_t quote = text.starts_with(L'"') || text.starts_with(L'\'') ? text.front() : L'\0';
    if (!quote)
        return !TakeWhile(text, [](wchar_t unit) { return !IsBlank(unit) && unit != L'>'; }).empty();
    const std::size_t end = text.find(quote, 1);
    text.remove_prefix(std::min(end, text.size() - 1) + 1);
    return end != text.npos;
}

/// Where attributes of what turned out to be no tag begin. Others that reach one of them are none either: so a text of
/// many such beginnings is read only once.
using DeadEnds = std::unordered_set<const wchar_t*>;

bool BeginsWithTag(std::wstring_view text, DeadEnds& deadEnds) {
    if (text.starts_with(L"<!--") || !Take(text, L"<"))
        return text.starts_with(L"<!--");
    Take(text, L"/");
    const std::wstring name = Platform::FoldCase(TakeWhile(text, IsNameUnit));
    if (!std::ranges::count(kTags, name))
        return false;
    for (;;) {
        const bool isApart = !TakeWhile(text, IsBlank).empty();
        if (Take(text, L">") || Take(text, L"/>"))
            return true;
        if (!isApart || !deadEnds.insert(text.data()).second || !TakeAttribute(text))
            return false;
    }
}

/// "&nbsp;" or "&#171;", which people who know HTML type without any tag.
bool BeginsWithEntity(std::wstring_view text) {
    if (!Take(text, L"&"))
        return false;
    Take(text, L"#");
    constexpr std::size_t kLongest = 10;
    const std::size_t length = TakeWhile(text, IsNameUnit).size();
    return length > 0 && length <= kLongest && text.starts_with(L';');
}

bool HasTag(std::wstring_view text) {
    DeadEnds deadEnds;
    for (std::size_t at = 0; (at = text.find(L'<', at)) != text.npos; ++at)
        if (BeginsWithTag(text.substr(at), deadEnds))
            return true;
    return false;
}

// Files for others have it so, and are read again (FROZEN.md).
constexpr std::wstring_view kStart = L"<div style=\"white-space: pre-wrap\">";
constexpr std::wstring_view kEnd = L"</div>";

/// Not as "&lt;", which may have been typed, and each line end in another way: so all can be taken back, in this order.
constexpr std::pair<std::wstring_view, std::wstring_view> kEscapes[] = {
    {L"\r\n", L"<br/>"}, {L"\r", L"<br />"}, {L"\n", L"<br>"}, {L"<", L"&#60;"}, {L"&", L"&#38;"}};

} // namespace

std::wstring ShownDescription(const std::wstring& description) {
    return description.empty() || HasTag(description) ? description : TextAsHtml(description);
}

std::wstring TextAsHtml(const std::wstring& text) {
    std::wstring html(kStart);
    for (std::wstring_view rest = text; !rest.empty();) {
        const auto* const escape =
            std::ranges::find_if(kEscapes, [&](const auto& entry) { return rest.starts_with(entry.first); });
        const bool isKept = escape == std::end(kEscapes) || BeginsWithEntity(rest);
        html += isKept ? rest.substr(0, 1) : escape->second;
        rest.remove_prefix(isKept ? 1 : escape->first.size());
    }
    return html.append(kEnd);
}

std::wstring DescriptionForOthers(const std::wstring& description) {
    const std::wstring html = ShownDescription(description);
    const bool isSameText = html.size() == kStart.size() + description.size() + kEnd.size();
    return !isSameText && TypedDescription(html) == description ? html : description;
}

std::wstring TypedDescription(const std::wstring& html) {
    if (!html.starts_with(kStart) || !html.ends_with(kEnd))
        return html;
    std::wstring text = html.substr(kStart.size(), html.size() - kStart.size() - kEnd.size());
    for (const auto& [sign, escape] : kEscapes)
        boost::replace_all(text, escape, sign);
    return ShownDescription(text) == html ? text : html;
}

} // namespace LumoLayer
