#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

// An info line is <tag name="value" name="value" />. It knows no escapes, so a value holds no double quote.

namespace UpdateServerLib {

using InfoLineValues = std::map<std::string, std::string>;

/// Views into the body, without their line feeds. What follows the last line feed is no line.
std::vector<std::string_view> SplitAnswerLines(const char* body, std::size_t length);

/// An empty line has no values; of two pairs with one name the first counts. Throws Tesvil::exception for another tag
/// and for a pair without "=".
InfoLineValues ParseInfoLine(std::string_view tag, std::string_view line);

} // namespace UpdateServerLib
