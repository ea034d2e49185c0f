#include "platform/files/Drives.h"

#include "platform/files/Paths.h"

#include <algorithm>
#include <linux/magic.h>
#include <sys/vfs.h>

namespace {
constexpr std::uint32_t kNetworkFileSystems[] = {NFS_SUPER_MAGIC, SMB_SUPER_MAGIC, CIFS_SUPER_MAGIC, SMB2_SUPER_MAGIC,
                                                 AFS_SUPER_MAGIC, AFS_FS_MAGIC,    CODA_SUPER_MAGIC, CEPH_SUPER_MAGIC};
} // namespace

UINT GetDriveTypeW(const wchar_t* path) {
    struct statfs system;
    if (statfs(Platform::NativePath(path).c_str(), &system) != 0)
        return DRIVE_NO_ROOT_DIR;
    // The field's sign and width depend on the machine.
    const auto type = static_cast<std::uint32_t>(system.f_type);
    return std::ranges::count(kNetworkFileSystems, type) ? DRIVE_REMOTE : DRIVE_FIXED;
}
