#pragma once

#include <string>

namespace UpdateUtil::RegistryHelper {

/// The passphrase under which the older update client keeps the proxy's login and password. It is a build setting.
std::string BuildStoredPasswordPassphrase();

/// Deciphers such a hexadecimal text; empty when that fails.
std::wstring DecryptStoredPassword(const std::string& enciphered);

} // namespace UpdateUtil::RegistryHelper
