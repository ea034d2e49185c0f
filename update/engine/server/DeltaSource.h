#pragma once

#include "update/packages/PackageParsedName.h"

#include <optional>

namespace UpdateUtil {

/// The newest kept package of that name, if a delta can lead from it to this one.
std::optional<UpdateServerLib::V3::PackageParsedName>
FindDeltaSource(const UpdateServerLib::V3::PackageParsedName& package);

} // namespace UpdateUtil
