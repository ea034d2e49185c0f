#include "stat/files/fields/XmlText.h"

#include "core/text/Conversion.h"

#include <sstream>
#include <tinyxml.h>

namespace Stat {
namespace {

/// The parser calls itself for each level.
constexpr int kDeepest = 100;

bool NestsTooDeeply(std::string_view xml) {
    int depth = 0;
    for (; xml.size() > 1 && depth <= kDeepest; xml.remove_prefix(1))
        if (xml.starts_with("</") || xml.starts_with("/>"))
            depth = std::max(depth - 1, 0);
        else if (xml[0] == '<' && xml[1] != '!' && xml[1] != '?')
            ++depth;
    return depth > kDeepest;
}

} // namespace

bool ParseXml(TiXmlDocument& document, std::wstring_view text) {
    // The parser trusts the first byte of a letter for its length, so it gets well-formed UTF-8 only.
    const std::string xml = WideToAnsi(text);
    if (NestsTooDeeply(xml))
        return false;
    document.Parse(xml.c_str(), nullptr, TIXML_ENCODING_UTF8);
    return !document.Error();
}

std::string Condensed(const std::string& text) {
    std::string condensed;
    std::istringstream words(text);
    for (std::string word; words >> word;)
        condensed += condensed.empty() ? word : ' ' + word;
    return condensed;
}

bool FitsIntoXml(const std::string& text) {
    const std::wstring units = AnsiToWide(text);
    const auto isLetter = [](wchar_t unit) { return unit >= L' ' && unit < 0xFFFE; };
    // The printer takes "&#x" for a finished reference, and does not escape it.
    return WideToAnsi(units) == text && std::ranges::all_of(units, isLetter) && text.find("&#x") == text.npos;
}

} // namespace Stat
