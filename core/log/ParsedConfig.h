#pragma once

#include "core/log/Level.h"

#include <string>
#include <vector>

namespace VeskLog {

struct category_levels {
    /// The empty name stands for every category that has no entry.
    std::wstring name;
    LevelSet levels;
    bool operator==(const category_levels&) const = default;
};

/// A configuration text: any number of `name{levels}`, where levels are "*" or printed level names.
/// "{ERROR} SysInfo{INFO ERROR}" is one. INFO needs the blank after it.
struct ParsedConfig {
    explicit ParsedConfig(std::wstring_view text);
    ParsedConfig(const wchar_t* first, const wchar_t* end) : ParsedConfig(std::wstring_view(first, end)) {}

    /// In the order of the text; none when it failed.
    std::vector<category_levels> entries;
    bool failed = false;
};

} // namespace VeskLog
