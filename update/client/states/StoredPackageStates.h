#pragma once

#include "update/client/PackageStatesTracker.h"

namespace UpdateUtil {
class UpdateUtilContext;
}

/// Of the same package and version. What follows "~" doesn't count.
bool IsSamePackage(const UpdateServerLib::V3::PackageParsedName& first,
                   const UpdateServerLib::V3::PackageParsedName& second);

/// A new row of what the catalogue offers under that name, if it is that version.
std::optional<PackageStatesTracker::PackageCurrentState>
MakePackageState(const UpdateServerLib::V3::PackageParsedName& name, UpdateUtil::UpdateUtilContext& engine);

/// How far earlier runs have come with the packages whose files lie in the store.
std::vector<PackageStatesTracker::PackageCurrentState>
ReadStoredPackageStates(UpdateUtil::UpdateUtilContext& engine, const PackageStatesTracker::RealSizes& sizes);
