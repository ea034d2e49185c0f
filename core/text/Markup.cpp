#include "core/text/Markup.h"

#include "core/text/Escaping.h"
#include "core/text/Replace.h"

#include <algorithm>

namespace {

struct Step {
    std::wstring_view searched;
    std::wstring_view replacement;
};

/// Literal slashes and backslashes are character references while the tokens are replaced.
constexpr Step kProtectLiterals[] = {{L"\\\\", L"&#92;"}, {L"\\/", L"&#47;"}};

constexpr Step kSpacingToHtml[] = {{L"\\n", L"<br>"}, {L"\\_", L"&nbsp;"}};

constexpr Step kTokensToPlain[] = {{L"\\i", L""}, {L"/i", L""}, {L"\\n", L"\r\n"}, {L"\\p", L""},     {L"/p", L""},
                                   {L"\\u", L""}, {L"/u", L""}, {L"\\_", L" "},    {L"&#92;", L"\\"}, {L"&#47;", L"/"}};

/// "$$Bs$$" stands for the slash of a token while all other slashes are escaped.
constexpr Step kTagsToTokens[] = {{L"\\", L"\\\\"},  {L"<i>", L"\\i"}, {L"</i>", L"$$Bs$$i"}, {L"<b>", L"$$Bs$$p"},
                                  {L"</b>", L"\\p"}, {L"<u>", L"\\u"}, {L"</u>", L"$$Bs$$u"}, {L"&nbsp;", L"\\_"},
                                  {L"<br>", L"\\n"}, {L"/", L"\\/"},   {L"$$Bs$$", L"/"},     {L"&#92;", L"\\\\"},
                                  {L"&#47;", L"\\/"}};

template <std::size_t Count>
std::wstring Replaced(std::wstring_view source, const Step (&steps)[Count]) {
    std::wstring text(source);
    for (const auto& [searched, replacement] : steps)
        ReplaceAll(text, searched, replacement);
    return text;
}

class StyleState {
public:
    /// The tags for a token; empty when the two characters are none. Closing a style closes and reopens the others.
    std::wstring TagsFor(wchar_t lead, wchar_t letter) {
        Style* style = std::ranges::find(m_styles, letter, &Style::letter);
        if ((lead != L'\\' && lead != L'/') || style == std::end(m_styles))
            return {};
        style->on = lead == style->opener;
        if (style->on)
            return style->openTag;
        std::wstring tags = style->closeTag;
        for (const Style& other : m_styles)
            if (other.on)
                tags = other.closeTag + tags + other.openTag;
        return tags;
    }

private:
    struct Style {
        wchar_t opener;
        wchar_t letter;
        const wchar_t* openTag;
        const wchar_t* closeTag;
        bool on;
    };

    Style m_styles[3] = {{L'\\', L'i', L"<i>", L"</i>", false},
                         {L'\\', L'u', L"<u>", L"</u>", false},
                         {L'/', L'p', L"<b>", L"</b>", true}};
};

std::wstring StylesToTags(std::wstring_view text) {
    StyleState state;
    std::wstring html;
    while (!text.empty()) {
        const std::wstring tags = text.size() >= 2 ? state.TagsFor(text[0], text[1]) : L"";
        html += tags.empty() ? text.substr(0, 1) : tags;
        text.remove_prefix(tags.empty() ? 1 : 2);
    }
    return html;
}

} // namespace

std::wstring MarkupToHtml(std::wstring_view text) {
    return L"<b>" + Replaced(StylesToTags(Replaced(HtmlEscape(text), kProtectLiterals)), kSpacingToHtml) + L"</b>";
}

std::wstring MarkupToPlain(std::wstring_view text) {
    return Replaced(Replaced(text, kProtectLiterals), kTokensToPlain);
}

std::wstring HtmlToMarkup(std::wstring_view html) {
    return HtmlUnescape(Replaced(html, kTagsToTokens));
}

std::wstring MarkupNoBreakSpaces(std::wstring_view text) {
    return Replaced(text, {{L" ", L"\\_"}});
}
