#pragma once

#include "app/connection/ConnectionOptions.h"

// The sub-key "Connection" of the program's common settings, which the notifier reads too. All values are texts:
//   UseProxy       "no", "ie" or "custom"
//   ProxyAddr      ADDRESS:PORT
//   ProxyAuth      "no", "ntlm" or "custom"; this and the rest only with a proxy
//   ProxyLogin     with "custom"
//   ProxyPassword  with a login: "1" and the hexadecimal cipher text, as one number written in base 33
//   Random, Dummy  when all modules are trusted: a random text, and the digest of password, that text and a marker word
// Passphrase and marker word are the user's own secret, in the file "vesk/connection.key" beside the registry.

namespace VeskUtil {

/// What is missing or damaged has its default, and so has all that follows it.
ConnectionOptions::ProxySettings ReadProxySettings();

/// Without a proxy, the credentials that were written before stay. Throws when anything cannot be written.
void WriteProxySettings(const ConnectionOptions::ProxySettings& settings);

bool HasProxySettingsKey();

} // namespace VeskUtil
