#pragma once

#include "update/packages/PackageInfo.h"
#include "update/packages/writer/PackageSigner.h"

namespace PackageMaker {

/// The folder that an update server serves (update/PACKAGES.md). One process at a time may publish in it.
class ServerTree {
public:
    /// Creates the folders that are missing. The signer must outlive the object.
    ServerTree(const std::filesystem::path& root, const UpdateServerLib::PackageSigner& signer);

    /// Adds a package of the folder's files, with deltas from that many of its latest versions. Clients see it only
    /// when it is complete. The same package again changes nothing but what an interruption has left undone. Throws,
    /// also for a name that clients would refuse or not take for an update, and for a city that doesn't open.
    void Publish(UpdateServerLib::V3::PackageInfo package, const std::filesystem::path& folder, unsigned deltaCount);

private:
    using Name = UpdateServerLib::V3::PackageParsedName;

    /// For each name with its description, the published versions, the highest first.
    std::map<std::string, std::vector<Name>> ListVersions() const;

    void WriteDownloads(UpdateServerLib::V3::PackageInfo& package, const std::filesystem::path& installer) const;
    void WriteDelta(const Name& name, const std::filesystem::path& installer, const Name& earlier) const;
    void WriteInfolist() const;
    void FinishTree() const;

    std::filesystem::path Download(const Name& name, const char* suffix) const;
    std::filesystem::path Kept(const Name& name) const;

    std::filesystem::path m_root;
    const UpdateServerLib::PackageSigner& m_signer;
};

} // namespace PackageMaker
