#pragma once

#include "app/shell/Switches.h"

#include <string>
#include <vector>

/// The words of a command line, sorted. A switch may stand anywhere. A word with "/" that is no switch is a path.
struct StartArguments {
    explicit StartArguments(const std::vector<std::wstring>& words);

    bool Has(Switch name) const;
    /// Those that act on the whole process.
    void ApplySwitches() const;

    std::vector<GivenSwitch> switches;
    /// For the root object: the city, then commands with their parameters.
    std::vector<std::wstring> operands;
    /// The first word with "-" that is no switch, or empty.
    std::wstring unknownSwitch;
};

/// The words for a process with another current directory: the city's path is absolute.
std::vector<std::wstring> WithAbsoluteCityPath(std::vector<std::wstring> words);
