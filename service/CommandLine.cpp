#include "service/CommandLine.h"

#include <optional>
#include <strings.h>

namespace {

constexpr std::pair<const char*, ServiceSwitch> kSwitches[] = {
    {"UnregServer", ServiceSwitch::UnregServer},
    {"RegServer", ServiceSwitch::RegServer},
    {"UnregServerPerUser", ServiceSwitch::UnregServerPerUser},
    {"RegServerPerUser", ServiceSwitch::RegServerPerUser},
    {"Service", ServiceSwitch::Service},
};

ServiceSwitch SwitchNamed(const std::string& word) {
    for (const auto& [name, found] : kSwitches)
        if (strcasecmp(word.c_str(), name) == 0)
            return found;
    return ServiceSwitch::None;
}

} // namespace

ServiceSwitch FindServiceSwitch(const std::vector<std::string>& arguments) {
    std::string line;
    for (const std::string& argument : arguments)
        line += argument + ' ';

    ServiceSwitch decisive = ServiceSwitch::None;
    for (std::size_t mark = 0; (mark = line.find_first_of("-/", mark)) != line.npos;) {
        ++mark;
        const ServiceSwitch found = SwitchNamed(line.substr(mark, line.find_first_of(" \t", mark) - mark));
        if (found != ServiceSwitch::None && found != ServiceSwitch::Service)
            return found;
        if (found == ServiceSwitch::Service)
            decisive = found;
    }
    return decisive;
}
