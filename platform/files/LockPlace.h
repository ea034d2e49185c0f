#pragma once

#include <filesystem>

// Where several programs can agree by locks. Some network disks have none, or show the user's own files as another's.

namespace Platform {

/// Whether files that lie in the folder can be locked. Only looked at once.
bool HasLocks(const std::filesystem::path& folder);

/// LocalLockFolder, if it can be had and the folder's files can't be locked, or aren't seen to be the user's.
std::filesystem::path LockFolderFor(const std::filesystem::path& folder);

/// On this computer, and for this user alone: what others have put in its place is refused. Empty, with errno, when it
/// can't be had.
std::filesystem::path LocalLockFolder();

} // namespace Platform
