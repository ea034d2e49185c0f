#include "update/engine/download/PackageDownloader.h"

#include "core/fs/Operations.h"
#include "core/log/Log.h"
#include "platform/sync/Clock.h"
#include "platform/system/Errors.h"
#include "update/engine/StorePaths.h"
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

bool IsInPreparation(const UpdateServerLib::prepare_packet_descr& description) {
    return description.status == PrepareStatus::Prepare || description.status == PrepareStatus::Download;
}

} // namespace

PackageDownloader::PackageDownloader(UpdateUtilContextInternal& context)
    : m_context(context), m_signaller(std::make_unique<PackageDownloaderSignaller>(context)),
      m_room(*context.GetPackageFilesStorage()), m_descriptor(context),
      m_worker([this] { DownloadThreadProc(); },
               std::bind_front(&UpdateUtilCallbacksWrapper::OnUndefinedError, &context.GetCallbacks())),
      m_stopping(context.ConnectStopping([this] { Stop(); })) {}

PackageDownloader::~PackageDownloader() = default;

void PackageDownloader::StartDownload(const std::vector<std::string>& fullNames) {
    if (m_worker.IsRunning())
        return m_context.GetCallbacks().OnUndefinedError("Download process is already ran");

    m_context.ForgetFullDisk();
    m_room.Begin(fullNames);
    m_isDownloadPending = true;
    // Nobody need be asked for what is here. If that is false, the fault has it asked for.
    std::vector<std::string> missing;
    m_packages.clear();
    for (const std::string& fullName : fullNames) {
        if (FileExists(GetTempMsiPath(PackageParsedName(fullName))))
            m_packages.push_back({fullName, {}, PrepareStatus::Fault, 0, {}});
        else
            missing.push_back(fullName);
    }
    Describe(missing, Purpose::Download);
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
    m_packages.insert(m_packages.end(), descriptions.begin(), descriptions.end());
    // The others need not wait for what the server still prepares.
    std::ranges::stable_partition(m_packages, std::not_fn(IsInPreparation));
    m_isDownloadPending = false;
    m_worker.Start();
}

