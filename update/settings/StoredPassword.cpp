#include "update/settings/StoredPassword.h"

#include "core/crypto/Digests.h"
#include "core/text/Conversion.h"
#include "platform/programs/Process.h"
#include "update/packages/files/FileHelpers.h"
#include "update/settings/store/BuildSettings.h"

namespace UpdateUtil::RegistryHelper {

std::string BuildStoredPasswordPassphrase() {
    std::string passphrase = GetBuildSettings().maskedPassphrase;
    XorWithKey(passphrase, GetBuildSettings().passphraseMask);
    return passphrase;
}

std::wstring DecryptStoredPassword(const std::string& enciphered) try {
    return AnsiToWide(DecryptString(enciphered, BuildStoredPasswordPassphrase()));
} catch (const std::exception& error) {
    OutputDebugStringA(error.what());
    OutputDebugStringA("\n");
    return {};
}

} // namespace UpdateUtil::RegistryHelper
