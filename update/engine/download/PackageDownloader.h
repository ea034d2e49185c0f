#pragma once

#include "update/engine/IPackageDownloader.h"
#include "update/engine/download/InstallationRoom.h"
#include "update/engine/download/PackageDescriptor.h"
#include "update/engine/download/PackageTransfer.h"

namespace UpdateUtil {

class PackageDownloader final : public IPackageDownloader {
public:
    explicit PackageDownloader(UpdateUtilContextInternal& context);
    ~PackageDownloader();

    void StartDownload(const std::vector<std::string>& fullNames) override;
    bool IsRunning() const override;
    void Stop() override;
    void DescribeRealSizes(const std::vector<std::string>& fullNames, RealSizeCallback callback) override;
    IPackageDownloaderSignaller& GetSignaller() override;

private:
    using Description = UpdateServerLib::prepare_packet_descr;
    using Descriptions = PackageDescriptor::Descriptions;
    enum class Purpose { Download, RealSizes };

    // On the owner's thread.
    void Describe(const std::vector<std::string>& fullNames, Purpose purpose);
    void StopDescribing();
    void OnDescriptionReceived(const Descriptions& descriptions);
    void OnDescriptionError(const std::string& message, Purpose purpose, bool interrupted);
    void OnRealSizesDescribed(const Descriptions& descriptions) const;

    // On the worker's.
    void DownloadThreadProc();
    bool HasServer() const;
    /// Tells which the connection has broken off. False when there is no server any more.
    bool DownloadAll(const Descriptions& packages, Descriptions& brokenOff);
    void FireConnectionFailed() const;
    PackageTransfer::Outcome DownloadPackage(const Description& description,
                                             const UpdateServerLib::V3::PackageInfo& package);
    PackageTransfer::Outcome Obtain(const Description& description, const UpdateServerLib::V3::PackageInfo& package);
    PackageTransfer::Outcome Fetch(Description description, const UpdateServerLib::V3::PackageInfo& package);
    PackageTransfer::Outcome TransferWhenReady(const Description& description,
                                               const UpdateServerLib::V3::PackageInfo& package) const;
    /// A fault when the server does not answer for the package.
    Description DescribeAgain(const std::string& fullName, bool takesDeltas) const;
    Description WaitUntilPrepared(Description description) const;

    UpdateUtilContextInternal& m_context;
    const std::unique_ptr<PackageDownloaderSignaller> m_signaller;
    Descriptions m_packages; ///< Changed only while the worker does not run.
    InstallationRoom m_room;
    /// The worker has left the server that has described them.
    bool m_hasLeftServer = false;
    RealSizeCallback m_realSizeCallback;

    /// A download waits for its description.
    bool m_isDownloadPending = false;
    /// An answer of the descriptor may arrive after its stop, even after the next request. These two tell which.
    unsigned m_stopCount = 0;
    unsigned m_stopCountAtLastRequest = 0;

    PackageDescriptor m_descriptor;
    Thread m_worker;
    Connection m_stopping;
};

} // namespace UpdateUtil
