#pragma once

#include "update/packages/PackageCategory.h"
#include "update/packages/PackageInfo.h"

namespace UpdateServerLib::V3 {

bool HasCategoryId(const PackageInfo& package, std::wstring_view id);
bool HasCategory(const PackageInfo& package, PackageCategory category);
bool HasIssueDate(const PackageInfo& package);

/// Of a city with an issue date its month and year; otherwise the issue as it is written.
std::wstring GetIssueText(const PackageInfo& package);

/// "Title", "Descr", "Issue", "MsiSize", "Id" or "ShortName" in UTF-8, not escaped for HTML; empty for another field.
std::string GetPackageFieldText(const PackageInfo& package, std::string_view field);

using PackageGroups = std::map<PackageCategory, std::vector<PackageInfo>>;

/// Replaces the groups. A package stands under each of its categories, and each group is sorted by title.
void GroupPackagesByCategory(PackageGroups& groups, const std::vector<PackageInfo>& packages, bool includeHidden);

} // namespace UpdateServerLib::V3
