#include "platform/system/Abandoned.h"

#include <vector>

namespace fs = std::filesystem;

namespace Platform {
namespace {

/// So that nothing is taken which its maker has yet to claim.
bool IsOld(const fs::path& path) {
    std::error_code unknown;
    const auto changed = fs::last_write_time(path, unknown);
    return !unknown && changed < fs::file_time_type::clock::now() - std::chrono::hours(24);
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
        if (IsOld(path))
            visit(path);
}

} // namespace Platform
