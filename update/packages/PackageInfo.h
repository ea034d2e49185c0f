#pragma once

#include "update/packages/PackageParsedName.h"

#include <cstdint>
#include <map>
#include <vector>

namespace UpdateServerLib::V3 {

struct PackageRequirement {
    bool IsEq() const { return op == L"eq"; }
    bool IsGteq() const { return op == L"gteq"; }

    /// Of a package or a feature.
    std::wstring fullName;
    std::wstring op;
    /// It holds only where the required package is installed.
    bool fwd = false;
};

/// A category or a language.
struct TitledId {
    std::wstring id;
    std::wstring title;
    bool operator==(const TitledId&) const = default;
};

/// A package's description (update/PACKAGES.md).
struct PackageInfo {
    std::string fullName;
    std::wstring fileName;
    std::wstring title;
    std::wstring issue;
    std::wstring issueDate;
    std::wstring author;
    /// The ids are those of CategoryName in both formats.
    std::vector<TitledId> categories;
    /// The bytes to download for the whole package; 0 in a mark.
    std::int32_t dataSize = 0;
    std::wstring description;
    /// Full names of other packages whose role this one fills too.
    std::vector<std::wstring> features;
    std::vector<PackageRequirement> requirements;
    std::vector<std::wstring> platforms;
    std::vector<TitledId> languages;
    PackageParsedName parsedName;
};

/// By `parsedName.name`.
using PackageMap = std::map<std::string, PackageInfo>;

/// Fills a fresh record, and returns the kind of protocol to which the description belongs: 1 for format 2, and 2 for
/// format 3. When lenient, data_size may be absent. Throws Tesvil::exception; the record is then of no use.
int ParsePackageInfoXml(const std::string& text, PackageInfo& package, bool lenient);

} // namespace UpdateServerLib::V3
