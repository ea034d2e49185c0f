#pragma once

#include <filesystem>
#include <fstream>
#include <string>

namespace Testing {

/// A shell script below the scratch folder that may be run.
std::filesystem::path WriteProgram(const std::string& name, const std::string& script);

/// Takes the place of the desktop's opener, which then reports its arguments through a pipe. For fresh processes.
class Opener {
public:
    Opener();

    /// Waits for the next call and gives its one argument.
    std::string Next();

private:
    std::fstream m_pipe;
};

} // namespace Testing
