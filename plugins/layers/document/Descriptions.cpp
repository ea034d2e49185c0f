#include "plugins/layers/document/Descriptions.h"

#include "platform/html/tree/Parser.h"
#include "platform/html/tree/Writer.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"
#include "plugins/layers/kml/Pictures.h"
#include "plugins/layers/text/TypedText.h"

#include <set>

namespace LumoLayer {
namespace {

constexpr std::wstring_view kSource = L"src";

constexpr bool IsBlank(wchar_t unit) {
    return unit <= L' ';
}

std::size_t SkipBlanks(std::wstring_view html, std::size_t at) {
    while (at < html.size() && IsBlank(html[at]))
        ++at;
    return at;
}

struct Span {
    std::size_t start = std::wstring_view::npos; ///< npos when there is none
    std::size_t end = 0;
};

/// The value of the next "src" from there on, with its quotes, if it has any. One without an end is none.
Span FindSource(std::wstring_view html, std::size_t at) {
    for (; at + kSource.size() < html.size(); ++at) {
        const wchar_t before = at > 0 ? html[at - 1] : L'<';
        const bool isName = IsBlank(before) || before == L'"' || before == L'\'' || before == L'/';
        if (!isName || !Platform::EqualInAnyCase(html.substr(at, kSource.size()), kSource))
            continue;
        const std::size_t sign = SkipBlanks(html, at + kSource.size());
        const std::size_t start = sign < html.size() && html[sign] == L'=' ? SkipBlanks(html, sign + 1) : html.size();
        if (start == html.size())
            continue;
        const bool isQuoted = html[start] == L'"' || html[start] == L'\'';
        const std::size_t end = isQuoted ? html.find(html[start], start + 1) : html.find_first_of(L" \t\r\n>", start);
        return end != html.npos ? Span{start, end + isQuoted} : Span{};
    }
    return {};
}

std::wstring ReplaceSources(const std::wstring& html, const std::function<std::wstring(const std::wstring&)>& replace) {
    std::wstring result;
    std::size_t done = 0;
    for (Span found; (found = FindSource(html, done)).start != html.npos; done = found.end) {
        const std::wstring value = html.substr(found.start, found.end - found.start);
        const bool isQuoted = value.starts_with(L'"') || value.starts_with(L'\'');
        const std::wstring source = isQuoted ? value.substr(1, value.size() - 2) : value;
        const std::wstring target = replace(source);
        result.append(html, done, found.start - done);
        result.append(target == source ? value : L'"' + target + L'"');
    }
    return result.append(html, done);
}

/// Most descriptions have none at all.
bool MentionsSource(std::wstring_view html) {
    const auto isSame = [](wchar_t unit, wchar_t small) { return unit == small || unit == small - L'a' + L'A'; };
    return !std::ranges::search(html, kSource, isSame).empty();
}

/// For markup that is meant to mislead: it asks the parser that also shows the description. Returns the same text where
/// that finds nothing to replace.
std::wstring ReplaceShownSources(const std::wstring& html,
                                 const std::function<std::wstring(const std::wstring&)>& replace) {
    using namespace Platform::Html;
    const NodePtr page = Node::Element("div", {});
    auto nodes = ParseFragment(Platform::ToUtf8(html), *page);
    if (!nodes) // nobody can show it
        return html;
    page->Splice(0, 0, std::move(*nodes));
    bool hasChanged = false;
    page->ForEachBelow([&](Node& element) {
        const std::string source = element.Attribute("src") ? *element.Attribute("src") : "";
        const std::string target = source.empty() ? "" : Platform::ToUtf8(replace(Platform::FromUtf8(source)));
        if (target != source)
            element.SetAttribute("src", target);
        hasChanged |= target != source;
    });
    std::string result;
    for (const NodePtr& node : page->Children())
        result += WriteHtml(*node);
    return hasChanged ? Platform::FromUtf8(result) : html;
}

} // namespace

std::wstring PackDescription(const std::wstring& html, TKMLParser& parser) {
    return ReplaceSources(html, [&](const std::wstring& source) {
        const bool isLocal = TKMLFileManager::GetLocationKind(source) == TKMLFileManager::LocationKind::Local;
        return isLocal ? parser.KMZHelper().AddDescriptionPicture(FindOwnPicture(source)) : source;
    });
}

std::wstring UnpackDescription(std::wstring html, TKMLParser& parser) {
    if (!MentionsSource(html))
        return html;
    std::set<std::wstring> allowed;
    const auto replace = [&](const std::wstring& source) {
        return allowed.contains(source) ? source : *allowed.insert(parser.DescriptionSource(source)).first;
    };
    const std::wstring unpacked = ReplaceSources(html, replace);
    return parser.isOwn ? unpacked : ReplaceShownSources(unpacked, replace);
}

std::wstring DescriptionToShow(const std::wstring& description) {
    return ShownDescription(MentionsSource(description) ? ReplaceSources(description, FindOwnPicture) : description);
}

void KeepPictures(std::wstring& html, TKMLParser& parser) {
    if (MentionsSource(html))
        html = ReplaceSources(html, [&](const std::wstring& source) { return parser.KeepPicture(source); });
}

} // namespace LumoLayer
