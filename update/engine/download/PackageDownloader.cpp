#include "update/engine/download/PackageDownloader.h"

#include "core/log/Log.h"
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

    const std::optional<Description> ready = WaitUntilPrepared(description);
    const Outcome outcome =
        ready ? PackageTransfer(m_context, *m_signaller, *ready, package, m_worker.GetStopEvent()).Run()
              : Outcome::Broken;
    if (!ready || (outcome == Outcome::Refused && !m_context.IsDiskFull()))
        m_context.GetServerConnection()->ResetCurrentServer(/*hasFailed*/ true);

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

std::optional<PackageDownloader::Description> PackageDownloader::WaitUntilPrepared(Description description) const {
    while (description.status != PrepareStatus::Ready) {
        if (description.status == PrepareStatus::Fault)
            return std::nullopt;

        PauseUnlessStopped(kPauseWhilePreparing, m_worker.GetStopEvent());
        const Descriptions answers = m_descriptor.DescribeNow({description.pkg}, m_worker.GetStopEvent());
        if (answers.empty())
            return std::nullopt;
        description = answers.front();
    }
    return description;
}

} // namespace UpdateUtil
