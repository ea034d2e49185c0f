#include "core/text/Escaping.h"

#include "core/text/Replace.h"
#include "platform/text/CodePages.h"

namespace {

constexpr wchar_t kFirstNonCharacter = 0xFFFE;

/// How many units the character there takes; 0 for one that no XML document may hold.
std::size_t LengthInXml(std::wstring_view text) {
    const wchar_t unit = text[0];
    if (Platform::IsHighSurrogate(unit))
        return text.size() > 1 && Platform::IsLowSurrogate(text[1]) ? 2 : 0;
    if (unit < L' ')
        return unit == L'\t' || unit == L'\n' || unit == L'\r';
    return unit < kFirstNonCharacter && !Platform::IsLowSurrogate(unit);
}

std::wstring EscapeCommon(std::wstring_view text) {
    std::wstring result(text);
    TextReplacer(result)
        .Replace(L"&", L"&amp;")
        .Replace(L">", L"&gt;")
        .Replace(L"<", L"&lt;")
        .Replace(L"\"", L"&quot;");
    return result;
}

} // namespace

std::wstring HtmlEscape(std::wstring_view text) {
    std::wstring html = EscapeCommon(text);
    TextReplacer(html).Replace(L"\n", L"<br>").Replace(L"\r", L"");
    return html;
}

std::wstring HtmlUnescape(std::wstring_view html) {
    std::wstring text(html);
    TextReplacer(text)
        .Replace(L"<br>", L"\n")
        .Replace(L"&gt;", L">")
        .Replace(L"&lt;", L"<")
        .Replace(L"&quot;", L"\"")
        .Replace(L"&amp;", L"&")
        .Replace(L"&nbsp;", L" ");
    return text;
}

std::wstring XmlEscape(std::wstring_view text) {
    std::wstring allowed;
    for (std::size_t length; !text.empty(); text.remove_prefix(std::max<std::size_t>(length, 1))) {
        length = LengthInXml(text);
        allowed.append(text, 0, length);
    }
    std::wstring xml = EscapeCommon(allowed);
    ReplaceAll(xml, L"'", L"&apos;");
    return xml;
}
