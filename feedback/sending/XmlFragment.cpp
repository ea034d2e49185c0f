#include "feedback/sending/XmlFragment.h"

#include "core/text/Escaping.h"
#include "core/text/ParseXml.h"
#include "core/text/Utf8.h"

#include <regex>
#include <tinyxml.h>

namespace Feedback {

const TiXmlElement* ParseFragment(TiXmlDocument& document, std::wstring_view fragment) {
    // The parser takes these as they are, but the receiver need not.
    static const std::wregex kForbidden(L"&(?!(amp|lt|gt|quot|apos);)|[\\x01-\\x08\\x0B\\x0C\\x0E-\\x1F]|<!DOCTYPE");
    const std::wstring text(fragment);
    if (std::regex_search(text, kForbidden))
        return nullptr;
    return TryParseXml(document, WideToUtf8(L"<root>" + text + L"</root>")) ? document.RootElement() : nullptr;
}

std::wstring FragmentOrText(std::wstring_view fragment) {
    TiXmlDocument document;
    return ParseFragment(document, fragment) ? std::wstring(fragment) : XmlEscape(fragment);
}

std::wstring MakeElementXml(std::wstring_view name, std::wstring_view fragment) {
    const std::wstring tag(name);
    return (L"<" + tag + L">").append(fragment) + L"</" + tag + L">";
}

std::wstring MakeTextXml(std::wstring_view name, std::wstring_view text) {
    return MakeElementXml(name, XmlEscape(text));
}

std::wstring MakeOptionalTextXml(std::wstring_view name, std::wstring_view text) {
    return text.empty() ? std::wstring() : MakeTextXml(name, text);
}

} // namespace Feedback
