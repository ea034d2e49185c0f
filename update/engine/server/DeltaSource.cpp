#include "update/engine/server/DeltaSource.h"

#include "update/engine/store/MsiLookup.h"

namespace UpdateUtil {

using UpdateServerLib::V3::PackageParsedName;

std::optional<PackageParsedName> FindDeltaSource(const PackageParsedName& package) {
    PackageParsedName kept;
    if (MsiLookup::FindNewestMsi(package.name, kept) && kept.description == package.description && kept < package)
        return kept;
    return std::nullopt;
}

} // namespace UpdateUtil
