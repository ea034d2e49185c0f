#include "testing/OutputOf.h"

#include <cstdio>
#include <stdexcept>

namespace Testing {

std::string OutputOf(const std::string& command, int* status) {
    std::FILE* stream = popen(command.c_str(), "r");
    if (!stream)
        throw std::runtime_error("can't run " + command);
    std::string output;
    for (int byte; (byte = std::fgetc(stream)) != EOF;)
        output += static_cast<char>(byte);
    const int ended = pclose(stream);
    if (status)
        *status = ended;
    return output;
}

} // namespace Testing
