#include "core/text/Escaping.h"

#include "core/text/Replace.h"

namespace {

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
    std::wstring xml = EscapeCommon(text);
    ReplaceAll(xml, L"'", L"&apos;");
    return xml;
}
