#include "update/settings/NotifierAutostart.h"

#include "core/log/Log.h"
#include "core/registry/RegistryWrite.h"
#include "platform/settings/Autostart.h"
#include "update/settings/store/Keys.h"

namespace UpdateUtil::RegistryHelper {
namespace {

const Key kRunKey{HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run"};
/// Installed machines have this entry, and the ".exe" in its command line (FROZEN.md).
constexpr const wchar_t* kEntry = L"Velm Update Notifier";
constexpr const char* kTitle = "Оповещение об обновлениях Velm";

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
        return key.DeleteValue(kEntry);
    if (!IsTrayNotifierAutostartRegistered())
        key.SetString(kEntry, GetTrayNotifierCommandLine());
    Platform::NameAutostartEntry(kEntry, kTitle);
} catch (const std::exception&) {
    // Only an administrator may change it.
}

} // namespace UpdateUtil::RegistryHelper
