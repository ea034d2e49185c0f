#pragma once

#include <string>

class TiXmlDocument;

namespace Stat {

/// False for a text that is not well-formed, or that nests far deeper than any of ours.
bool ParseXml(TiXmlDocument& document, std::wstring_view text);

/// With single blanks between its words and none around them: the only form in which an element's text reads back as
/// it was written.
std::string Condensed(const std::string& text);

/// False for a text in UTF-8 that would make a document unreadable for stricter parsers than ours.
bool FitsIntoXml(const std::string& text);

} // namespace Stat
