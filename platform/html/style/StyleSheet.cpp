#include "platform/html/style/StyleSheet.h"

#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"

#include <unordered_map>

namespace Platform::Html {
namespace {

constexpr std::size_t kMostCachedSheets = 64;
constexpr std::size_t kMostRules = 2000;
constexpr std::size_t kLongestBlock = 8192;

constexpr std::string_view kMasterCss = R"(
html, body, div, p, h1, h2, h3, h4, h5, h6, ul, ol, dl, dt, dd, pre, hr, center, blockquote, address, form, fieldset,
legend, section, article, header, footer, nav, main, aside, figure, figcaption { display: block }
head, style, title, meta, link, base, col, colgroup, input, [hidden] { display: none }
body { margin: 8px }
p, ul, ol, dl, pre, blockquote, figure { margin-top: 1em; margin-bottom: 1em }
h1 { font-size: 2em; margin: 0.67em 0 } h2 { font-size: 1.5em; margin: 0.83em 0 } h3 { font-size: 1.17em; margin: 1em 0 }
h4 { margin: 1.33em 0 } h5 { font-size: 0.83em; margin: 1.67em 0 } h6 { font-size: 0.67em; margin: 2.33em 0 }
big { font-size: larger } small, sup, sub { font-size: smaller }
h1, h2, h3, h4, h5, h6, b, strong, th { font-weight: bold }
i, em, cite, address { font-style: italic }
u, ins { text-decoration: underline }
s, strike, del { text-decoration: line-through }
pre, tt, code, kbd { font-family: monospace }
pre { white-space: pre }
th, caption { text-align: center } center { text-align: -html-center }
blockquote, figure, dd { margin-left: 40px } blockquote, figure { margin-right: 40px }
ul, ol { padding-left: 40px }
ul { list-style-type: disc } li ul { list-style-type: circle } ol { list-style-type: decimal }
li { display: list-item }
ul ul, ul ol, ol ul, ol ol { margin-top: 0; margin-bottom: 0 }
nobr { white-space: nowrap }
sup { vertical-align: super } sub { vertical-align: sub }
hr { margin: 0.5em auto; overflow: hidden; border-top: 1px solid #a0a0a0; border-bottom: 1px solid transparent }
a[href] { color: #17798a; text-decoration: underline; cursor: pointer }
table { display: table; border-collapse: separate; border-spacing: 2px; box-sizing: border-box; text-indent: 0 }
caption { display: table-caption }
tbody, thead, tfoot { display: table-row-group; vertical-align: middle }
tr { display: table-row; vertical-align: inherit }
td, th { display: table-cell; vertical-align: inherit; padding: 1px }
button, input[type=button], input[type=submit] { display: inline-block; white-space: nowrap; text-align: center;
    box-sizing: border-box; padding: 3px 10px; color: #23292f; background-color: #ffffff; border: 1px solid #c3cad1; border-radius: 4px }
button:hover, input:hover { background-color: #eef2f4; border-color: #a3abb3 }
button:active, input:active { background-color: #dfe6ea }
button:disabled, input[type]:disabled { color: #a3abb3; background-color: #f5f7f8; border-color: #e1e5e9 }
input[type=checkbox] { display: inline-block; width: 11px; height: 11px; margin: 3px 3px 0 4px;
    background-color: #ffffff; border: 1px solid #a3abb3; border-radius: 2px }
)";

void AddRules(StyleSheet& sheet, std::string_view selectors, std::string_view declarations) {
    for (const std::string_view text : SplitAtTopLevel(selectors, ",")) {
        auto selector = Selector::Parse(text);
        if (selector && sheet.rules.size() < kMostRules && declarations.size() <= kLongestBlock)
            sheet.rules.push_back({std::move(*selector), std::string(Trim(declarations))});
        else
            sheet.dropped.emplace_back(text);
    }
}

bool HoldsFor(StyleSheet& sheet, std::string_view list, std::string_view media) {
    return IncludesMedia(list, media, [&](std::string_view query) { sheet.dropped.emplace_back(query); });
}

void AddImport(StyleSheet& sheet, std::string_view target, std::string_view media) {
    const std::string_view address = Take(target, FindAtTopLevel(target, kBlanks));
    if (HoldsFor(sheet, target, media))
        sheet.imports.emplace_back(UrlOf(address));
}

void ParseInto(StyleSheet& sheet, std::string_view css, std::string_view media, bool insideMedia) {
    while (!css.empty()) {
        const std::string_view whole = Trim(Take(css, FindAtTopLevel(css, "{;")));
        std::string_view head = whole;
        const bool hasBlock = Take(css, 1) == "{";
        const std::string_view block = hasBlock ? Take(css, FindAtTopLevel(css, "}")) : std::string_view();
        Skip(css, '}');

        const std::string keyword = Skip(head, '@') ? ToLower(TakeWhile(head, IsNameCharacter)) : "";
        if (keyword == "import") {
            AddImport(sheet, Trim(head), media);
        } else if (keyword == "media" && !insideMedia) {
            if (HoldsFor(sheet, head, media))
                ParseInto(sheet, block, media, true);
        } else if (keyword.empty() && hasBlock) {
            AddRules(sheet, head, block);
        } else if (!whole.empty() && keyword != "charset") {
            sheet.dropped.emplace_back(whole);
        }
    }
}

/// Old pages wrap their sheets in an HTML comment.
std::string_view WithoutHtmlComment(std::string_view css) {
    constexpr std::string_view kStart = "<!--";
    constexpr std::string_view kEnd = "-->";
    css = Trim(css);
    css.remove_suffix(css.ends_with(kEnd) ? kEnd.size() : 0);
    return css.substr(css.starts_with(kStart) ? kStart.size() : 0);
}

} // namespace

std::shared_ptr<const StyleSheet> StyleSheet::Parse(std::string_view css, std::string_view media) {
    static std::unordered_map<std::string, std::shared_ptr<const StyleSheet>> cache;
    std::string key = std::string(media).append("\n").append(css);
    if (const auto found = cache.find(key); found != cache.end())
        return found->second;
    if (cache.size() >= kMostCachedSheets)
        cache.clear();
    auto sheet = std::make_shared<StyleSheet>();
    ParseInto(*sheet, WithoutComments(WithoutHtmlComment(css)), media, false);
    return cache[std::move(key)] = sheet;
}

bool IncludesMedia(std::string_view list, std::string_view media, const DropHandler& onDrop) {
    const auto names = SplitAtTopLevel(list, ",");
    for (const std::string_view name : names) {
        if (!std::ranges::all_of(name, IsNameCharacter))
            onDrop("@media " + std::string(name));
    }
    return names.empty() || std::ranges::any_of(names, [&](std::string_view name) {
               return IsOneOf(ToLower(name), {"all", media});
           });
}

const StyleSheet& MasterSheet() {
    static const auto sheet = StyleSheet::Parse(kMasterCss, "all");
    return *sheet;
}

} // namespace Platform::Html
