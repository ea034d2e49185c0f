#pragma once

#include "update/packages/InfoFile.h"

#include <memory>

/// The installed packages, as the "*.mark" files in and below a folder told them at the last scan. Of one package the
/// highest version counts, whoever has signed it. A mark that cannot be read is logged and passed over.
class ExistingRepository {
public:
    using SharedInfo = std::shared_ptr<const UpdateServerLib::V3::InfoFile>;

    struct Versions {
        UpdateServerLib::V3::PackageVersion given;
        UpdateServerLib::V3::PackageVersion installed;
    };

    /// Scans at once. The folder's path ends with a separator.
    explicit ExistingRepository(std::wstring folder);

    void Rescan();

    /// By the name without description and version; null when it is not installed.
    SharedInfo Find(const std::string& name) const;
    /// Both are empty when the package is not installed. Throws for a malformed name.
    Versions GetVersions(const std::string& fullName) const;
    const std::map<std::string, SharedInfo>& GetPackages() const { return m_packages; }

private:
    void Scan(const std::wstring& folder);
    void AddMark(const std::wstring& path);

    std::map<std::string, SharedInfo> m_packages;
    std::wstring m_folder;
};
