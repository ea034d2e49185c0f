#pragma once

#include "platform/Types.h"

#include <string>

constexpr UINT DRIVE_NO_ROOT_DIR = 1;
constexpr UINT DRIVE_FIXED = 3;
constexpr UINT DRIVE_REMOTE = 4;

/// What kind of file system holds the path, which stands for its drive: DRIVE_REMOTE when that is a network's, and
/// DRIVE_NO_ROOT_DIR when there is no such path.
UINT GetDriveTypeW(const wchar_t* path);

namespace Platform {

/// Whether the path lies on a disk that a program serves, as gocryptfs or sshfs. Such a home is mostly open to nobody
/// but its user's own processes: a process of root's can't even take on his rights there.
bool IsClosedToRoot(const std::wstring& path);

/// Whether the path lies on a disk that has either the old file or the new one, whole, if it stops while one replaces
/// the other.
bool HasJournal(const std::wstring& path);

} // namespace Platform
