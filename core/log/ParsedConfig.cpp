#include "core/log/ParsedConfig.h"

#include "core/text/Characters.h"

#include <optional>

namespace VeskLog {
namespace {

/// Skips white space, and the token too if it comes next.
bool Accept(std::wstring_view& text, std::wstring_view token) {
    text = TrimmedLeft(text);
    if (!text.starts_with(token))
        return false;
    text.remove_prefix(token.size());
    return true;
}

std::optional<lvl> AcceptLevel(std::wstring_view& text) {
    for (const lvl level : AllLevels())
        if (Accept(text, LevelName(level)))
            return level;
    return std::nullopt;
}

LevelSet AcceptLevels(std::wstring_view& text) {
    if (Accept(text, L"*"))
        return AllLevels();
    LevelSet levels;
    while (const auto level = AcceptLevel(text))
        levels.insert(*level);
    return levels;
}

std::optional<category_levels> AcceptEntry(std::wstring_view& text) {
    const std::size_t brace = text.find(L'{');
    if (brace == text.npos)
        return std::nullopt;
    const std::wstring name(Trimmed(text.substr(0, brace)));
    text.remove_prefix(brace + 1);
    const LevelSet levels = AcceptLevels(text);
    if (!Accept(text, L"}"))
        return std::nullopt;
    return category_levels{name, levels};
}

} // namespace

ParsedConfig::ParsedConfig(std::wstring_view text) {
    while (!TrimmedLeft(text).empty()) {
        const auto entry = AcceptEntry(text);
        if (!entry) {
            entries.clear();
            failed = true;
            return;
        }
        entries.push_back(*entry);
    }
}

} // namespace VeskLog
