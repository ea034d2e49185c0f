#pragma once

#include "platform/Types.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace TestPlugin {

/// This copy of the plug-in, and its folder.
HMODULE OwnModule();
std::filesystem::path OwnFolder();

/// The lines "key=value" of "settings.txt" there (README.md), as they are now.
class Settings {
public:
    Settings();

    /// Empty when there is no such line.
    std::wstring Text(const std::wstring& key) const;
    /// The value, cut at its commas.
    std::vector<std::wstring> List(const std::wstring& key) const;
    bool Lists(const std::wstring& key, const std::wstring& item) const;

private:
    std::map<std::wstring, std::wstring> m_values;
};

/// Adds a line to "journal.txt" there.
void WriteToJournal(const std::wstring& line);

} // namespace TestPlugin
