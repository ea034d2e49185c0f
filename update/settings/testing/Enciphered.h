#pragma once

#include "core/crypto/Digests.h"
#include "core/text/Conversion.h"

/// As the older update client stores a login or a password: in the library's old format (DES-EDE2), not today's
/// default.
inline std::wstring Enciphered(const std::string& text, const std::string& passphrase) {
    return AnsiToWide(EncryptString(text, passphrase));
}
