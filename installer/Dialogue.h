#pragma once

#include "installer/CommandLine.h"
#include "installer/InstallerLog.h"

namespace Installer {

/// Installs the package when the user agrees, and shows the result. A user without the rights is asked for an
/// administrator's password. False when the package was not installed.
bool InstallWithDialogue(const CommandLine& line, const InstallerLog& log);

} // namespace Installer
