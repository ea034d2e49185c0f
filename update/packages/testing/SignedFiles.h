#pragma once

#include "core/text/Conversion.h"
#include "testing/TestFiles.h"
#include "update/packages/PublicKey.h"
#include "update/packages/writer/PackageSigner.h"

namespace Testing {

/// With the key whose public half is compiled in.
inline const UpdateServerLib::PackageSigner& Signer() {
    static const UpdateServerLib::PackageSigner signer(BuildPath("keys/private.pem"));
    return signer;
}

inline std::wstring Wide(const std::filesystem::path& path) {
    return AnsiToWide(path.string());
}

inline std::wstring WriteSignedFile(std::string_view relative, const std::string& text) {
    return Wide(WriteScratchFile(relative, Signer().Sign(text)));
}

} // namespace Testing
