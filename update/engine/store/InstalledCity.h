#pragma once

#include "update/packages/PackageInfo.h"

#include <compare>
#include <filesystem>

namespace UpdateUtil {

/// How the issue that lies in the place of an installed city compares with it: greater when the user has put a later
/// one there, and unordered when he has deleted or damaged the file. Only the package that the installer has kept can
/// tell: equivalent without a sound one, and for what is no city. Of several cities in a package, a lost one decides.
std::partial_ordering CompareWithInstalled(const UpdateServerLib::V3::PackageInfo& installed);

/// The user has deleted or damaged the city that was installed, or put an older copy in its place.
inline bool IsLostCity(const UpdateServerLib::V3::PackageInfo& installed) {
    return !std::is_gteq(CompareWithInstalled(installed));
}

/// Whether a whole and later issue of the city in the other file lies there.
bool IsLaterIssue(const std::filesystem::path& place, const std::filesystem::path& other);

} // namespace UpdateUtil
