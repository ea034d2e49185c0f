#include "platform/programs/SystemName.h"

#include "platform/text/CodePages.h"

#include <fstream>
#include <iomanip>
#include <sstream>
#include <sys/utsname.h>

namespace {

std::string DistributionName() {
    constexpr std::string_view kSetting = "PRETTY_NAME=";
    std::string name = "Linux";
    std::ifstream release("/etc/os-release");
    for (std::string line; std::getline(release, line);)
        if (line.starts_with(kSetting))
            std::istringstream(line.substr(kSetting.size())) >> std::quoted(name);
    return name;
}

} // namespace

std::wstring Platform::SystemName() {
    utsname kernel{};
    uname(&kernel);
    return FromUtf8(DistributionName() + ' ' + kernel.release);
}
