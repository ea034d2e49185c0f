#pragma once

#include <filesystem>
#include <set>
#include <string>

namespace Installer {

// What this computer lacks for a file to be loaded, by the system's own loader, which runs nothing of it: libraries,
// versions of them, or else a symbol. Nothing for what is neither a program nor a library. Both throw for what was
// built for another processor.

/// Of a program, or a library that lies beside it.
std::set<std::string> FindMissing(const std::filesystem::path& file);

/// Of a plug-in, whose descriptor lies below the folder of its program. It also finds all that lies in that folder.
std::set<std::string> FindMissingOfPlugin(const std::filesystem::path& program,
                                          const std::filesystem::path& descriptor);

} // namespace Installer
