#include "tools/probe/update/UpdateRun.h"

#include "core/system/PostponedExec.h"
#include "core/text/Conversion.h"
#include "platform/windows/Messages.h"
#include "update/engine/StorePaths.h"
#include "update/engine/catalog/PackagesCatalog.h"
#include "update/engine/download/PackageDownloader.h"

namespace Probe {

using namespace UpdateUtil;
using UpdateServerLib::V3::PackageParsedName;
using VeskUtil::ConnectionOptions;
using Clock = std::chrono::steady_clock;

namespace {

constexpr DWORD kPauseBetweenLooks = 5;
constexpr char kLockIsTaken[] = "the update lock is taken";

/// Uses the stored credentials, and has no others to give.
struct AbsentUser final : ConnectionOptions::IExtContext, ConnectionOptions::IClientIdentity {
    std::shared_ptr<VeskCommon::PostponedExec> GetHandle() const override { return executor; }
    bool AskCredentials(const IClientIdentity&, const std::wstring&) override { return false; }
    bool IsAllowed(int) const override { return true; }

    const std::shared_ptr<VeskCommon::PostponedExec> executor = std::make_shared<VeskCommon::PostponedExec>();
};

ProxyOptionsRequest AskConnectionOptions() {
    const auto user = std::make_shared<AbsentUser>();
    return std::bind_front(&ConnectionOptions::RequestProxyOptions, ConnectionOptions(user), user);
}

ErrorCallbacks PrintErrors(std::ostream& out) {
    const auto printAs = [&out](const char* event) {
        return [&out, event](const AtlHttpClient::up_server_descr& server, const std::wstring& text) {
            out << event << ' ' << WideToAnsi(server.url) << ' ' << WideToAnsi(text) << std::endl;
        };
    };
    return {printAs("authentication-failed"), printAs("connection-failed"),
            [&out](const std::string& text) { out << "error " << text << std::endl; }};
}

} // namespace

UpdateRun::UpdateRun(std::ostream& out) : m_out(out), m_engine(PrintErrors(out), AskConnectionOptions()) {
    m_engine.Start();
    ListenToCatalog();
    ListenToDownloader();
}

void UpdateRun::Print(const std::string& line) const {
    m_out << line << std::endl;
}

void UpdateRun::ListenToCatalog() {
    IPackagesInfoStorageSignaller& events = m_engine.GetPackagesCatalog()->GetSignaller();
    m_connections.push_back(events.ConnectPackagesListChanged([this] { Print("list-changed"); }));
    m_connections.push_back(events.ConnectCatalogUpdated([this] { Print("catalog-updated"); }));
    m_connections.push_back(events.ConnectNewPackagesAvailable([this] { Print("new-packages"); }));
    m_connections.push_back(events.ConnectSynchronizeStateChanged(
        [this](SynchronizeType state) { Print("state " + WideToAnsi(SynchronizeTypeToString(state))); }));
}

void UpdateRun::ListenToDownloader() {
    const auto printAs = [this](std::string event) {
        return [this, event](const std::string& name) { Print(event + ' ' + name); };
    };
    const auto endAs = [this](std::string event) {
        return [this, event](const auto&... name) {
            Print((event + ... + (' ' + name)));
            m_isDownloadOver = true;
        };
    };

    IPackageDownloaderSignaller& events = m_engine.GetPackageDownloader()->GetSignaller();
    m_connections.push_back(events.ConnectPackageDownloadStarted(printAs("started")));
    m_connections.push_back(events.ConnectFileDownloadStarted(printAs("file")));
    m_connections.push_back(events.ConnectDownloadProgress([this](const auto& file, std::uint32_t bytes) {
        Print("progress " + file->fullName + ' ' + std::to_string(bytes) + " of " + std::to_string(file->dataSize));
    }));
    m_connections.push_back(events.ConnectPackageFileReceived(printAs("received")));
    m_connections.push_back(events.ConnectPackageDownloaded([this](const std::string& name) {
        Print("downloaded " + name + ' ' + WideToAnsi(GetTempMsiPath(PackageParsedName(name))));
        m_downloaded.insert(name);
    }));
    m_connections.push_back(events.ConnectDownloadCompleted(endAs("completed")));
    m_connections.push_back(events.ConnectPackageDownloadFailed(printAs("failed")));
    m_connections.push_back(events.ConnectPackageLacksRoom([this](const std::string& name, const std::wstring& reason) {
        Print("no-room " + name + ' ' + WideToAnsi(reason));
    }));
    m_connections.push_back(events.ConnectDownloadStopped(endAs("stopped")));
    m_connections.push_back(events.ConnectDownloadAborted(endAs("aborted")));
    m_connections.push_back(events.ConnectDescriptionFailed(endAs("description-failed")));
}

void UpdateRun::StopAfter(DWORD milliseconds) {
    m_stopTime = Clock::now() + std::chrono::milliseconds(milliseconds);
}

void UpdateRun::Synchronize() {
    if (!TryAcquireUpdateLock(*m_engine.GetGlobalLocker(), 0))
        throw std::runtime_error(kLockIsTaken);

    PackagesCatalog& catalog = *m_engine.GetPackagesCatalog();
    catalog.Synchronize(/*force*/ true);
    DeliverEventsUntil([&] { return !catalog.IsSynchronizing(); });
    if (catalog.GetSynchronizeState() != SynchronizeOk)
        throw std::runtime_error("the synchronisation has failed");
}

void UpdateRun::Fetch(const std::vector<std::string>& names) {
    std::vector<std::string> fullNames;
    for (const std::string& name : names)
        fullNames.push_back(FullNameOnOffer(name));

    const auto lock = TryAcquireUpdateLock(*m_engine.GetGlobalLocker(), 0);
    if (!lock)
        throw std::runtime_error(kLockIsTaken);

    m_engine.GetPackageDownloader()->StartDownload(fullNames);
    DeliverEventsUntil([this] { return m_isDownloadOver; });
    // The worker may have one more event to raise.
    m_engine.GetPackageDownloader()->Stop();
    DeliverEventsUntil([] { return true; });

    for (const std::string& fullName : fullNames)
        if (!m_downloaded.contains(fullName))
            throw std::runtime_error(fullName + " has not been fetched");
}

std::string UpdateRun::FullNameOnOffer(const std::string& name) const {
    const auto snapshot = m_engine.GetPackagesCatalog()->GetSnapshot();
    for (const SharedPackages& packages : {snapshot->GetUpdates(), snapshot->GetNotInstalled()})
        for (const auto& [shortName, package] : *packages)
            if (name == shortName || name == package.fullName)
                return package.fullName;
    throw std::runtime_error(name + " is not on offer");
}

void UpdateRun::PrintPackages() const {
    const auto snapshot = m_engine.GetPackagesCatalog()->GetSnapshot();
    const auto printAs = [this](const char* kind, const SharedPackages& packages) {
        for (const auto& [name, package] : *packages)
            m_out << kind << ' ' << package.fullName << ' ' << WideToAnsi(package.title) << '\n';
    };
    printAs("installed", snapshot->GetInstalled());
    printAs("update", snapshot->GetUpdates());
    printAs("new", snapshot->GetNotInstalled());
}

/// Also those that were raised before the end.
void UpdateRun::DeliverEventsUntil(const std::function<bool()>& isOver) {
    for (;;) {
        const bool wasOver = isOver();
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
            DispatchMessageW(&message);
        if (wasOver)
            return;

        if (m_stopTime && Clock::now() >= *m_stopTime)
            Stop();
        MsgWaitForMultipleObjects(0, nullptr, FALSE, kPauseBetweenLooks, QS_ALLINPUT);
    }
}

void UpdateRun::Stop() {
    const DWORD start = GetTickCount();
    m_engine.Stop();
    throw std::runtime_error("stopped within " + std::to_string(GetTickCount() - start) + " ms");
}

} // namespace Probe
