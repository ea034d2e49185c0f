#pragma once

#include "update/packages/PackageInfo.h"

#include <set>

namespace UpdateServerLib::V3 {

/// Reads the answer to "/filteredinfolist" as GetFilteredInfoList promises, which has `refused` too. Throws when it
/// ends too early; the files that were stored until then stay.
std::vector<PackageInfo> ReadInfoPackagesFile(std::string_view answer, const std::string& key,
                                              const std::wstring& folder, std::set<std::string>* refused = nullptr);

} // namespace UpdateServerLib::V3
