#include "platform/files/Abandoned.h"

#include <ctime>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

namespace Platform {
namespace {

/// Old, so that nothing is taken which its maker has yet to claim; and not what others have put there to be cleaned up.
bool IsOwnAndOld(const fs::path& path) {
    constexpr std::time_t kDay = 24 * 60 * 60;
    struct stat status {};
    return lstat(path.c_str(), &status) == 0 && status.st_uid == geteuid() &&
           status.st_mtime < std::time(nullptr) - kDay;
}

} // namespace

void ForEachAbandoned(const fs::path& folder, std::string_view mark,
                      const std::function<void(const fs::path&)>& visit) {
    std::vector<fs::path> found;
    std::error_code failure; // no folder, nothing in it
    for (fs::directory_iterator entry(folder, failure), end; !failure && entry != end; entry.increment(failure))
        if (entry->path().filename().native().find(mark) != std::string::npos)
            found.push_back(entry->path());
    for (const fs::path& path : found)
        if (IsOwnAndOld(path))
            visit(path);
}

} // namespace Platform
