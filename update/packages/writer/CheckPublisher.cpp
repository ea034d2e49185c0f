#include "update/packages/writer/CheckPublisher.h"

#include "core/Exceptions.h"
#include "core/crypto/SignedFile.h"
#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"
#include "update/packages/writer/PackageSigner.h"

#include <sstream>

namespace UpdateServerLib {

void CheckPublisher(const Publisher& publisher) {
    if (!publisher.unknownNames.empty())
        throw Tesvil::exception('"' + publisher.unknownNames.front() +
                                "\" means nothing in it; installer/publisher.conf has all names");
    if (publisher.updateServers.empty())
        throw Tesvil::exception("it names no update_servers, so no PC could ever be updated");
    for (const std::wstring& server : publisher.updateServers)
        if (!StartsWithNoCase(server, L"http://"))
            throw Tesvil::exception("the update server " + WideToAnsi(server) +
                                    " doesn't begin with \"http://\", so no PC could reach it");
    if (publisher.packageKey.empty())
        throw Tesvil::exception("it has no public key, so no PC could ever be updated");
    if (!IsSigningKey(publisher.packageKey))
        throw Tesvil::exception("its public key is not one of RSA with 1024 bits, so no PC could ever be updated");
    if (publisher.privateKeyFile.empty())
        return;
    std::istringstream file(PackageSigner(publisher.privateKeyFile).Sign("a package"));
    try {
        SignUtility::CSignedFileBase(file, publisher.packageKey);
    } catch (const std::exception&) {
        throw Tesvil::exception("its public key is not the other half of " + publisher.privateKeyFile +
                                ", so no PC would take what that signs");
    }
}

} // namespace UpdateServerLib