void PackageDownloader::OnDescriptionError(const std::string& message, Purpose purpose, bool interrupted) {
    InfoLog(kDownloaderLogChannel) << "Description error - " << message;
    if (purpose == Purpose::RealSizes)
        return OnRealSizesDescribed({});

    StopDescribing();
    if (!interrupted)
        FireConnectionFailed();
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

/// What no server gives costs only itself. But when none answers, or nothing comes at all, it is the connection. What
/// that has broken off is fetched again once the others are here.
void PackageDownloader::DownloadThreadProc() try {
    if (m_packages.empty())
        return m_signaller->FireDownloadStopped();

    m_hasLeftServer = false;
    Descriptions waiting = m_packages;
    for (bool comesMore = true; comesMore && !waiting.empty();) {
        Descriptions brokenOff;
        if (!DownloadAll(waiting, brokenOff) || brokenOff.size() == m_packages.size())
            return FireConnectionFailed();
        comesMore = brokenOff.size() < waiting.size();
        waiting = std::move(brokenOff);
        if (!waiting.empty() && !HasServer())
            return FireConnectionFailed();
    }
    for (const Description& description : waiting)
        m_signaller->FirePackageBrokenOff(description.pkg);
    m_signaller->FireDownloadCompleted();
} catch (...) {
    m_signaller->FireDownloadStopped();
}

bool PackageDownloader::HasServer() const {
    return m_context.GetServerConnection()->HasServer(m_worker.GetStopEvent());
}

bool PackageDownloader::DownloadAll(const Descriptions& packages, Descriptions& brokenOff) {
    const std::shared_ptr<const InfoFileMap> known = m_context.GetPackagesCatalog()->GetSnapshot()->GetInfoFiles();
    using Outcome = PackageTransfer::Outcome;
    Outcome outcome = Outcome::Stored;
    for (const Description& description : packages) {
        ThrowIfStopped(m_worker.GetStopEvent());
        const auto file = known->find(PackageParsedName(description.pkg).name);
        if (file == known->end())
            continue;
        if (outcome != Outcome::Stored && !HasServer())
            return false;

        outcome = DownloadPackage(description, file->second.GetPackage());
        if (outcome == Outcome::Broken)
            brokenOff.push_back(description);
    }
    return true;
}

void PackageDownloader::FireConnectionFailed() const {
    m_signaller->FireDownloadStopped();
    m_signaller->FireDownloadAborted();
}

PackageTransfer::Outcome PackageDownloader::DownloadPackage(const Description& description,
                                                            const PackageInfo& package) {
    m_signaller->FirePackageDownloadStarted(description.pkg);
    const auto leaveOut = [&](const std::wstring& reason) {
        m_signaller->FirePackageLacksRoom(description.pkg, reason);
        return PackageTransfer::Outcome::Refused;
    };
    try {
        return Obtain(description, package);
    } catch (const NoRoomException& lack) {
        return leaveOut(lack.GetReason());
    } catch (const Tesvil::disk_full_exception&) {
        m_room.DeleteOthers();
        m_context.ForgetFullDisk(); // It costs only this package.
        return leaveOut(Platform::ErrorText(ERROR_DISK_FULL));
    }
}

PackageTransfer::Outcome PackageDownloader::Obtain(const Description& description, const PackageInfo& package) {
    if (HasMsi(m_context, description.pkg, m_worker.GetStopEvent())) {
        const PackageParsedName name(description.pkg);
        m_room.Demand({.name = name, .size = GetFileSizeOrZero(GetTempMsiPath(name))});
        m_room.Add(description.pkg);
        m_signaller->FireDownloadProgress(std::make_shared<PackageInfo>(package), package.dataSize);
        m_signaller->FirePackageDownloaded(description.pkg);
        return PackageTransfer::Outcome::Stored;
    }

    const PackageTransfer::Outcome outcome = Fetch(description, package);
    if (outcome == PackageTransfer::Outcome::Stored) {
        m_room.Add(description.pkg);
        m_signaller->FirePackageDownloaded(description.pkg);
    } else if (outcome == PackageTransfer::Outcome::Refused) {
        ErrorLog(kDownloaderLogChannel) << "Package (" << description.pkg << ") failed to download.";
        m_signaller->FirePackageDownloadFailed(description.pkg);
    }
    return outcome;
}

/// Where a delta does not lead to the package, the whole one does; and where a server fails, the next one may not. Each
/// that fails is excluded, so this ends.
PackageTransfer::Outcome PackageDownloader::Fetch(Description description, const PackageInfo& package) try {
    ServerConnection& connection = *m_context.GetServerConnection();
    // Another server may have the package, or another size of it.
    if (description.status == PrepareStatus::Fault || m_hasLeftServer)
        description = DescribeAgain(description.pkg, /*takesDeltas*/ true);

    for (;;) {
        const PackageTransfer::Outcome outcome = TransferWhenReady(description, package);
        if (outcome == PackageTransfer::Outcome::Stored)
            return outcome;

        const bool wasDelta = !description.src_ver.empty();
        connection.ResetCurrentServer(/*hasFailed*/ !wasDelta);
        m_hasLeftServer = true;
        if (connection.HasNoServers())
            return outcome;
        description = DescribeAgain(description.pkg, /*takesDeltas*/ !wasDelta);
    }
} catch (const InterruptedException&) {
    throw;
} catch (const Tesvil::disk_full_exception&) {
    throw;
} catch (const std::exception&) {
    return PackageTransfer::Outcome::Broken;
}

PackageTransfer::Outcome PackageDownloader::TransferWhenReady(const Description& description,
                                                              const PackageInfo& package) const {
    const Description ready = WaitUntilPrepared(description);
    if (ready.status != PrepareStatus::Ready)
        return PackageTransfer::Outcome::Refused;
    return PackageTransfer(m_context, *m_signaller, m_room, ready, package, m_worker.GetStopEvent()).Run();
}

PackageDownloader::Description PackageDownloader::DescribeAgain(const std::string& fullName, bool takesDeltas) const {
    return m_descriptor.DescribeNow({fullName}, takesDeltas, m_worker.GetStopEvent()).front();
}

PackageDownloader::Description PackageDownloader::WaitUntilPrepared(Description description) const {
    const DWORD start = GetTickCount();
    while (IsInPreparation(description)) {
        if (GetTickCount() - start > kLongestPreparation)
            return {description.pkg, {}, PrepareStatus::Fault, 0, {}};
        PauseUnlessStopped(kPauseWhilePreparing, m_worker.GetStopEvent());
        description = DescribeAgain(description.pkg, /*takesDeltas*/ !description.src_ver.empty());
    }
    return description;
}

} // namespace UpdateUtil
