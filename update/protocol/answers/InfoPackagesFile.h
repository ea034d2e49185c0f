#pragma once

#include "update/packages/PackageInfo.h"

namespace UpdateServerLib::V3 {

/// Reads the answer to "/filteredinfolist" as GetFilteredInfoList promises. Throws when it ends too early; the files
/// that were stored until then stay.
std::vector<PackageInfo> ReadInfoPackagesFile(std::string_view answer, const std::string& key,
                                              const std::wstring& folder);

} // namespace UpdateServerLib::V3
