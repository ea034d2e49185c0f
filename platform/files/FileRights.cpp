#include "platform/files/FileRights.h"

#include <cerrno>
#include <cstdlib>
#include <grp.h>
#include <pwd.h>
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

// The C library's functions would change all threads.

bool SetGroupsOfThread(const Groups& groups) {
    return syscall(SYS_setgroups, groups.size(), groups.data()) == 0;
}

/// The effective ones, with which root's capabilities come and go. The files in /proc/sys heed no others.
bool SetUserOfThread(uid_t user) {
    return syscall(SYS_setresuid, -1, user, -1) == 0;
}

bool SetGroupOfThread(gid_t group) {
    return syscall(SYS_setresgid, -1, group, -1) == 0;
}

} // namespace

FileRights::FileRights(DWORD user)
    : m_changes(user != geteuid()), m_ownUser(geteuid()), m_ownGroup(getegid()), m_ownGroups(GroupsOfThread()) {
    if (!m_changes)
        return;
    const Groups groups = GroupsOf(user);
    if (!SetGroupsOfThread(groups))
        throw std::system_error(errno, std::generic_category());
    if (!SetGroupOfThread(groups.front()) || !SetUserOfThread(user)) {
        Restore();
        throw std::system_error(EPERM, std::generic_category());
    }
}

void FileRights::Restore() const {
    if (!SetUserOfThread(m_ownUser) || !SetGroupOfThread(m_ownGroup) || !SetGroupsOfThread(m_ownGroups))
        std::abort(); // the thread would go on with foreign rights
}

FileRights::~FileRights() {
    if (m_changes)
        Restore();
}

} // namespace Platform
