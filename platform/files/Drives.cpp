#include "platform/files/Drives.h"

#include "platform/files/Paths.h"

#include <algorithm>
#include <linux/magic.h>
#include <sys/vfs.h>

namespace {
constexpr std::uint32_t kNoFileSystem = 0;
constexpr std::uint32_t kNetworkFileSystems[] = {NFS_SUPER_MAGIC, SMB_SUPER_MAGIC, CIFS_SUPER_MAGIC, SMB2_SUPER_MAGIC,
                                                 AFS_SUPER_MAGIC, AFS_FS_MAGIC,    CODA_SUPER_MAGIC, CEPH_SUPER_MAGIC};
constexpr std::uint32_t kJournalingFileSystems[] = {EXT4_SUPER_MAGIC, BTRFS_SUPER_MAGIC, XFS_SUPER_MAGIC};

std::uint32_t FileSystemOf(std::wstring_view path) {
    struct statfs system;
    // The field's sign and width depend on the machine.
    return statfs(Platform::NativePath(path).c_str(), &system) == 0 ? static_cast<std::uint32_t>(system.f_type)
                                                                    : kNoFileSystem;
}

} // namespace

UINT GetDriveTypeW(const wchar_t* path) {
    const std::uint32_t type = FileSystemOf(path);
    if (type == kNoFileSystem)
        return DRIVE_NO_ROOT_DIR;
    return std::ranges::count(kNetworkFileSystems, type) ? DRIVE_REMOTE : DRIVE_FIXED;
}

bool Platform::IsClosedToRoot(const std::wstring& path) {
    return FileSystemOf(path) == FUSE_SUPER_MAGIC;
}

bool Platform::HasJournal(const std::wstring& path) {
    return std::ranges::count(kJournalingFileSystems, FileSystemOf(path)) > 0;
}
