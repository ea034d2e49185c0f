#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

/// The plug-ins that the user has disabled, by the paths of their descriptors. Each entry is a key "itemN" with the
/// value "path", below "plugins\prohibit_by_path" in the common settings.
class ProhibitedPlugins {
public:
    /// As the registry was at the first question. What cannot be read prohibits nothing.
    bool Contains(const std::wstring& descriptorPath);

    /// Removes every entry of the path, or adds one if it has none. Throws std::runtime_error when the registry
    /// refuses.
    void Save(const std::wstring& descriptorPath, bool enabled);

private:
    void Load(bool renumber);

    std::map<std::wstring, std::set<std::wstring>> m_keysByPath;
    bool m_loaded = false;
    /// As of the last Load that renumbered.
    std::uint64_t m_highestNumber = 0;
};
