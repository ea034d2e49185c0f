#include "update/packages/Requirements.h"

#include <algorithm>

namespace UpdateServerLib::V3 {
namespace {

bool MatchesDirectly(const PackageInfo& package, const PackageParsedName& required, bool atLeast) {
    return MatchesRequiredVersion(PackageParsedName(package.fullName), required, atLeast);
}

} // namespace

bool MatchesRequiredVersion(const PackageParsedName& candidate, const PackageParsedName& required, bool atLeast) {
    if (candidate.name != required.name)
        return false;
    return atLeast ? candidate.version >= required.version : candidate.version == required.version;
}

bool HasMatchingFeature(const PackageInfo& package, const PackageParsedName& required, bool atLeast) {
    return std::ranges::any_of(package.features, [&](const std::wstring& feature) {
        return MatchesRequiredVersion(PackageParsedName(feature), required, atLeast);
    });
}

bool IsRequirementSatisfied(const PackageRequirement& requirement, const PackageInfo& package) {
    const PackageParsedName required(requirement.fullName);
    return MatchesDirectly(package, required, requirement.IsGteq()) ||
           HasMatchingFeature(package, required, requirement.IsGteq());
}

bool IsRequirementNewlySatisfied(const PackageRequirement& requirement, const PackageInfo& update,
                                 const PackageInfo& installed) {
    if (!requirement.IsEq() && !requirement.IsGteq())
        return false;

    const PackageParsedName required(requirement.fullName);
    const auto isNewly = [&](auto matches) {
        return !matches(installed, required, requirement.IsGteq()) && matches(update, required, requirement.IsGteq());
    };
    return isNewly(MatchesDirectly) || isNewly(HasMatchingFeature);
}

} // namespace UpdateServerLib::V3
