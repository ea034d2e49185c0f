#include "update/engine/store/InstalledCity.h"

#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "platform/files/Paths.h"
#include "update/engine/StorePaths.h"
#include "update/engine/store/MsiLookup.h"
#include "update/packages/PackageArchive.h"
#include "update/packages/PackageLists.h"
#include "update/settings/UpdateSettings.h"

#include <map>
#include <mutex>
#include <sys/stat.h>

namespace UpdateUtil {

using Tesvil::file_view;
using namespace UpdateServerLib;
using namespace VeskData;

namespace {

struct FileState {
    /// Also of a copy that has kept its date. A missing file has the earliest time.
    std::pair<std::time_t, long> changed;
    off_t size;
    bool operator==(const FileState&) const = default;
};

FileState GetState(const std::filesystem::path& file) {
    struct stat status {};
    stat(file.c_str(), &status);
    return {{status.st_ctim.tv_sec, status.st_ctim.tv_nsec}, status.st_size};
}

// To read a city whole can take seconds.

/// One that hasn't changed since its mark was made is trusted.
bool IsUntouched(const std::filesystem::path& city, const std::wstring& mark) {
    return GetState(city).changed <= GetState(Platform::NativePath(mark)).changed;
}

/// Reads it again only after a change.
bool IsWhole(const std::filesystem::path& city) {
    static std::mutex mutex;
    static auto& answers = *new std::map<std::filesystem::path, std::pair<FileState, bool>>; // also for threads at exit
    const std::lock_guard lock(mutex);
    auto& [state, isWhole] = answers[city];
    if (const FileState present = GetState(city); state != present) {
        isWhole = is_whole_data_file(AnsiToWide(city.native()));
        state = present;
    }
    return isWhole;
}

/// Unordered when what lies there is damaged, missing or another city; equivalent when the other file is no sound city.
std::partial_ordering CompareIssues(const std::filesystem::path& place, const file_view& other,
                                    const std::wstring& mark = {}) try {
    const data_file_header header = vesk_data_file(other, true).get_header();
    try {
        const file_view present{file_view::reader_type(AnsiToWide(place.native()))};
        const data_file_header found = vesk_data_file(present, true).get_header();
        const bool isSame = found == header && present.size() == other.size(), isOlder = found.bd < header.bd;
        if (found.name == header.name && (isOlder || (isSame && IsUntouched(place, mark)) || IsWhole(place)))
            return found.bd <=> header.bd;
    } catch (const std::exception&) {
        // Whatever it is, nobody can open it.
    }
    return std::partial_ordering::unordered;
} catch (const std::exception&) {
    return std::partial_ordering::equivalent;
}

} // namespace

std::partial_ordering CompareWithInstalled(const V3::PackageInfo& installed) try {
    const std::filesystem::path program = Platform::NativePath(RegistryHelper::GetProgramFolder());
    const std::wstring kept = MsiLookup::FindMsiPath(installed.fullName);
    if (!HasCategory(installed, V3::PackageCategory::City) || program.empty() || kept.empty())
        return std::partial_ordering::equivalent;
    const file_view::reader_type reader(kept);
    const PackageArchive package(Platform::NativePath(kept));
    const std::wstring mark = GetInstalledDir() + AnsiToWide(installed.parsedName.name) + L".mark";
    std::partial_ordering all = std::partial_ordering::equivalent;
    for (const PackageArchive::File& file : package.GetFiles())
        if (const auto order = CompareIssues(program / file.path, file_view(reader, file.offset, file.size), mark);
            std::is_eq(all) || !std::is_gteq(order))
            all = order;
    return all;
} catch (const std::exception&) {
    return std::partial_ordering::equivalent;
}

bool IsLaterIssue(const std::filesystem::path& place, const std::filesystem::path& other) try {
    return std::is_gt(CompareIssues(place, file_view(file_view::reader_type(AnsiToWide(other.native())))));
} catch (const std::exception&) {
    return false;
}

} // namespace UpdateUtil
