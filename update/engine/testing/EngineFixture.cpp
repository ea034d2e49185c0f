#include "update/engine/testing/EngineFixture.h"

#include "platform/windows/Messages.h"
#include "testing/TestFiles.h"
#include "update/settings/ServerList.h"
#include "update/settings/UpdateSettings.h"

using namespace UpdateUtil;

namespace {

/// In real time: the virtual clock runs ahead of a change in a watched folder.
constexpr std::chrono::minutes kPatience(5);
constexpr DWORD kPauseBetweenLooks = 1000;

ErrorCallbacks NoteErrors(TestEngine::Events& events) {
    return {[&](const auto&, const auto&) { events.push_back("authentication-failed"); },
            [&](const auto&, const auto&) { events.push_back("connection-failed"); },
            [&](const std::string& text) { events.push_back(text); }};
}

ProxyOptionsRequest BeginAnew(const std::vector<std::wstring>& servers) {
    Testing::ClearStore();
    RegistryHelper::SetAutoCheck(false);
    RegistryHelper::SetAutoInstall(false);
    RegistryHelper::SetLastStatDispatchTime(std::nullopt);
    RegistryHelper::SetUseDefaultServers(false);
    // An empty list would stand for the built-in servers.
    RegistryHelper::WriteCustomServers(std::make_shared<std::vector<std::wstring>>(
        servers.empty() ? std::vector<std::wstring>{L"http://127.0.0.1:1"} : servers));

    VeskUtil::ConnectionOptions::Set({});
    return [](const auto&, const auto&, auto reply) { reply(nullptr); };
}

} // namespace

TestEngine::TestEngine(const std::vector<std::wstring>& servers) : m_context(NoteErrors(m_events), BeginAnew(servers)) {
    m_context.Start();
    Listen();
}

void TestEngine::Listen() {
    const auto note = [this](std::string event) {
        return [this, event](const auto&... name) { m_events.push_back((event + ... + (' ' + name))); };
    };

    IPackagesInfoStorageSignaller& catalog = Catalog().GetSignaller();
    m_connections.push_back(catalog.ConnectPackagesListChanged(note("list-changed")));
    m_connections.push_back(catalog.ConnectCatalogUpdated(note("updated")));
    m_connections.push_back(catalog.ConnectNewPackagesAvailable(note("new-packages")));
    m_connections.push_back(catalog.ConnectSynchronizeStateChanged(
        [this](SynchronizeType state) { m_events.push_back(WideToAnsi(SynchronizeTypeToString(state))); }));

    IPackageDownloaderSignaller& downloader = Downloader().GetSignaller();
    m_connections.push_back(downloader.ConnectPackageDownloadStarted(note("started")));
    m_connections.push_back(downloader.ConnectFileDownloadStarted(note("file")));
    m_connections.push_back(downloader.ConnectPackageFileReceived(note("received")));
    m_connections.push_back(downloader.ConnectPackageDownloaded(note("downloaded")));
    m_connections.push_back(downloader.ConnectDownloadCompleted(note("completed")));
    m_connections.push_back(downloader.ConnectPackageDownloadFailed([this](auto&) { m_events.push_back("refused"); }));
    m_connections.push_back(downloader.ConnectPackageBrokenOff([this](auto&) { m_events.push_back("broken off"); }));
    m_connections.push_back(downloader.ConnectPackageLacksRoom(
        [this](auto&, const std::wstring& reason) { m_events.push_back(WideToAnsi(reason)); }));
    m_connections.push_back(downloader.ConnectDownloadStopped(note("stopped")));
    m_connections.push_back(downloader.ConnectDownloadAborted(note("aborted")));
    m_connections.push_back(downloader.ConnectDescriptionFailed(note("description-failed")));
    m_connections.push_back(downloader.ConnectDownloadProgress([this](const auto& file, std::uint32_t bytes) {
        m_progress = file->fullName + ' ' + std::to_string(bytes) + " of " + std::to_string(file->dataSize);
    }));
}

TestEngine::Events TestEngine::TakeEvents() {
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
        DispatchMessageW(&message);
    return std::exchange(m_events, {});
}

TestEngine::Events TestEngine::AwaitEvents(const std::set<std::string>& last) {
    Events events;
    for (const auto end = std::chrono::steady_clock::now() + kPatience; std::chrono::steady_clock::now() < end;) {
        std::ranges::copy(TakeEvents(), std::back_inserter(events));
        if (std::ranges::find_first_of(events, last) != events.end())
            return events;
        MsgWaitForMultipleObjects(0, nullptr, FALSE, kPauseBetweenLooks, QS_ALLINPUT);
    }

    ADD_FAILURE() << "no end after " << testing::PrintToString(events);
    return events;
}

TestEngine::Events TestEngine::Synchronize() {
    Catalog().Synchronize(/*force*/ true);
    return AwaitEvents({"SynchronizeOk", "SynchronizeFail"});
}

TestEngine::Events TestEngine::Download(const std::vector<std::string>& fullNames) {
    Downloader().StartDownload(fullNames);
    Events events = AwaitEvents({"completed", "stopped"});
    Downloader().Stop();
    std::ranges::copy(TakeEvents(), std::back_inserter(events));
    return events;
}

std::set<std::string> TestEngine::Offered() const {
    const auto snapshot = Catalog().GetSnapshot();
    std::set<std::string> fullNames;
    for (const SharedPackages& packages : {snapshot->GetUpdates(), snapshot->GetNotInstalled()})
        for (const auto& [name, package] : *packages)
            fullNames.insert(package.fullName);
    return fullNames;
}

bool EngineFixture::HasOnlyPackage(const std::string& fullName) {
    using namespace Testing;
    const std::string file = fullName + ".msi";
    return FilesIn(GetTempDir()) == std::set{file} &&
           ReadBytes(TempFile(file)) == ReadBytes(SampleFile("kept/" + file));
}
