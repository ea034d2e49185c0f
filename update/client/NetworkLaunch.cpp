#include "update/client/NetworkLaunch.h"

#include "core/log/Log.h"
#include "core/system/Module.h"
#include "platform/files/Drives.h"
#include "update/settings/store/Keys.h"

bool IsNetworkLaunch() {
    const std::wstring program = ModuleFilePath();
    return !program.empty() && IsNetworkPath(program) && !IsLocalInstallation();
}

bool IsNetworkPath(const std::wstring& path) {
    return GetDriveTypeW(path.c_str()) == DRIVE_REMOTE;
}

bool IsLocalInstallation() {
    if (UpdateUtil::RegistryHelper::kProgramKey.Read(L"path"))
        return true;
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Network launch") << "Network launch detected!";
    return false;
}
