#pragma once

#include "update/packages/PackageInfo.h"

#include <filesystem>

namespace PackageMaker {

/// Throws, with the file's name and the reason, for a city's data file in the folder that the program would not open,
/// and for a package of a city whose folder has none.
void CheckCityFiles(const UpdateServerLib::V3::PackageInfo& package, const std::filesystem::path& folder);

} // namespace PackageMaker
