#pragma once

#include <string>
#include <vector>

namespace UpdateUtil::RegistryHelper {

/// The installer's codes, in braces, under which the older update centre was released. They are a build setting.
const std::vector<std::wstring>& GetOldUpdateCentreProductCodes();

/// Whether a product that is installed for the whole machine has one of them in its uninstall command. Never throws.
bool IsOldUpdateCentreInstalled();

} // namespace UpdateUtil::RegistryHelper
