#pragma once

#include <filesystem>

namespace Installer {

/// Throws when a link in the folder DIR of a whole system (platform/files/ShellFolders.h) leads out of DIR, where
/// installing or removing would follow it.
void CheckNothingLeadsOut();

/// Throws when somebody other than root could change the folder, what lies in it, or the way to it: the service runs
/// from there as root. An installer without root's rights checks nothing: it gives nobody more than its user has.
void CheckOnlyRootMayChange(const std::filesystem::path& folder);

} // namespace Installer
