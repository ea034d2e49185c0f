#include "update/client/states/StoredPackageStates.h"

#include "update/engine/IPackageFilesStorage.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/StorePaths.h"
#include "update/engine/UpdateUtilContext.h"

using namespace UpdateUtil;
using UpdateServerLib::V3::PackageParsedName;
using FileData = IPackageFilesStorage::FileData;
using FileType = IPackageFilesStorage::FileType;
using PackageCurrentState = PackageStatesTracker::PackageCurrentState;

namespace {

void TakeProgress(PackageCurrentState& row, const FileData& file) {
    if (!file.isPartial)
        row.state = file.fileType == FileType::Msi ? PackageStatesTracker::Downloaded : PackageStatesTracker::Unpacking;
    const bool isWhole = !file.isPartial && file.fileType != FileType::Delta;
    row.done = isWhole ? static_cast<std::uint32_t>(row.package.dataSize) : file.size;
}

} // namespace

bool IsSamePackage(const PackageParsedName& first, const PackageParsedName& second) {
    return first.name == second.name && first.version == second.version;
}

std::optional<PackageCurrentState> MakePackageState(const PackageParsedName& name, UpdateUtilContext& engine) {
    const auto snapshot = engine.GetPackagesCatalog()->GetSnapshot();
    for (const SharedPackages& packages : {snapshot->GetUpdates(), snapshot->GetNotInstalled()}) {
        const auto found = packages->find(name.name);
        if (found == packages->end())
            continue;
        if (!IsSamePackage(found->second.parsedName, name))
            return std::nullopt;
        return PackageCurrentState{.package = found->second, .isUpdate = packages == snapshot->GetUpdates()};
    }
    return std::nullopt;
}

std::vector<PackageCurrentState> ReadStoredPackageStates(UpdateUtilContext& engine,
                                                         const PackageStatesTracker::RealSizes& sizes) {
    std::vector<PackageCurrentState> rows;
    const auto files = engine.GetPackageFilesStorage()->ScanTempFiles(sizes);
    for (const auto& [name, file] : *files) {
        if (auto row = MakePackageState(file.parsedName, engine)) {
            TakeProgress(*row, file);
            rows.push_back(std::move(*row));
        }
    }
    return rows;
}
