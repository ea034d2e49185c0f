#include "update/engine/download/PackageDownloader.h"

#include "core/log/Log.h"
#include "platform/sync/Clock.h"
#include "update/engine/catalog/PackagesCatalog.h"
#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/download/PackageDownloaderSignaller.h"
#include "update/engine/server/ServerConnection.h"
#include "update/protocol/Stopping.h"

namespace UpdateUtil {

using UpdateServerLib::PrepareStatus;
using UpdateServerLib::V3::PackageInfo;
using UpdateServerLib::V3::PackageParsedName;
using InfoLog = VeskLog::Log<VeskLog::lvl::INFO>;
using ErrorLog = VeskLog::Log<VeskLog::lvl::ERROR>;

namespace {

constexpr DWORD kPauseWhilePreparing = 10'000;
constexpr DWORD kLongestPreparation = 3'600'000;

} // namespace

PackageDownloader::PackageDownloader(UpdateUtilContextInternal& context)
    : m_context(context), m_signaller(std::make_unique<PackageDownloaderSignaller>(context)), m_descriptor(context),
      m_worker([this] { DownloadThreadProc(); },
               std::bind_front(&UpdateUtilCallbacksWrapper::OnUndefinedError, &context.GetCallbacks())),
      m_stopping(context.ConnectStopping([this] { Stop(); })) {}

PackageDownloader::~PackageDownloader() = default;

void PackageDownloader::StartDownload(const std::vector<std::string>& fullNames) {
    if (m_worker.IsRunning())
        return m_context.GetCallbacks().OnUndefinedError("Download process is already ran");

    m_context.ForgetFullDisk();
    m_isDownloadPending = true;
    Describe(fullNames, Purpose::Download);
}

bool PackageDownloader::IsRunning() const {
    return m_worker.IsRunning() || (m_isDownloadPending && m_descriptor.IsRunning());
}

void PackageDownloader::Stop() {
    StopDescribing();
    m_worker.Stop();
    m_packages.clear();
}

void PackageDownloader::DescribeRealSizes(const std::vector<std::string>& fullNames, RealSizeCallback callback) {
    m_realSizeCallback = std::move(callback);
    Describe(fullNames, Purpose::RealSizes);
}

IPackageDownloaderSignaller& PackageDownloader::GetSignaller() {
    return *m_signaller;
}

/// An answer that a stop has overtaken starts no download, and one that a new request has overtaken too is dropped.
void PackageDownloader::Describe(const std::vector<std::string>& fullNames, Purpose purpose) {
    const unsigned stopCount = m_stopCountAtLastRequest = m_stopCount;

    const auto onError = [=, this](const std::string& message, bool interrupted) {
        if (stopCount == m_stopCountAtLastRequest)
            OnDescriptionError(message, purpose, interrupted || stopCount != m_stopCount);
    };
    const auto onResult = [=, this](const Descriptions& descriptions) {
        if (stopCount != m_stopCount)
            onError("Stopped.\n", /*interrupted*/ true);
        else if (purpose == Purpose::Download)
            OnDescriptionReceived(descriptions);
        else
            OnRealSizesDescribed(descriptions);
    };
    m_descriptor.Describe(fullNames, onResult, onError);
}

void PackageDownloader::StopDescribing() {
    m_descriptor.Stop();
    m_isDownloadPending = false;
    ++m_stopCount;
}

void PackageDownloader::OnDescriptionReceived(const Descriptions& descriptions) {
    if (m_worker.IsRunning()) {
        InfoLog(kDownloaderLogChannel) << "Description received: download process is already ran.";
        return;
    }
    m_packages = descriptions;
    m_isDownloadPending = false;
    m_worker.Start();
}

void PackageDownloader::OnDescriptionError(const std::string& message, Purpose purpose, bool interrupted) {
    InfoLog(kDownloaderLogChannel) << "Description error - " << message;
    if (purpose == Purpose::RealSizes)
        return OnRealSizesDescribed({});

    StopDescribing();
    if (!interrupted) {
        m_signaller->FireDownloadStopped();
        m_signaller->FireDownloadAborted();
    }
    m_signaller->FireDescriptionFailed();
}

void PackageDownloader::OnRealSizesDescribed(const Descriptions& descriptions) const {
    const auto sizes = std::make_shared<RealSizeMap>();
    for (const Description& package : descriptions)
        if (package.status != PrepareStatus::Fault && package.size > 0)
            sizes->try_emplace(package.pkg, static_cast<std::uint32_t>(package.size), !package.src_ver.empty());

    // A copy, since it may make the next request.
    if (const RealSizeCallback callback = m_realSizeCallback)
        callback(sizes);
}

void PackageDownloader::DownloadThreadProc() const try {
    if (m_packages.empty())
        return m_signaller->FireDownloadStopped();

    const std::shared_ptr<const InfoFileMap> known = m_context.GetPackagesCatalog()->GetSnapshot()->GetInfoFiles();
    for (const Description& description : m_packages) {
        ThrowIfStopped(m_worker.GetStopEvent());
        const auto file = known->find(PackageParsedName(description.pkg).name);
        if (file != known->end() && !DownloadPackage(description, file->second.GetPackage()))
            return;
    }
    m_signaller->FireDownloadCompleted();
} catch (...) {
    m_signaller->FireDownloadStopped();
}

bool PackageDownloader::DownloadPackage(const Description& description, const PackageInfo& package) const {
    using Outcome = PackageTransfer::Outcome;
    m_signaller->FirePackageDownloadStarted(description.pkg);

    const Outcome outcome = Fetch(description, package);
    switch (outcome) {
    case Outcome::Stored: m_signaller->FirePackageDownloaded(description.pkg); break;
    case Outcome::Broken:
        m_signaller->FireDownloadStopped();
        m_signaller->FireDownloadAborted();
        break;
    case Outcome::Refused:
        ErrorLog(kDownloaderLogChannel) << "Package (" << description.pkg << ") failed to download.";
        m_signaller->FirePackageDownloadFailed(description.pkg);
        break;
    }
    return outcome == Outcome::Stored;
}

/// Where a delta does not lead to the package, the whole one does; and where a server fails, the next one may not. Each
/// that fails is excluded, so this ends.
PackageTransfer::Outcome PackageDownloader::Fetch(Description description, const PackageInfo& package) const try {
    ServerConnection& connection = *m_context.GetServerConnection();
    // The server that has said so may have been left since.
    if (description.status == PrepareStatus::Fault)
        description = DescribeAgain(description.pkg, /*takesDeltas*/ true);

    for (;;) {
        const PackageTransfer::Outcome outcome = TransferWhenReady(description, package);
        if (outcome == PackageTransfer::Outcome::Stored || m_context.IsDiskFull())
            return outcome;

        const bool wasDelta = !description.src_ver.empty();
        connection.ResetCurrentServer(/*hasFailed*/ !wasDelta);
        if (connection.HasNoServers())
            return outcome;
        description = DescribeAgain(description.pkg, /*takesDeltas*/ !wasDelta);
    }
} catch (const InterruptedException&) {
    throw;
} catch (const std::exception&) {
    return PackageTransfer::Outcome::Broken;
}

PackageTransfer::Outcome PackageDownloader::TransferWhenReady(const Description& description,
                                                              const PackageInfo& package) const {
    const Description ready = WaitUntilPrepared(description);
    if (ready.status != PrepareStatus::Ready)
        return PackageTransfer::Outcome::Broken;
    return PackageTransfer(m_context, *m_signaller, ready, package, m_worker.GetStopEvent()).Run();
}

PackageDownloader::Description PackageDownloader::DescribeAgain(const std::string& fullName, bool takesDeltas) const {
    return m_descriptor.DescribeNow({fullName}, takesDeltas, m_worker.GetStopEvent()).front();
}

PackageDownloader::Description PackageDownloader::WaitUntilPrepared(Description description) const {
    const DWORD start = GetTickCount();
    while (description.status == PrepareStatus::Prepare || description.status == PrepareStatus::Download) {
        if (GetTickCount() - start > kLongestPreparation)
            return {description.pkg, {}, PrepareStatus::Fault, 0, {}};
        PauseUnlessStopped(kPauseWhilePreparing, m_worker.GetStopEvent());
        description = DescribeAgain(description.pkg, /*takesDeltas*/ !description.src_ver.empty());
    }
    return description;
}

} // namespace UpdateUtil
