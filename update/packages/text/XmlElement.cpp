#include "update/packages/text/XmlElement.h"

#include "core/text/Conversion.h"
#include "core/text/Escaping.h"
#include "core/text/Replace.h"

namespace UpdateServerLib {
namespace {

std::string Escaped(std::wstring_view text) {
    std::wstring escaped = XmlEscape(text);
    TextReplacer(escaped).Replace(L"\n", L"&#10;").Replace(L"\r", L"&#13;");
    return WideToAnsi(escaped);
}

} // namespace

std::string XmlElement(std::string_view name, std::wstring_view text, std::initializer_list<XmlAttribute> attributes) {
    std::string element = '<' + std::string(name);
    for (const XmlAttribute& attribute : attributes)
        element += ' ' + std::string(attribute.name) + "=\"" + Escaped(attribute.value) + '"';
    if (text.empty() && attributes.size() != 0)
        return element + "/>";
    return element + '>' + Escaped(text) + "</" + std::string(name) + '>';
}

} // namespace UpdateServerLib
