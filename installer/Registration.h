#pragma once

#include <filesystem>

namespace Installer {

/// The program's picture among the resources.
constexpr int kProgramIcon = 128;

/// Makes the program folder, and tells the machine's settings and the desktop of the program in it: its entry in the
/// menu, and the notifier that starts at log-on. Failures throw, and so does a folder that is not only root's.
void RegisterProgram(const std::filesystem::path& folder);

/// Takes all of that back but the folder.
void UnregisterProgram();

} // namespace Installer
