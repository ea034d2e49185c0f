#pragma once

#include "platform/files/FileInformation.h"

#include <cstdint>
#include <string_view>
#include <vector>

// Both "\" and "/" separate the names of a path.

/// Throw Tesvil::exception when there is no such file, or it has 2 GiB or more.
std::uint32_t GetFileSizeOrThrow(const std::string& path);
std::uint32_t GetFileSizeOrThrowW(const std::wstring& path);

/// With its final separator; empty for a bare name.
std::wstring GetFileDirectory(const std::wstring& path);
/// Without the folder and the last extension.
std::string GetFileNameFromPath(const std::string& path);
std::string ToBackslashPath(std::string path);

/// Whether the folder exists afterwards.
bool CreateDirectoryRecursive(const std::wstring& folder);
/// The same for the folder that is to hold the file.
bool CreateFileFolder(const std::wstring& path);

/// Deletes what it can, silently. Links are not followed.
void DeleteFolderTree(const std::string& path);

/// Throws std::runtime_error when the file cannot be read.
std::string ReadWholeFile(const std::wstring& path);

/// The key is repeated over the text; an empty one changes nothing.
void XorWithKey(std::string& text, std::string_view key);

namespace EnumFiles {

enum class Kind { All, Files, Folders };

/// The entries that match, without "." and "..". Throws Tesvil::exception only for an empty pattern.
std::vector<WIN32_FIND_DATAW> EnumSubFiles(const std::wstring& pattern, Kind kind);
std::vector<WIN32_FIND_DATAW> EnumSubFiles(const std::string& pattern, Kind kind);

} // namespace EnumFiles
