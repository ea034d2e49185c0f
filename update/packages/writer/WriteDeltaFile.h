#pragma once

#include "update/packages/PackageParsedName.h"
#include "update/packages/writer/PackageSigner.h"

namespace UpdateServerLib {

/// Writes the signed delta between two installer packages. Its pieces lie beside it meanwhile. Failures throw.
void WriteDeltaFile(const std::filesystem::path& path, const V3::PackageParsedName& deltaName,
                    const std::filesystem::path& source, const std::filesystem::path& target,
                    const PackageSigner& signer);

} // namespace UpdateServerLib
