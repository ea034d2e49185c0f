#include "update/packages/PackageLists.h"

#include "core/text/Conversion.h"
#include "core/text/Counts.h"
#include "core/text/Dates.h"
#include "core/text/Escaping.h"
#include "core/text/Utf8.h"

#include <algorithm>

namespace UpdateServerLib::V3 {
namespace {

std::wstring FieldText(const PackageInfo& package, std::string_view field) {
    if (field == "Title")
        return package.title;
    if (field == "Descr")
        return HtmlUnescape(package.description);
    if (field == "Issue")
        return GetIssueText(package);
    if (field == "MsiSize")
        return FileSizeText(package.dataSize);
    if (field == "Id")
        return AnsiToWide(package.fullName);
    if (field == "ShortName")
        return AnsiToWide(package.parsedName.name);
    return {};
}

} // namespace

bool HasCategoryId(const PackageInfo& package, std::wstring_view id) {
    return std::ranges::any_of(package.categories, [&](const TitledId& category) { return category.id == id; });
}

bool HasCategory(const PackageInfo& package, PackageCategory category) {
    return HasCategoryId(package, CategoryName(category));
}

bool HasIssueDate(const PackageInfo& package) {
    return !package.issueDate.empty();
}

std::wstring GetIssueText(const PackageInfo& package) {
    const bool showsDate = HasCategory(package, PackageCategory::City) && HasIssueDate(package);
    return MonthYearText(showsDate, package.issueDate, package.issue);
}

std::string GetPackageFieldText(const PackageInfo& package, std::string_view field) {
    return WideToUtf8(FieldText(package, field));
}

void GroupPackagesByCategory(PackageGroups& groups, const std::vector<PackageInfo>& packages, bool includeHidden) {
    groups.clear();
    for (const PackageInfo& package : packages) {
        if (!includeHidden && HasCategory(package, PackageCategory::Hidden))
            continue;
        for (const TitledId& category : package.categories)
            groups[CategoryFromName(category.id)].push_back(package);
    }

    for (auto& [category, group] : groups)
        std::ranges::sort(group, {}, &PackageInfo::title);
}

} // namespace UpdateServerLib::V3
