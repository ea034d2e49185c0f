#pragma once

#include <filesystem>
#include <string>
#include <string_view>

/// Files for tests. All paths are UTF-8.
namespace Testing {

/// An empty folder of this test process, removed when it ends. It is also the process's home folder.
const std::filesystem::path& ScratchFolder();

/// A file of the source tree, such as "tools/probe/questions/orgs.txt".
std::filesystem::path SourcePath(std::string_view relative);

/// A file of the build tree, such as "bin/samplecity". The folder's TESTS_RUN list sees to it that it exists.
std::filesystem::path BuildPath(std::string_view relative);

/// The sample town's data file, and the folder with its rows as text. Both need TESTS_RUN sample_town.
std::filesystem::path SampleTownPath();
std::filesystem::path SampleTownDump();

/// The whole file; throws when it cannot be read.
std::string ReadBytes(const std::filesystem::path& path);

/// Writes the file below the scratch folder, with the folders that lead to it, and returns its full path.
std::filesystem::path WriteScratchFile(std::string_view relative, std::string_view bytes);

} // namespace Testing
