#pragma once

#include <string>
#include <vector>

namespace UpdateUtil {

/// The settings of BuildSettings.cmake.
struct BuildSettings {
    std::vector<std::wstring> oldCentreProductCodes;
    std::string maskedPassphrase;
    std::string passphraseMask;
};

const BuildSettings& GetBuildSettings();

} // namespace UpdateUtil
