#pragma once

#include "update/engine/Connection.h"
#include "update/packages/PackageInfo.h"

#include <memory>

namespace UpdateUtil {

/// Listeners connect on the owner's thread, and are called there, never inside the call that raises the event. A run
/// ends with one of: completed; stopped, maybe followed by aborted; the description failed.
class IPackageDownloaderSignaller {
public:
    using SharedInfo = std::shared_ptr<const UpdateServerLib::V3::PackageInfo>;
    /// With the package's full name.
    using NameSlot = std::function<void(const std::string&)>;
    /// With the package's full name, and the reason in words for the user.
    using RefusalSlot = std::function<void(const std::string&, const std::wstring&)>;
    /// Name and size are those of the file that comes, which may be a delta; then the bytes of it that are here.
    using ProgressSlot = std::function<void(const SharedInfo&, std::uint32_t)>;

    virtual ~IPackageDownloaderSignaller() = default;

    [[nodiscard]] virtual Connection ConnectPackageDownloadStarted(NameSlot slot) = 0;
    /// About ten times a second, and at the file's end.
    [[nodiscard]] virtual Connection ConnectDownloadProgress(ProgressSlot slot) = 0;
    /// It is about to be unpacked or restored.
    [[nodiscard]] virtual Connection ConnectPackageFileReceived(NameSlot slot) = 0;
    /// Its ".msi" file lies in the temporary folder, and matches its sign file.
    [[nodiscard]] virtual Connection ConnectPackageDownloaded(NameSlot slot) = 0;
    /// Each package has been downloaded or has failed.
    [[nodiscard]] virtual Connection ConnectDownloadCompleted(Slot slot) = 0;
    /// It breaks off each time, while others come. The run goes on with them, and what has come of it stays.
    [[nodiscard]] virtual Connection ConnectPackageBrokenOff(NameSlot slot) = 0;
    /// No server gives the signed package. The run goes on with the others.
    [[nodiscard]] virtual Connection ConnectPackageDownloadFailed(NameSlot slot) = 0;
    /// A disk has no room for it and its installation. The run goes on with the others, and nothing of it stays.
    [[nodiscard]] virtual Connection ConnectPackageLacksRoom(RefusalSlot slot) = 0;
    /// By Stop, by an error, or for want of packages.
    [[nodiscard]] virtual Connection ConnectDownloadStopped(Slot slot) = 0;
    /// Right after that one, when the server or the way to it has failed.
    [[nodiscard]] virtual Connection ConnectDownloadAborted(Slot slot) = 0;
    /// With the name of a file on the server, of which nothing is here yet.
    [[nodiscard]] virtual Connection ConnectFileDownloadStarted(NameSlot slot) = 0;
    /// After stopped and aborted, unless it was Stop that ended the description.
    [[nodiscard]] virtual Connection ConnectDescriptionFailed(Slot slot) = 0;
};

/// For the owner's thread. It takes one request at a time, and the next only after Stop, even when that one is done.
class IPackageDownloader {
public:
    struct RealPackageSize {
        std::uint32_t size = 0;
        bool isDelta = false;
    };

    /// By the full name.
    using RealSizeMap = std::map<std::string, RealPackageSize>;
    using RealSizeCallback = std::function<void(std::shared_ptr<const RealSizeMap>)>;

    /// Fetches them in this order, and returns at once. Packages that the catalogue lacks are passed over.
    virtual void StartDownload(const std::vector<std::string>& fullNames) = 0;
    /// From StartDownload until Stop, or until its description has failed.
    virtual bool IsRunning() const = 0;
    /// Returns when the threads have ended. What has come stays for the next run.
    virtual void Stop() = 0;

    /// Asks what would be downloaded. The answer comes later, and is empty after a failure or a stop.
    virtual void DescribeRealSizes(const std::vector<std::string>& fullNames, RealSizeCallback callback) = 0;

    virtual IPackageDownloaderSignaller& GetSignaller() = 0;

protected:
    ~IPackageDownloader() = default;
};

} // namespace UpdateUtil
