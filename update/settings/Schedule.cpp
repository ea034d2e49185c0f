#include "update/settings/Schedule.h"

#include "core/fs/Operations.h"
#include "update/settings/UpdateRoot.h"
#include "update/settings/UpdateSettings.h"

namespace UpdateUtil::RegistryHelper {
namespace {

/// The next day's check must find it over.
constexpr std::chrono::hours kRest(12);

} // namespace

bool IsUpdateDue() {
    return IsPeriodElapsed(GetLastUpdateTime(), GetUpdatePeriod());
}

bool IsAutoInstallDue() {
    return GetAutoInstall() && IsUpdateDue();
}

bool IsResting(const std::optional<LocalTime>& since) {
    const LocalTime now = GetLocalNow();
    return since && *since <= now && now < *since + kRest;
}

bool IsNoticeDue(const std::optional<LocalTime>& missed) {
    const auto dayOf = [](LocalTime time) { return std::chrono::floor<std::chrono::days>(time); };
    return !missed || dayOf(*missed) != dayOf(GetLocalNow());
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
