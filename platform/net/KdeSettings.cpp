#include "platform/net/KdeSettings.h"

#include <glib.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <vector>

namespace Platform {
namespace {

std::string Trimmed(const std::string& text) {
    constexpr std::string_view kBlanks = " \t\r\n\v\f";
    const std::size_t start = std::min(text.find_first_not_of(kBlanks), text.size());
    return text.substr(start, text.find_last_not_of(kBlanks) + 1 - start);
}

/// "\s" is a blank at an end of the text.
std::string Unescaped(const std::string& text) {
    constexpr std::string_view kLetters = "stnr\\", kMeanings = " \t\n\r\\";
    std::string plain;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const std::size_t letter = text[at] == '\\' && at + 1 < text.size() ? kLetters.find(text[at + 1]) : text.npos;
        unsigned char code = 0;
        if (letter != text.npos) {
            plain += kMeanings[letter];
            ++at;
        } else if (text.compare(at, 2, "\\x") == 0 && at + 4 <= text.size() &&
                   std::from_chars(&text[at + 2], &text[at + 2] + 2, code, 16).ptr == &text[at + 2] + 2) {
            plain += static_cast<char>(code);
            at += 3;
        } else {
            plain += text[at];
        }
    }
    return plain;
}

/// With the values of the variables "$NAME" and "${NAME}"; "$$" is a dollar.
std::string Expanded(const std::string& text) {
    std::string expanded;
    for (std::size_t at = 0; at < text.size();) {
        if (text[at] != '$' || at + 1 == text.size()) {
            expanded += text[at++];
            continue;
        }
        const std::size_t start = ++at;
        if (text[at] == '$') {
            expanded += text[at++];
            continue;
        }
        const bool isInBraces = text[at] == '{';
        while (at < text.size() && (isInBraces ? text[at] != '}' : g_ascii_isalnum(text[at]) || text[at] == '_'))
            ++at;
        const char* value = std::getenv(text.substr(start + isInBraces, at - start - isInBraces).c_str());
        expanded += value ? value : "";
        at += isInBraces;
    }
    return expanded;
}

struct Entry {
    std::string key;
    std::optional<std::string> text; ///< None when it is deleted.
    bool isLocked = false;
};

/// "KEY[OPTIONS]=TEXT", as "ProxyType[$i]=1". Nothing for a line that says nothing here.
std::optional<Entry> ParseEntry(const std::string& line) {
    const std::size_t equals = std::min(line.find('='), line.size());
    const std::string name = Trimmed(line.substr(0, equals));
    Entry entry;
    entry.key = name.substr(0, name.find('['));
    bool isDeleted = false, isExpanded = false;
    for (std::size_t start = entry.key.size(); start < name.size(); start = name.find('[', start + 1)) {
        const std::size_t end = name.find(']', start);
        if (end == name.npos || name[start + 1] != '$')
            return std::nullopt;
        const std::string options = name.substr(start, end - start);
        entry.isLocked |= options.find('i') != options.npos;
        isExpanded |= options.find('e') != options.npos;
        isDeleted |= options.find('d') != options.npos;
    }
    entry.key = Unescaped(entry.key);
    if (entry.key.empty() || (equals == line.size() && !isDeleted))
        return std::nullopt;
    if (!isDeleted) {
        const std::string text = Unescaped(Trimmed(line.substr(equals + 1)));
        entry.text = isExpanded ? Expanded(text) : text;
    }
    return entry;
}

/// One group, to which each file adds.
class Group {
public:
    explicit Group(const std::string& name) : m_header('[' + name + ']') {}

    /// False when the file is locked as a whole: then no later one counts.
    bool Add(const std::string& path) {
        std::ifstream file(path);
        bool isFileLocked = false, isInside = false, isLockedHere = false, isLockedAfterwards = false;
        for (std::string line; std::getline(file, line);) {
            line = Trimmed(line);
            if (line.starts_with('[') && line.find(']') != line.npos) {
                isFileLocked |= line == "[$i]";
                isInside = line == m_header || line == m_header + "[$i]";
                isLockedHere = isInside && (isFileLocked || line != m_header);
                isLockedAfterwards |= isLockedHere;
            } else if (isInside && !m_isLocked && !line.starts_with('#')) {
                if (std::optional<Entry> entry = ParseEntry(line))
                    Set(std::move(*entry), isLockedHere);
            }
        }
        m_isLocked |= isLockedAfterwards;
        return !isFileLocked;
    }

    std::map<std::string, std::string> GetTexts() const {
        std::map<std::string, std::string> texts;
        for (const auto& [key, entry] : m_entries)
            if (entry.text)
                texts.emplace(key, *entry.text);
        return texts;
    }

private:
    void Set(Entry entry, bool isGroupLocked) {
        entry.isLocked = entry.text && (entry.isLocked || isGroupLocked);
        Entry& known = m_entries[entry.key];
        if (!known.isLocked)
            known = std::move(entry);
    }

    const std::string m_header;
    std::map<std::string, Entry> m_entries;
    bool m_isLocked = false;
};

} // namespace

std::map<std::string, std::string> ReadKdeGroup(const std::string& fileName, const std::string& group) {
    std::vector<std::string> folders{g_get_user_config_dir()};
    for (const char* const* folder = g_get_system_config_dirs(); *folder; ++folder)
        folders.emplace_back(*folder);
    std::ranges::reverse(folders);

    Group found(group);
    for (const std::string& folder : folders)
        if (!found.Add(folder + '/' + fileName))
            break;
    return found.GetTexts();
}

} // namespace Platform
