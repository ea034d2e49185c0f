#pragma once

#include <string>

namespace UpdateServerLib {

/// Whether the installer package is the one of that full name. The signed mark with which it begins tells; what follows
/// is not looked at.
bool HoldsPackage(const std::wstring& path, const std::string& fullName);

} // namespace UpdateServerLib
