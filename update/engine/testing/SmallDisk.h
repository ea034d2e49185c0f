#pragma once

#include <filesystem>
#include <sched.h>
#include <string>
#include <sys/mount.h>

namespace Testing {

/// Lies on that folder while it lives, for this thread and those that it starts.
class SmallDisk {
public:
    SmallDisk(const std::filesystem::path& folder, const std::string& size) : m_folder(folder) {
        create_directories(folder);
        m_isThere = unshare(CLONE_NEWNS) == 0 && mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                    mount("none", folder.c_str(), "tmpfs", 0, size.c_str()) == 0;
    }
    SmallDisk(const SmallDisk&) = delete;
    SmallDisk& operator=(const SmallDisk&) = delete;
    ~SmallDisk() {
        if (m_isThere)
            umount2(m_folder.c_str(), MNT_DETACH);
    }

    /// Some systems let nobody mount one.
    bool IsThere() const { return m_isThere; }

private:
    const std::filesystem::path m_folder;
    bool m_isThere = false;
};

} // namespace Testing
