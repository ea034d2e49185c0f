#include "platform/programs/ProgramFile.h"

namespace Platform {
namespace {

/// Also the right one when another file has taken the program's place, which the system tells by a suffix.
std::filesystem::path RunningProgramFile() {
    constexpr std::string_view kReplaced = " (deleted)";
    constexpr char kProgram[] = "/proc/self/exe";
    std::error_code error;
    std::string path = std::filesystem::read_symlink(kProgram, error);
    if (path.ends_with(kReplaced) && std::filesystem::hard_link_count(kProgram, error) == 0)
        path.resize(path.size() - kReplaced.size());
    return path;
}

/// Empty unless it was set.
std::filesystem::path& GivenProgramFile() {
    static std::filesystem::path path;
    return path;
}

} // namespace

std::filesystem::path KnownPath(const std::filesystem::path& file) {
    const std::filesystem::path versions = file.parent_path().parent_path();
    return versions.filename() == kVersionsFolder ? versions.parent_path() / file.filename() : file;
}

std::filesystem::path GetProgramFile() {
    return GivenProgramFile().empty() ? KnownPath(RunningProgramFile()) : GivenProgramFile();
}

void SetProgramFile(std::string path) {
    GivenProgramFile() = std::move(path);
}

} // namespace Platform
