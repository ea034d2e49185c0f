#include "platform/files/LockPlace.h"

#include <cerrno>
#include <fcntl.h>
#include <map>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Platform {
namespace {

struct Traits {
    bool hasLocks = true;
    bool showsOwner = true;
};

/// A file that nobody else sees; -1 when none can be made.
int OpenNameless(const fs::path& folder) {
    const int file = open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (file >= 0 || (errno != EOPNOTSUPP && errno != EISDIR && errno != EINVAL))
        return file;
    std::string name = folder / ".vesk-lock-XXXXXX";
    const int named = mkostemp(name.data(), O_CLOEXEC);
    if (named >= 0)
        unlink(name.c_str());
    return named;
}

/// What can't be written to is taken for an ordinary one.
Traits TryOut(const fs::path& folder) {
    const int file = OpenNameless(folder);
    if (file < 0)
        return {};
    struct flock range {
        .l_type = F_WRLCK, .l_whence = SEEK_SET, .l_len = 1
    };
    struct stat status {};
    const Traits traits{.hasLocks = fcntl(file, F_SETLK, &range) == 0,
                        .showsOwner = fstat(file, &status) != 0 || status.st_uid == geteuid()};
    close(file);
    return traits;
}

fs::path ExistingPartOf(fs::path folder) {
    while (folder.has_relative_path() && access(folder.c_str(), F_OK) != 0)
        folder = folder.parent_path();
    return folder;
}

Traits TraitsOf(const fs::path& folder) {
    static auto& mutex = *new std::mutex; // threads may still ask at exit
    static auto& known = *new std::map<fs::path, Traits>;
    const std::lock_guard lock(mutex);
    const auto [found, isNew] = known.try_emplace(folder);
    if (isNew)
        found->second = TryOut(ExistingPartOf(folder));
    return found->second;
}

} // namespace

bool HasLocks(const fs::path& folder) {
    return TraitsOf(folder).hasLocks;
}

fs::path LockFolderFor(const fs::path& folder) {
    const Traits traits = TraitsOf(folder);
    const fs::path local = traits.hasLocks && traits.showsOwner ? fs::path() : LocalLockFolder();
    return local.empty() ? folder : local;
}

fs::path LocalLockFolder() {
    const fs::path folder = "/tmp/vesk-objects-" + std::to_string(geteuid());
    struct stat status {};
    if ((mkdir(folder.c_str(), S_IRWXU) != 0 && errno != EEXIST) || lstat(folder.c_str(), &status) != 0)
        return {};
    const bool isOwn = S_ISDIR(status.st_mode) && status.st_uid == geteuid() && !(status.st_mode & (S_IRWXG | S_IRWXO));
    errno = EACCES;
    return isOwn ? folder : "";
}

} // namespace Platform
