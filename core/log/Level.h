#pragma once

#include <set>
#include <string_view>

namespace VeskLog {

enum lvl : int { TRACE, INFO, ERROR, FATAL };

using LevelSet = std::set<lvl>;

LevelSet AllLevels();

/// Always five characters: that of INFO ends in a blank. Throws Tesvil::exception for a value that is no level.
std::wstring_view LevelName(lvl level);

} // namespace VeskLog
