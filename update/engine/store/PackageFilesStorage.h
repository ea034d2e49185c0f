#pragma once

#include "update/engine/IPackageFilesStorage.h"
#include "update/protocol/IRequestContext.h"

namespace UpdateUtil {

class PackageFilesStorage final : public IPackageFilesStorage {
public:
    explicit PackageFilesStorage(IRequestContext& context) : m_context(context) {}

    std::shared_ptr<const FileMap>
    ScanTempFiles(const std::shared_ptr<const IPackageDownloader::RealSizeMap>& sizes) const override;
    void DeleteUselessFiles(const IPackagesInfoStorage& catalogue) override;
    void DeleteAllBut(const std::vector<std::string>& fullNames) override;
    void DeletePackage(const UpdateServerLib::V3::PackageParsedName& package) override;
    void PutAwayInstalled(const UpdateServerLib::V3::PackageParsedName& package) override;

    /// Turns a finished download into the ".msi" file that the package's sign file describes, and deletes the download.
    /// False, and logged, when it does not give that file; nothing of it is left then. It throws only
    /// InterruptedException, and then keeps the download, and Tesvil::disk_full_exception.
    bool ProcessDownloadedFile(const UpdateServerLib::V3::PackageParsedName& package, HANDLE stopEvent) const;

private:
    // The two ways to the ".msi" file. They throw.
    void ApplyDelta(const UpdateServerLib::V3::PackageParsedName& delta, HANDLE stopEvent) const;
    void UnpackMsiz(const UpdateServerLib::V3::PackageParsedName& package, HANDLE stopEvent) const;

    IRequestContext& m_context;
};

} // namespace UpdateUtil
