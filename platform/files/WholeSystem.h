#pragma once

#include <filesystem>
#include <string>

// A whole system may lie in a folder DIR: then the environment names DIR/var/lib as the machine's folder. Its files
// hold the paths that hold when DIR is "/".

namespace Platform {

/// DIR; empty when the environment names none.
std::filesystem::path FolderOfSystem();

// Without such a folder, these two change nothing.

/// The path by which that system knows a file in it.
std::filesystem::path PathInSystem(const std::filesystem::path& file);
/// Where the file lies that the system knows by this path. Takes both kinds of separators.
std::wstring PathOfSystemFile(const std::wstring& path);

/// Whether the path leads to the folder, or to something in it. Looks at no disk.
bool IsBelow(const std::filesystem::path& folder, const std::filesystem::path& path);

} // namespace Platform
