#include "update/settings/Schedule.h"

#include "core/fs/Operations.h"
#include "update/settings/UpdateRoot.h"
#include "update/settings/UpdateSettings.h"

namespace UpdateUtil::RegistryHelper {

bool IsUpdateDue() {
    return IsPeriodElapsed(GetLastUpdateTime(), GetUpdatePeriod());
}

bool IsAutoInstallDue() {
    return GetAutoInstall() && IsUpdateDue();
}

bool IsStatDispatchDue() {
    return IsPeriodElapsed(GetLastStatDispatchTime(), UpdatePeriod::Weekly);
}

bool IsServerCheckDue() {
    const std::wstring list = GetInfolistPath();
    if (!FileExists(list))
        return true;
    return IsPeriodElapsed(GetFileModificationTime(list), GetAutoInstall() ? GetUpdatePeriod() : UpdatePeriod::Weekly);
}

bool IsUpdateCheckDue() {
    return (IsServerCheckDue() && !IsManualUpdateMode()) || IsAutoInstallDue();
}

} // namespace UpdateUtil::RegistryHelper
