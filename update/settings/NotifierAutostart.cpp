#include "update/settings/NotifierAutostart.h"

#include "core/log/Log.h"
#include "core/registry/RegistryWrite.h"
#include "update/settings/store/Keys.h"

namespace UpdateUtil::RegistryHelper {
namespace {

const Key kRunKey{HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run"};
constexpr const wchar_t* kEntry = L"Velm Update Notifier";

/// Logs when it doesn't.
bool MachineKeyOpens(const Key& key) {
    if (key.Exists())
        return true;
    VeskLog::Log<VeskLog::lvl::ERROR>(kLogChannel) << L"Ошибка чтения реестра HKEY_LOCAL_MACHINE\\" << key.path;
    return false;
}

} // namespace

std::wstring GetTrayNotifierCommandLine() {
    if (!MachineKeyOpens(kProgramKey))
        return {};
    return L'"' + kProgramKey.Read(kProgramFolderValue).value_or(L"") + L"VelmTrayNotifier.exe\" -delayed_start";
}

bool IsTrayNotifierAutostartRegistered() {
    return MachineKeyOpens(kRunKey) && kRunKey.Read(kEntry).value_or(L"") == GetTrayNotifierCommandLine();
}

void RegisterTrayNotifierAutostart(bool enable) try {
    VeskCommon::RegistryWrite key(kRunKey.hive, kRunKey.path);
    if (!enable)
        key.DeleteValue(kEntry);
    else if (!IsTrayNotifierAutostartRegistered())
        key.SetString(kEntry, GetTrayNotifierCommandLine());
} catch (const std::exception&) {
    // Only an administrator may change it.
}

} // namespace UpdateUtil::RegistryHelper
