#pragma once

#include <cryptopp/default.h>
#include <cryptopp/hex.h>

/// As the older update client stores a login or a password.
inline std::wstring Enciphered(const std::string& text, const std::string& passphrase) {
    using namespace CryptoPP;
    std::string digits;
    const StringSource source(text, true,
                              new DefaultEncryptorWithMAC(passphrase.c_str(), new HexEncoder(new StringSink(digits))));
    return {digits.begin(), digits.end()};
}
