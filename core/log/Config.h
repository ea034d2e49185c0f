#pragma once

#include "core/log/ParsedConfig.h"

#include <map>
#include <mutex>

namespace VeskLog {

/// Where a process logs and what. Any thread may read and change it; a reader never sees half a change.
class Config {
public:
    explicit Config(std::wstring path) : m_path(std::move(path)) {}

    /// The log file; empty when logging is off.
    const std::wstring& Path() const { return m_path; }

    /// A category without an entry follows that of the empty name.
    LevelSet Levels(std::wstring_view category) const;
    bool Allows(lvl level, std::wstring_view category) const;

    void SetLevels(const std::wstring& category, const LevelSet& levels);
    /// Replaces all entries, unless the text failed to parse.
    void Apply(const ParsedConfig& parsed);

private:
    using LevelMap = std::map<std::wstring, LevelSet, std::less<>>;

    const LevelSet& Find(std::wstring_view category) const;

    const std::wstring m_path;
    mutable std::mutex m_mutex;
    LevelMap m_levels{{L"", {}}};
};

/// The process's configuration. The first call fixes the file's path and loads the levels.
Config& GetConfig();

/// "<desktop>/<program>_Log/<dd.mm.yyyy>_<process id>.log"; empty unless that folder exists.
std::wstring LogFilePath();

// These work on the process's configuration.

/// Applies the log folder's "log.cfg", or "{*}" when the folder has none.
void LoadConfig();
void ApplyConfig(const ParsedConfig& parsed);
/// Switches every category off.
void ResetConfig();
void SetCategoryLevels(const std::wstring& category, const LevelSet& levels);
LevelSet CategoryLevels(std::wstring_view category);

} // namespace VeskLog
