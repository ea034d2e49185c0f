#pragma once

#include "update/packages/PackageInfo.h"

// A full name of a package, a requirement or a feature that does not parse makes these throw Tesvil::exception.

namespace UpdateServerLib::V3 {

/// The descriptions after "~" are not compared.
bool MatchesRequiredVersion(const PackageParsedName& candidate, const PackageParsedName& required, bool atLeast);
bool HasMatchingFeature(const PackageInfo& package, const PackageParsedName& required, bool atLeast);

/// By the package itself or by one of its features. An unknown relation means equality.
bool IsRequirementSatisfied(const PackageRequirement& requirement, const PackageInfo& package);

/// Whether the update satisfies it in one of those two ways in which the installed package does not. False for an
/// unknown relation.
bool IsRequirementNewlySatisfied(const PackageRequirement& requirement, const PackageInfo& update,
                                 const PackageInfo& installed);

} // namespace UpdateServerLib::V3
