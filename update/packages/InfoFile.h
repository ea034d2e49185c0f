#pragma once

#include "update/packages/PackageInfo.h"

namespace UpdateServerLib::V3 {

/// A description whose signature was right: an ".info" file, or a package's mark. The constructors throw otherwise, and
/// when the description does not parse. `lenient` lets data_size be absent, as it is in a mark.
class InfoFile {
public:
    /// The size is only kept for GetFileSize.
    InfoFile(const std::string& path, std::uint32_t fileSize, const std::string& key, bool lenient);
    InfoFile(const std::string& signedText, const std::string& key, bool lenient);

    /// The mark of an installed package, whoever has signed that: only the installer can have put it there.
    static InfoFile OfInstalled(const std::string& mark);

    const PackageInfo& GetPackage() const { return m_package; }
    const PackageParsedName& GetParsedName() const { return m_package.parsedName; }
    /// As ParsePackageInfoXml returns it: the kind of protocol.
    int GetFormat() const { return m_format; }
    /// Empty for a text.
    const std::string& GetPath() const { return m_path; }
    std::uint32_t GetFileSize() const { return m_fileSize; }

private:
    InfoFile() = default;

    std::string m_path;
    PackageInfo m_package;
    std::uint32_t m_fileSize = 0;
    int m_format = 0;
};

} // namespace UpdateServerLib::V3
