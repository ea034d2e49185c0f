#pragma once

#include <filesystem>

namespace Installer {

/// Throws when somebody other than root could change the folder, what lies in it, or the way to it: the service runs
/// from there as root. For an installer without root's rights, who so gives nobody more than he has, all is well.
void CheckOnlyRootMayChange(const std::filesystem::path& folder);

} // namespace Installer
