#pragma once

#include <string>

namespace UpdateServerLib {

/// Whether the installer package is the one of that full name, as the signed mark tells with which it begins.
bool HoldsPackage(const std::wstring& path, const std::string& fullName);

} // namespace UpdateServerLib
