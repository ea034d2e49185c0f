#include "platform/system/FileRights.h"

#include <cerrno>
#include <cstdlib>
#include <grp.h>
#include <pwd.h>
#include <sys/fsuid.h>
#include <sys/syscall.h>
#include <system_error>
#include <unistd.h>
#include <vector>

namespace Platform {
namespace {

constexpr gid_t kNoGroup = 65534;
constexpr int kMostGroups = 65536;

using Groups = std::vector<gid_t>;

/// The user's own group first. One whom the system doesn't know by name has none.
Groups GroupsOf(uid_t user) {
    passwd entry{};
    passwd* found = nullptr;
    std::vector<char> texts(16 * 1024);
    if (getpwuid_r(user, &entry, texts.data(), texts.size(), &found) != 0 || !found)
        return {kNoGroup};

    int count = kMostGroups;
    Groups groups(count);
    if (getgrouplist(entry.pw_name, entry.pw_gid, groups.data(), &count) < 0)
        return {entry.pw_gid};
    groups.resize(count);
    return groups;
}

Groups GroupsOfThread() {
    Groups groups(std::max(0, getgroups(0, nullptr)));
    groups.resize(std::max(0, getgroups(static_cast<int>(groups.size()), groups.data())));
    return groups;
}

/// The C library's function would change all threads.
bool SetGroupsOfThread(const Groups& groups) {
    return syscall(SYS_setgroups, groups.size(), groups.data()) == 0;
}

/// Both calls tell only what was before.
bool SetFileUser(uid_t user, gid_t group) {
    setfsgid(group);
    setfsuid(user);
    return setfsgid(-1) == static_cast<int>(group) && setfsuid(-1) == static_cast<int>(user);
}

} // namespace

FileRights::FileRights(DWORD user) : m_changes(user != geteuid()), m_ownGroups(GroupsOfThread()) {
    if (!m_changes)
        return;
    const Groups groups = GroupsOf(user);
    if (!SetGroupsOfThread(groups))
        throw std::system_error(errno, std::generic_category());
    if (!SetFileUser(user, groups.front())) {
        Restore();
        throw std::system_error(EPERM, std::generic_category());
    }
}

void FileRights::Restore() const {
    if (!SetFileUser(geteuid(), getegid()) || !SetGroupsOfThread(m_ownGroups))
        std::abort(); // the thread would go on with foreign rights
}

FileRights::~FileRights() {
    if (m_changes)
        Restore();
}

} // namespace Platform
