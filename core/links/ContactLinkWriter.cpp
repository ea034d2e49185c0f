#include "core/links/ContactLinkWriter.h"

#include "core/text/Escaping.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "strings/EngineText.h"

#include <ostream>

namespace {

std::wstring WithExtension(const std::wstring& number, const std::wstring& extension, const wchar_t* blank) {
    return extension.empty()
               ? number
               : number + L',' + blank + LoadStringResource(EngineText::kPhoneExtension) + blank + extension;
}

/// The number comes with references for its blanks and dashes; all else in it is text of the data file.
std::wstring NumberHtml(const ContactPhoneTexts& phone) {
    std::wstring number = HtmlEscape(phone.formattedNoBreak);
    TextReplacer(number).Replace(L"&amp;nbsp;", L"&nbsp;").Replace(L"&amp;minus;", L"&minus;");
    return WithExtension(number, HtmlEscape(phone.extension), L"&nbsp;");
}

} // namespace

void ContactLinkWriter::Write() const {
    const std::wstring leadIn = icon ? L"<img align=\"middle\" src=\"" + HtmlEscape(iconSource) + L"\">" : label;
    if (!nonBreaking) {
        output << leadIn << L"  " << WithExtension(phone.formatted, phone.extension, L" ");
        return;
    }
    const std::wstring open =
        link ? L"<a style=\"color:#1f91a2\" href=\"callto:" + HtmlEscape(phone.dial) + L"\">" : L"";
    const wchar_t* close = link ? L"</a>" : L"";
    output << open << leadIn << close << L"&nbsp;" << open << NumberHtml(phone) << close;
}
