#include "core/links/testing/Opener.h"

#include "testing/TestFiles.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace Testing {

std::filesystem::path WriteProgram(const std::string& name, const std::string& script) {
    const std::filesystem::path path = WriteScratchFile(name, "#!/bin/sh\n" + script);
    std::filesystem::permissions(path, std::filesystem::perms::owner_all);
    return path;
}

Opener::Opener() {
    setenv("PATH", WriteProgram("bin/xdg-open", "echo \"$# $*\" > ~/opened").parent_path().c_str(), 1);
    setenv("TMPDIR", ScratchFolder().c_str(), 1);
    mkfifo((ScratchFolder() / "opened").c_str(), 0600);
    m_pipe.open(ScratchFolder() / "opened");
}

std::string Opener::Next() {
    std::string line;
    std::getline(m_pipe, line);
    EXPECT_TRUE(line.starts_with("1 ")) << line;
    return line.substr(2);
}

} // namespace Testing
