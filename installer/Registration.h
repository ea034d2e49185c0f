#pragma once

#include <filesystem>

namespace Installer {

/// Makes the program folder, and tells the machine's settings and the desktop of the program in it: its entry in the
/// menu, and the notifier that starts at log-on. Failures throw, and so does a folder that is not only root's.
void RegisterProgram(const std::filesystem::path& folder);

/// Takes all of that back but the folder.
void UnregisterProgram();

} // namespace Installer
