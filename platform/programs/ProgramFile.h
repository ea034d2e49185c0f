#pragma once

#include <filesystem>
#include <string>

namespace Platform {

/// In the folder of an installed program: here each version's files lie in a folder of their own, and links in the
/// program's folder lead to those of the current one (installer/README.md).
constexpr char kVersionsFolder[] = ".versions";

/// The path by which others know a program's file, whichever version's folder it lies in.
std::filesystem::path KnownPath(const std::filesystem::path& file);

/// That path of the running program, or else the one that was set. Empty on failure.
std::filesystem::path GetProgramFile();

/// For a test drive, which runs the program inside its own.
void SetProgramFile(std::string path);

} // namespace Platform
