#pragma once

#include <functional>
#include <string>
#include <vector>

/// The paths of the cities that were open before, kept in the settings with the time of their last use. Trouble with
/// the settings never reaches the caller.
class RecentUsedBases {
public:
    /// The program's. It reads the settings on first use.
    static RecentUsedBases& Instance();

    RecentUsedBases();

    /// Makes the path the newest.
    void Add(const std::wstring& path);

    // The city's name, for when the file can no longer tell it. Empty when none was set.
    static void SetCity(const std::wstring& path, const std::wstring& name);
    static std::wstring GetCity(const std::wstring& path);

    /// Shows the predicate the paths, newest first, until it accepts one, and tells whether it did.
    bool FindNewest(const std::function<bool(const std::wstring& path)>& predicate) const;

    /// For the next start, which opens them all again.
    void KeepOpen(const std::vector<std::wstring>& paths);
    /// In the same order; none from the second call on.
    std::vector<std::wstring> TakeKeptOpen();

private:
    /// Oldest first.
    std::vector<std::wstring> m_paths;
};
