#include "ui/frame/theme/ThemeColors.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"

#include <boost/algorithm/string/trim.hpp>

#include <sstream>

namespace {

std::optional<std::pair<std::string, COLORREF>> ReadEntry(const std::string& line) {
    std::istringstream words(line);
    std::string key;
    unsigned red = 0, green = 0, blue = 0;
    if (!(std::getline(words, key, '=') >> red >> green >> blue) || !words.eof() || (red | green | blue) > 0xFF)
        return std::nullopt;
    return std::pair(boost::trim_copy(key), RGB(red, green, blue));
}

} // namespace

ThemeColors::ThemeColors(std::string_view text) {
    std::istringstream lines{std::string(text)};
    std::wstring section;
    for (std::string line; std::getline(lines, line);) {
        line = boost::trim_copy(line.substr(0, line.find(';')));
        if (line.starts_with('[') && line.ends_with(']'))
            section = AnsiToWide(line.substr(1, line.size() - 2));
        else if (const auto entry = ReadEntry(line))
            m_colours[{section, AnsiToWide(entry->first)}] = entry->second;
        else if (!line.empty())
            throw Tesvil::exception("bad line in the theme: " + line);
    }
}

std::optional<COLORREF> ThemeColors::Find(std::wstring_view section, std::wstring_view key) const {
    const auto found = m_colours.find({std::wstring(section), std::wstring(key)});
    return found == m_colours.end() ? std::nullopt : std::optional(found->second);
}
