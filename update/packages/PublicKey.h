#pragma once

#include <string>

namespace UpdateServerLib {

/// The publisher's, with which everything from an update server is checked, in the form that core/crypto/SignedFile.h
/// takes. Empty when this copy of the program takes packages from nobody.
const std::string& PackagePublicKey();

} // namespace UpdateServerLib
