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

bool RegisterTrayNotifierAutostart(bool enable) try {
    VeskCommon::RegistryWrite key(kRunKey.hive, kRunKey.path);
    if (!enable) {
        key.DeleteValue(kEntry);
        return true;
    }
    // The desktop's file may have gone, while the machine's settings still have the entry.
    if (IsTrayNotifierAutostartRegistered() && Platform::NameAutostartEntry(kEntry, kTitle))
        return true;
    return key.SetString(kEntry, GetTrayNotifierCommandLine()) == ERROR_SUCCESS &&
           Platform::NameAutostartEntry(kEntry, kTitle);
} catch (const std::exception&) {
    return false; // only an administrator may change it
}

} // namespace UpdateUtil::RegistryHelper
