#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <optional>

namespace Probe::Drive {

struct Options {
    std::function<int(int argc, char** argv)> entry; ///< The program's.
    std::filesystem::path script;
    std::filesystem::path city;
    std::filesystem::path programs; ///< The folder of the programs.
    std::optional<std::filesystem::path> home;
    std::filesystem::path out = "."; ///< For pictures.
    bool bus = false;
    int scale = 100; ///< The desktop's, in percent.
    /// Real time, after which a program that was never idle counts as hanging. A loaded machine may need minutes to
    /// start it.
    std::chrono::seconds patience{300};
};

/// Plays a script (tools/probe/DRIVE.md) in processes of its own, which are copies of the calling one and write to its
/// standard streams. Returns 0, 1 for a step that failed, or 2 for a script that can't be read.
int RunScript(const Options& options);

} // namespace Probe::Drive
