#include "core/text/Conversion.h"
#include "core/text/Counts.h"
#include "update/client/PackageStatesTracker.h"
#include "update/packages/PackageLists.h"

#include <cmath>

using PackageCurrentState = PackageStatesTracker::PackageCurrentState;

namespace {

std::optional<bool> FindStatus(std::string_view key, PackageStatesTracker::StateType state) {
    const bool isUnpacking = state == PackageStatesTracker::Unpacking || state == PackageStatesTracker::UnpackFailed;
    const std::pair<std::string_view, bool> statuses[] = {
        {"Status", true},
        {"Status.Active", PackageStatesTracker::IsActive(state)},
        {"Status.Error", PackageStatesTracker::IsError(state)},
        {"Status.Downloading", PackageStatesTracker::IsDownloadPhase(state) && !isUnpacking},
        {"Status.Unpacking", isUnpacking},
        {"Status.Downloaded", state == PackageStatesTracker::Downloaded},
        {"Status.Installing", PackageStatesTracker::IsInstallPhase(state)},
        {"Status.Complete", state == PackageStatesTracker::Complete},
        {"Status.LeftOut", state == PackageStatesTracker::LeftOut},
    };
    const auto found = std::ranges::find(statuses, key, &std::pair<std::string_view, bool>::first);
    return found == std::end(statuses) ? std::nullopt : std::optional(found->second);
}

} // namespace

std::wstring FormatPackagePercent(std::uint32_t done, const PackageCurrentState& row) {
    const auto size = static_cast<std::uint32_t>(row.package.dataSize);
    if (size == 0)
        return {};
    return std::to_wstring(static_cast<std::int64_t>(std::floor(static_cast<double>(done) / size * 100 + 0.5))) + L'%';
}

std::string PackageCurrentState::GetPackageStatusValue(std::string_view key) const {
    if (const std::optional<bool> status = FindStatus(key, state))
        return *status ? "1" : "";
    if (key == "Percent")
        return WideToAnsi(FormatPackagePercent(done, *this));
    if (key == "PartSize" && done != 0)
        return WideToAnsi(FileSizeText(done));
    if (key == "Reason")
        return WideToAnsi(reason);
    return key == package.parsedName.name ? std::string(key) : UpdateServerLib::V3::GetPackageFieldText(package, key);
}
