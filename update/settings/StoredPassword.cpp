#include "update/settings/StoredPassword.h"

#include "core/text/Conversion.h"
#include "platform/system/Process.h"
#include "update/packages/files/FileHelpers.h"
#include "update/settings/store/BuildSettings.h"

#include <cryptopp/default.h>
#include <cryptopp/hex.h>

namespace UpdateUtil::RegistryHelper {

std::string BuildStoredPasswordPassphrase() {
    std::string passphrase = GetBuildSettings().maskedPassphrase;
    XorWithKey(passphrase, GetBuildSettings().passphraseMask);
    return passphrase;
}

std::wstring DecryptStoredPassword(const std::string& enciphered) try {
    using namespace CryptoPP;
    const std::string passphrase = BuildStoredPasswordPassphrase();
    std::string plain;
    const StringSource source(enciphered, true,
                              new HexDecoder(new DefaultDecryptorWithMAC(passphrase.c_str(), new StringSink(plain))));
    return AnsiToWide(plain);
} catch (const std::exception& error) {
    OutputDebugStringA(error.what());
    OutputDebugStringA("\n");
    return {};
}

} // namespace UpdateUtil::RegistryHelper
