#pragma once

#include <compare>
#include <string>
#include <string_view>

namespace UpdateServerLib::V3 {

/// "number" or "number~qualifier".
struct PackageVersion {
    PackageVersion() = default;
    PackageVersion(std::string number, std::string qualifier);

    std::string GetText() const;

    /// Only the numbers count. They are compared from the left, runs of digits by value: 1.10 is above 1.9.
    std::weak_ordering operator<=>(const PackageVersion& other) const;
    bool operator==(const PackageVersion& other) const { return std::is_eq(*this <=> other); }

    std::string qualifier;
    std::string number;
};

/// A full name: "name[~description]-version", for a delta followed by "-from-" and the source version.
struct PackageParsedName {
    PackageParsedName() = default;
    /// These two throw as ParsePackageFullName does.
    explicit PackageParsedName(const std::string& fullName);
    explicit PackageParsedName(const std::wstring& fullName);
    PackageParsedName(std::string name, std::string description, PackageVersion version);
    /// Of a delta.
    PackageParsedName(std::string name, std::string description, PackageVersion version, PackageVersion sourceVersion);

    std::string GetQualifiedName() const;
    std::string GetFullName() const;
    std::wstring GetFullNameW() const;

    /// By their versions. Throws Tesvil::exception unless both have one name and description.
    bool operator<(const PackageParsedName& other) const;

    std::string name;
    std::string description;
    /// Of a delta, the version that it leads to.
    PackageVersion version;
    PackageVersion sourceVersion;
    bool isDelta = false;
};

/// Splits at the first "~"; without one, `after` is left alone.
void SplitNameQualifier(std::string_view text, std::string& before, std::string& after);
PackageVersion ParsePackageVersion(std::string_view text);

/// Throws Tesvil::exception for a malformed name. It does not tell whether the name is safe.
PackageParsedName ParsePackageFullName(const std::string& fullName);

/// Throws Tesvil::exception unless both are whole packages of one name and description.
PackageParsedName MakeDeltaPackageName(const PackageParsedName& target, const PackageParsedName& source);

/// Whether a name or version from outside may become a part of a file's name, a pattern or a request's line: it holds
/// no slash, backslash, quote, wildcard or control character.
bool IsSafeInFileName(std::string_view text);

} // namespace UpdateServerLib::V3
