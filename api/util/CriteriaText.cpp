#include "api/util/CriteriaText.h"

#include "core/text/Escaping.h"
#include "core/text/ParseXml.h"
#include "core/text/Utf8.h"

#include <tinyxml.h>

namespace {

std::wstring TextOf(const TiXmlElement* element) {
    return element && element->GetText() ? Utf8ToWide(element->GetText()) : std::wstring();
}

struct CriteriaTexts {
    std::wstring html;
    std::wstring plain;
};

CriteriaTexts JoinPhrases(const TiXmlDocument& document) {
    CriteriaTexts texts;
    bool afterCriterion = false;
    for (const auto* element = document.FirstChildElement(); element; element = element->NextSiblingElement()) {
        const bool isCriterion = element->ValueStr() == "criterion";
        const std::wstring text = TextOf(element);
        if (text.empty() || (!isCriterion && element->ValueStr() != "description"))
            continue;

        if (!texts.plain.empty()) {
            texts.html += isCriterion && afterCriterion ? L", " : L" ";
            texts.plain += L'\n';
        }
        texts.html += isCriterion ? L"<b>" + HtmlEscape(text) + L"</b>" : HtmlEscape(text);
        texts.plain += isCriterion ? L"  " + text : text;
        afterCriterion = isCriterion;
    }
    return texts;
}

} // namespace

bool IsWellFormedXml(std::wstring_view text) {
    TiXmlDocument document;
    return TryParseXml(document, WideToUtf8(text));
}

bool FormatCriteriaXml(const std::string& xml, std::wstring* html, std::wstring* caption, std::wstring* plain) {
    TiXmlDocument document;
    if (!TryParseXml(document, xml))
        return false;

    const std::wstring title = TextOf(document.FirstChildElement("caption"));
    const CriteriaTexts texts = JoinPhrases(document);
    if (html)
        *html = title.empty() ? texts.html : HtmlEscape(title) + L". " + texts.html;
    if (caption && !title.empty())
        *caption = title;
    if (plain)
        *plain += texts.plain;
    return true;
}
