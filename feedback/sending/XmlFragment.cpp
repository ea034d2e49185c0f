#include "feedback/sending/XmlFragment.h"

#include "core/text/Escaping.h"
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
    document.Parse(WideToUtf8(L"<root>" + text + L"</root>").c_str(), nullptr, TIXML_ENCODING_UTF8);
    return document.Error() ? nullptr : document.RootElement();
}

std::wstring FragmentOrText(std::wstring_view fragment) {
    TiXmlDocument document;
    return ParseFragment(document, fragment) ? std::wstring(fragment) : XmlEscape(fragment);
}

} // namespace Feedback
