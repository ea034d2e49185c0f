#include "update/client/NetworkLaunch.h"

#include "core/log/Log.h"
#include "core/registry/RegistryRead.h"
#include "core/system/Module.h"
#include "platform/system/Drives.h"

bool IsNetworkLaunch() {
    const std::wstring program = ModuleFilePath();
    return !program.empty() && IsNetworkPath(program) && !IsLocalInstallation();
}

bool IsNetworkPath(const std::wstring& path) {
    return GetDriveTypeW(path.c_str()) == DRIVE_REMOTE;
}

bool IsLocalInstallation() try {
    VeskCommon::RegistryRead(HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk").GetString(L"path");
    return true;
} catch (const std::exception&) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Network launch") << "Network launch detected!";
    return false;
}
