#pragma once

#include "core/text/Conversion.h"
#include "stat/files/StatDirs.h"
#include "testing/TestFiles.h"

#include <cstdio>
#include <gmock/gmock.h>

// All is inline, so that the tests of the folders above can use it too.

namespace Testing {

inline std::filesystem::path StatFolder() {
    return WideToAnsi(UpdateUtil::GetStatDir());
}

inline std::filesystem::path UploadFolder() {
    return WideToAnsi(UpdateUtil::GetStatUploadDir());
}

inline void ClearStatistics() {
    std::filesystem::remove_all(StatFolder());
    std::filesystem::remove_all(UploadFolder());
}

/// The lines that the independent reader prints for the folder's files; it must find no fault in them.
inline std::vector<std::string> ReadStatistics(const std::filesystem::path& folder = StatFolder()) {
    std::set<std::string> files;
    std::error_code absent;
    for (const auto& entry : std::filesystem::directory_iterator(folder, absent))
        if (entry.path().extension() != ".tmp")
            files.insert(entry.path());

    const std::filesystem::path output = ScratchFolder() / "statistics.txt";
    std::ostringstream command;
    command << "python3 " << SourcePath("stat/files/testing/read_statistics.py") << " >" << output;
    for (const std::string& file : files)
        command << ' ' << std::quoted(file);
    EXPECT_EQ(std::system(command.str().c_str()), 0);

    std::vector<std::string> lines;
    std::ifstream printed(output);
    for (std::string line; std::getline(printed, line);)
        lines.push_back(line);
    return lines;
}

} // namespace Testing
