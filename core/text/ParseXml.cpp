#include "core/text/ParseXml.h"

#include "core/Exceptions.h"

#include <algorithm>
#include <tinyxml.h>

namespace {

// The parser recurses once for each level, and no count of levels made beside it is sure to agree with its own.
constexpr std::size_t kMostElements = 5000;
// It compares each attribute with all before it, so that a few megabytes of them would keep it busy for hours.
constexpr std::ptrdiff_t kMostAttributes = 20'000;
// It steps over the end of a text that stops in the middle of a character.
constexpr std::size_t kLongestCharacter = 4;

std::size_t CountOpeningBrackets(const std::string& text) {
    std::size_t count = 0;
    for (std::size_t i = 0; i < text.size(); ++i)
        count += text[i] == '<' && text[i + 1] != '/';
    return count;
}

/// It counts generously: a sign in a text counts too.
bool IsTooBig(const std::string& text) {
    const std::size_t tags = std::ranges::count(text, '<');
    return tags > 2 * kMostElements || CountOpeningBrackets(text) > kMostElements ||
           std::ranges::count(text, '=') > kMostAttributes;
}

} // namespace

bool TryParseXml(TiXmlDocument& document, const std::string& text) {
    std::string padded = text.c_str();
    if (IsTooBig(padded))
        return false;

    padded.append(kLongestCharacter, '\0');
    document.Parse(padded.c_str(), nullptr, TIXML_ENCODING_UTF8);
    return !document.Error();
}

const TiXmlElement& RequiredChild(const TiXmlNode& parent, const std::string& name, const std::string& complaint) {
    const TiXmlElement* child = parent.FirstChildElement(name);
    if (!child)
        throw Tesvil::exception(complaint);
    return *child;
}
