#pragma once

#include "core/file/FileWrite.h"

#include <optional>
#include <vector>

// How several programs work in one folder without a lock: a file is read, replaced and deleted only by the one who
// holds it, and a file that somebody else holds is passed over.

namespace Stat {

using HeldFile = Tesvil::file_write_win32;

/// The paths of the files that match the pattern, in the order of their names. The folder ends with a separator.
std::vector<std::wstring> ListFiles(const std::wstring& folder, const std::wstring& pattern);

/// With its parents; true when it is there afterwards.
bool MakeFolder(const std::wstring& folder);

/// For a folder that does not exist: whether it could be made.
bool MayWriteIn(const std::wstring& folder);

/// Nothing when the file is busy, gone or forbidden.
std::optional<HeldFile> TryHold(const std::wstring& path);

/// A number from 0 to 999999, for the name of a new file.
std::wstring RandomFileNumber();

/// A new, empty file FOLDER PREFIX number SUFFIX, in a folder that is made if need be. Nothing when many tries fail.
std::optional<HeldFile> CreateNumberedFile(const std::wstring& folder, const std::wstring& prefix,
                                           const std::wstring& suffix);

/// Puts a file with these bytes at the path in one step. When it throws or is killed, what was there stays whole.
void WriteWhole(const std::wstring& path, std::string_view bytes);

/// The same for a held file, which is let go. One that is still empty does not stay behind after a failure.
void Replace(HeldFile file, std::string_view bytes);

/// Deletes the files, and what killed writers have left of their new versions, before letting them go.
void Delete(std::vector<HeldFile> files);

} // namespace Stat
