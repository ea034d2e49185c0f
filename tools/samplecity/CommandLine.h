#pragma once

#include "tools/samplecity/model/City.h"

#include <span>
#include <string>

namespace SampleCity {

constexpr std::string_view kUsage =
    "usage: samplecity OUT.jqdat [--size town|city|metropolis] [--seed N] [--dump FOLDER]";

struct CommandLine {
    std::string output;
    Size size = Size::City;
    std::uint32_t seed = 1;
    /// Empty for no dump.
    std::string dumpFolder;
};

/// Takes the arguments after the program's name. Throws std::invalid_argument, saying what is wrong with them.
CommandLine ParseCommandLine(std::span<const std::string> arguments);

} // namespace SampleCity
