#pragma once

#include "tools/samplecity/Edition.h"
#include "tools/samplecity/model/City.h"

#include <span>
#include <string>

namespace SampleCity {

constexpr std::string_view kUsage =
    "usage: samplecity OUT.jqdat [--size town|city|metropolis] [--seed N] [--months N] [--real-names]\n"
    "                  [--dump FOLDER] [--networks FOLDER] [--layers FOLDER]\n"
    "                  [--name NAME] [--issued YYYY-MM-DD] [--countdown SECONDS|none] [--no-splash] [--no-feedback]";

struct CommandLine {
    std::string output;
    Size size = Size::City;
    std::uint32_t seed = 1;
    /// Since the first issue. The edition's date is that much later already.
    std::uint32_t months = 0;
    std::wstring name;
    bool realNames = false;
    /// The town has tiles in its start-up dialog, the other sizes single pictures.
    Edition edition;
    /// Empty for no dump.
    std::string dumpFolder;
    /// Empty for no documents of networks.
    std::string networksFolder;
    /// Empty for no layers.
    std::string layersFolder;
};

/// Takes the arguments after the program's name. Throws std::invalid_argument, saying what is wrong with them.
CommandLine ParseCommandLine(std::span<const std::string> arguments);

} // namespace SampleCity
