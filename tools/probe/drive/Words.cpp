#include "tools/probe/drive/Words.h"

#include "platform/text/CodePages.h"
#include "platform/windows/ScreenContent.h"

namespace Probe::Drive {
namespace {

constexpr std::string_view kBlanks = " \t\r";

/// These take what they read off the front.
char TakeEscape(std::string_view& rest) {
    const std::string_view escape = rest.substr(0, 2);
    rest.remove_prefix(escape.size());
    if (escape == "\\n")
        return '\n';
    if (escape != "\\\"" && escape != "\\\\")
        throw std::invalid_argument("a backslash stands only before \", \\ or n");
    return escape[1];
}

std::string TakeVariableOrByte(std::string_view& rest, const Places& places) {
    const std::pair<std::string_view, const std::string&> variables[] = {{"$CITY", places.city},
                                                                         {"$HOME", places.home},
                                                                         {"$BIN", places.programs},
                                                                         {"$SERVER", places.server},
                                                                         {"$UPDATES", places.updates}};
    for (const auto& [name, value] : variables) {
        if (rest.starts_with(name)) {
            rest.remove_prefix(name.size());
            return value;
        }
    }
    return {std::exchange(rest, rest.substr(1)).front()};
}

Word TakeWord(std::string_view& rest, const Places& places) {
    const std::string_view start = rest;
    Word word;
    bool inQuotes = false;
    while (!rest.empty() && (inQuotes || kBlanks.find(rest[0]) == kBlanks.npos)) {
        if (rest[0] == '"') {
            inQuotes = !inQuotes;
            rest.remove_prefix(1);
        } else if (rest[0] == '\\' && inQuotes) {
            word.value += TakeEscape(rest);
        } else {
            word.value += TakeVariableOrByte(rest, places);
        }
    }
    if (inQuotes)
        throw std::invalid_argument("a closing quote is missing");
    word.spelling = start.substr(0, start.size() - rest.size());
    return word;
}

} // namespace

std::vector<Word> SplitIntoWords(std::string_view line, const Places& places) {
    std::vector<Word> words;
    for (;;) {
        line.remove_prefix(std::min(line.find_first_not_of(kBlanks), line.size()));
        if (line.empty() || (words.empty() && line[0] == '#'))
            return words;
        if (words.empty() && Platform::ToUtf8(Platform::FromUtf8(line)) != line)
            throw std::invalid_argument("the line is not UTF-8");
        words.push_back(TakeWord(line, places));
    }
}

std::string Quoted(std::wstring_view text) {
    std::string quoted = "\"";
    for (const char byte : Platform::ToUtf8(text)) {
        if (byte == '"' || byte == '\\' || byte == '\n')
            quoted += '\\';
        quoted += byte == '\n' ? 'n' : byte;
    }
    return quoted + '"';
}

std::wstring WithSingleBlanks(std::wstring_view text) {
    std::wstring result;
    for (const wchar_t unit : text) {
        if (!IsBlank(unit))
            result += unit;
        else if (!result.empty() && result.back() != L' ')
            result += L' ';
    }
    if (result.ends_with(L' '))
        result.pop_back();
    return result;
}

} // namespace Probe::Drive
