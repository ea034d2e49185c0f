#pragma once

#include <string>

namespace UpdateServerLib {

/// The key with which everything from an update server is checked, in the form that core/crypto/SignedFile.h takes.
/// The build compiles it in (cmake/PackageKey.cmake).
const std::string& PackagePublicKey();

} // namespace UpdateServerLib
