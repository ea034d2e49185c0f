#pragma once

#include "core/registry/RegistryWrite.h"

#include <gmock/gmock.h>

/// Begins with empty registries.
class SettingsFixture : public testing::Test {
protected:
    SettingsFixture() {
        RegDeleteTreeW(HKEY_CURRENT_USER, L"Software");
        RegDeleteTreeW(HKEY_LOCAL_MACHINE, L"Software");
    }

    /// These make their key.
    static VeskCommon::RegistryWrite UserKey(const std::wstring& below = L"Settings") {
        return {HKEY_CURRENT_USER, L"Software\\Kestra\\VeskUpdate\\" + below};
    }
    static VeskCommon::RegistryWrite ProgramKey(const std::wstring& below = {}) {
        return {HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk\\" + below};
    }
    static VeskCommon::RegistryWrite OldOptionsKey() { return ProgramKey(L"Common\\OldUpdateClientOptions"); }

    static std::wstring Setting(const std::wstring& name) { return UserKey().GetString(name, L"(missing)"); }
};
