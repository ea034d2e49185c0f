#pragma once

#include "platform/settings/Registry.h"

#include <optional>
#include <string>

namespace UpdateUtil::RegistryHelper {

constexpr const wchar_t* kLogChannel = L"Registry Helper";

struct Key {
    bool Exists() const;
    /// Nothing when the key or the value is missing, or the value is no text.
    std::optional<std::wstring> Read(const std::wstring& name) const;
    /// Creates the key when it is missing. A failure is ignored.
    void Write(const std::wstring& name, const std::wstring& text) const;

    HKEY hive;
    const wchar_t* path;
};

inline const Key kProgramKey{HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk\\"};
inline const Key kSettingsKey{HKEY_CURRENT_USER, L"Software\\Kestra\\VeskUpdate\\Settings\\"};
inline const Key kServersKey{HKEY_CURRENT_USER, L"Software\\Kestra\\VeskUpdate\\Settings\\Servers"};
inline const Key kStatusKey{HKEY_CURRENT_USER, L"Software\\Kestra\\VeskUpdate\\Updates\\Status\\"};
inline const Key kStoppedKey{HKEY_CURRENT_USER, L"Software\\Kestra\\VeskUpdate\\Updates\\Stopped\\"};

constexpr const wchar_t* kProgramFolderValue = L"VeskRoot";

} // namespace UpdateUtil::RegistryHelper
