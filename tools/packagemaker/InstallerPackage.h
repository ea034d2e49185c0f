#pragma once

#include <filesystem>
#include <string_view>

namespace PackageMaker {

/// Writes the mark and all that the folder holds, in the order of the names, as an ".msi" file (update/PACKAGES.md).
/// Throws for what such a file cannot hold: a link, a device, a name with a backslash or one that is too long.
void WriteInstallerPackage(const std::filesystem::path& path, std::string_view mark,
                           const std::filesystem::path& folder);

} // namespace PackageMaker
