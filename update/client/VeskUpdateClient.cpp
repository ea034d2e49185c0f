#include "update/client/VeskUpdateClient.h"

#include "api/host/BaseCollection.h"
#include "app/shell/VeskApp.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/busy/ScopedBusyIndicator.h"
#include "app/view/connection/ConnectionOptionsContext.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "core/system/PostponedExec.h"
#include "platform/windows/Input.h"
#include "update/centre/VeskUpdateFrame.h"
#include "update/client/NetworkLaunch.h"
#include "update/client/PackageSelection.h"
#include "update/client/PackageStatesTracker.h"
#include "update/client/TrayNotificationManager.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/installer/VeskUpdateInstaller.h"
#include "update/settings/Schedule.h"
#include "update/settings/UpdateSettings.h"

using namespace UpdateUtil;
using VeskLog::Log;
using VeskLog::lvl;
using VeskUtil::ConnectionOptions;

namespace {

constexpr wchar_t kChannel[] = L"UpdateClient";

/// Before a download is tried again that has brought nothing since the last time.
constexpr UINT kPauseBetweenAttempts = 5'000;

/// After that a run without windows ends, if it has nothing to do: somebody else had the update lock.
constexpr UINT kPatienceWithoutWork = 30'000;

void Tell(VeskApp::ThreadMessage message) {
    PostThreadMessageW(GetCurrentThreadId(), message, 0, 0);
}

ProxyOptionsRequest MakeProxyOptionsRequest(const ConnectionOptions& options) {
    const auto program = std::make_shared<ConnectionOptionsIdentityWrapper>(std::make_shared<COMClientInternal>());
    return std::bind_front(&ConnectionOptions::RequestProxyOptions, options, program);
}

ErrorCallbacks LogErrors() {
    const auto logAs = [](const char* event) {
        return [event](const auto&, const std::wstring& text) { Log<lvl::INFO>(kChannel) << event << text; };
    };
    return {logAs("Authentication failed: "), logAs("Connection failed: "),
            [](const std::string& text) { Log<lvl::INFO>(kChannel) << "Undefined error: " << text; }};
}

bool HasOpenCity() {
    bool isOpen = false;
    VeskApp::Instance().ForEachFrame(
        [&](const CommonFrame& frame) { isOpen |= frame.GetViewContext() && !frame.IsClosing(); });
    return isOpen;
}

/// Calls a function once, from the message loop.
class Alarm final : private WindowObject {
public:
    explicit Alarm(std::function<void()> onTime) : m_onTime(std::move(onTime)) { Create({.parent = HWND_MESSAGE}); }

    void Set(UINT milliseconds) { SetTimer(Handle(), 1, milliseconds, nullptr); }
    void Stop() { KillTimer(Handle(), 1); }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_TIMER)
            return WindowObject::OnMessage(message, wParam, lParam);
        Stop();
        m_onTime();
        return 0;
    }

    std::function<void()> m_onTime;
};

} // namespace

class VeskUpdateClient::Impl {
public:
    explicit Impl(VeskUpdateClient& client) : m_client(client) {}
    ~Impl() { ReleaseEngine(); }

    void Initialize();
    void Start();
    void ShowUpdateFrame(bool downloadView);
    bool IsFrameVisible() const { return IsShowingPage() && !IsIconic(m_frame->Handle()); }
    void Shutdown();

    bool StartUpdate(const PackageStatesTracker::RealSizes& sizes);
    bool ResumeInstall();
    bool TryAgain();
    bool AbortUpdate();
    void EndUpdateRun();

    IPackagesInfoStorage& Catalogue() const { return *m_engine->GetPackagesCatalog(); }
    IPackageDownloader& Downloader() const { return *m_engine->GetPackageDownloader(); }

    std::unique_ptr<UpdateUtilContext> m_engine;
    std::unique_ptr<VeskUpdateContext> m_context;
    bool m_wasPackageInstalled = false;
    /// The process has been started for the automatic update alone.
    bool m_isUnattended = false;
    Alarm m_unattendedEnd{[this] { EndWithoutWork(); }};

private:
    void Build();
    void Listen();
    void MakeTrayNotifier();
    void ReleaseEngine();
    void CreateUpdateFrame();
    bool IsShowingPage() const { return m_frame && m_frame->IsShowingPage(); }

    bool StartWork();
    void StopThreads();
    void ReleaseLock();
    void Retry();
    void EndWithoutWork() const;
    /// What a balloon leads to must not end a run that was started since.
    void EndUnlessBusy();

    void OnCatalogueChanged();
    static void OnPackagesChange();
    void OnSynchronizeState(SynchronizeType state);
    void OnInstallFinished();
    void OnDownloadAborted();
    void OnUpdateFrameClosed();

    VeskUpdateClient& m_client;
    std::shared_ptr<VeskCommon::PostponedExec> m_postponedExec;
    std::shared_ptr<ConnectionOptions> m_connectionOptions;
    std::vector<Connection> m_connections;
    std::unique_ptr<TrayNotificationManager> m_trayNotifier;

    std::unique_ptr<VeskUpdateFrame> m_frame;
    /// Its window is gone, but it may still be on the stack: the end of the session also closes it below a dialog.
    std::unique_ptr<VeskUpdateFrame> m_closedFrame;
    std::optional<POINT> m_framePosition;
    const std::shared_ptr<Impl> m_lifetime{this, [](Impl*) {}};

    /// This client holds the update lock, for a download or an installation.
    bool m_isRunActive = false;
    bool m_hasProgress = false;
    Alarm m_nextAttempt{[this] { Retry(); }};
};

void VeskUpdateClient::Impl::Initialize() {
    if (m_engine)
        return;
    try {
        Build();
    } catch (...) {
        Log<lvl::ERROR>(kChannel) << "Update library's initializetion was failed.";
        ReleaseEngine();
        throw tstd::umsgexception(L"Update initialization failed.");
    }
}

void VeskUpdateClient::Impl::Build() {
    if (IsNetworkLaunch())
        throw Tesvil::exception("Network launch detected!");
    m_postponedExec = std::make_shared<VeskCommon::PostponedExec>();
    m_connectionOptions = ConnectionOptionsContext::MakeOptions(m_postponedExec);
    m_engine = std::make_unique<UpdateUtilContext>(LogErrors(), MakeProxyOptionsRequest(*m_connectionOptions));
    m_context = std::make_unique<VeskUpdateContext>(*m_engine, m_postponedExec);
    Listen();
    MakeTrayNotifier();
}

void VeskUpdateClient::Impl::Listen() {
    const auto endRun = [this](const auto&...) { EndUpdateRun(); };
    IPackagesInfoStorageSignaller& catalogue = Catalogue().GetSignaller();
    IUpdateInstallerSignaller& installer = m_context->GetInstaller().GetSignaller();
    IPackageDownloaderSignaller& downloader = Downloader().GetSignaller();

    m_connections.push_back(catalogue.ConnectPackagesListChanged([this] { OnCatalogueChanged(); }));
    m_connections.push_back(catalogue.ConnectCatalogUpdated(OnPackagesChange));
    m_connections.push_back(
        catalogue.ConnectSynchronizeStateChanged([this](SynchronizeType state) { OnSynchronizeState(state); }));
    m_connections.push_back(installer.ConnectInstallFinished([this](bool) { OnInstallFinished(); }));
    m_connections.push_back(downloader.ConnectDownloadAborted([this] { OnDownloadAborted(); }));
    m_connections.push_back(installer.ConnectInstallError(endRun));
    m_connections.push_back(installer.ConnectPackageInstallFailed(endRun));
    m_connections.push_back(downloader.ConnectDownloadStopped(endRun));
    m_connections.push_back(downloader.ConnectReservedPackageEvent(endRun));
    m_connections.push_back(downloader.ConnectPackageDownloadFailed(endRun));

    m_connections.push_back(downloader.ConnectDownloadProgress([this](auto&, auto) { m_hasProgress = true; }));
    // The installer has heard of it first, and is at work.
    m_connections.push_back(downloader.ConnectDownloadCompleted([this] { Downloader().Stop(); }));
}

void VeskUpdateClient::Impl::MakeTrayNotifier() {
    const auto show = [this](bool downloadView, bool markAnnounced) {
        return [=, this] { m_client.ShowUpdateCentre(downloadView, markAnnounced); };
    };
    const auto end = [this] { EndUnlessBusy(); };
    m_trayNotifier = std::make_unique<TrayNotificationManager>(
        *m_context, [this] { return IsFrameVisible(); },
        TrayNotificationActions{.newUpdates = {show(false, true), [this] { Catalogue().MarkPackagesReported(); }},
                                .installed = {show(false, false), end},
                                .failed = {show(true, false), end}});
}

void VeskUpdateClient::Impl::Start() {
    Initialize();
    m_engine->Start();
}

void VeskUpdateClient::Impl::ShowUpdateFrame(bool downloadView) {
    Start();
    if (!m_frame) {
        Catalogue().Synchronize(/*force*/ true);
        CreateUpdateFrame();
    }
    m_frame->Open(downloadView);
}

void VeskUpdateClient::Impl::CreateUpdateFrame() {
    m_frame = std::make_unique<VeskUpdateFrame>(
        *m_context,
        UpdateCentreActions{.installPackages = [this](const auto& sizes) { return StartUpdate(sizes); },
                            .stop = [this] { return AbortUpdate(); },
                            .resumeInstall = [this] { return TryAgain(); }},
        VeskUpdateFrame::Callbacks{.closed = [this] { OnUpdateFrameClosed(); },
                                   .rememberPosition = [this](POINT position) { m_framePosition = position; }});
    if (m_frame->CreateAndShow(m_framePosition))
        return;

    m_frame.reset();
    Log<lvl::ERROR>(kChannel) << "Can't create main update frame.";
    throw tstd::umsgexception(L"Can't create main frame");
}

void VeskUpdateClient::Impl::OnUpdateFrameClosed() {
    m_closedFrame = std::move(m_frame);
    VeskApp::Instance().ReleaseLater({nullptr, [client = std::weak_ptr(m_lifetime)](void*) {
                                          if (const auto self = client.lock())
                                              self->m_closedFrame.reset();
                                      }});
    m_nextAttempt.Stop();
    if (RegistryHelper::IsManualUpdateMode())
        return Tell(VeskApp::kShutDownUpdates);

    if (Downloader().IsRunning())
        Downloader().Stop();
    Catalogue().CancelSynchronize();
}

void VeskUpdateClient::Impl::Shutdown() {
    if (m_frame)
        m_frame->Destroy();
    AbortUpdate();
    ReleaseEngine();
}

void VeskUpdateClient::Impl::ReleaseEngine() {
    if (m_postponedExec)
        m_postponedExec->StopAndDrop();
    m_connections.clear();
    m_nextAttempt.Stop();
    if (m_engine)
        m_engine->Stop();
    if (m_frame)
        m_frame->Destroy();
    m_closedFrame.reset();
    m_trayNotifier.reset();
    if (m_context) {
        m_context->GetInstaller().Stop();
        m_wasPackageInstalled |= m_context->GetStatesTracker().WasPackageInstalled();
        ReleaseLock();
    }
    m_context.reset();
    m_engine.reset();
    m_connectionOptions.reset();
}

// The update run

bool VeskUpdateClient::Impl::StartUpdate(const PackageStatesTracker::RealSizes& sizes) {
    if (m_context->IsBusy())
        return false;
    PackageStatesTracker& tracker = m_context->GetStatesTracker();
    tracker.ClearProcessedPackages();
    for (const std::string& fullName : m_context->GetPackageSelection().GetSelectedInInstallOrder())
        tracker.AddPackageToProcess(fullName);
    tracker.RefreshRealSizesOfProcessedPackages(sizes);
    tracker.ResetExcludedPackages();
    m_hasProgress = true;
    return ResumeInstall();
}

/// For a user who waits. When all servers have failed, there is nobody else to ask.
bool VeskUpdateClient::Impl::TryAgain() {
    if (m_engine->HasNoServers())
        m_engine->ForgiveServers();
    return ResumeInstall();
}

bool VeskUpdateClient::Impl::ResumeInstall() {
    IUpdateGlobalLocker& locker = *m_engine->GetGlobalLocker();
    if (locker.IsUpdateStarted() || !locker.TryLock(0)) {
        Log<lvl::INFO>(kChannel) << "Can't resume install: update routines were locked.";
        return false;
    }
    locker.SetUpdateStarted(true);
    m_isRunActive = true;
    Log<lvl::INFO>(kChannel) << "Installation resumed";

    if (m_context->GetInstaller().IsRunning())
        return false;
    const bool isStarted = StartWork();
    if (!isStarted)
        ReleaseLock();
    return isStarted;
}

bool VeskUpdateClient::Impl::StartWork() {
    VeskUpdateInstaller& installer = m_context->GetInstaller();
    PackageStatesTracker& tracker = m_context->GetStatesTracker();
    tracker.ResetStatesForResume();
    installer.Stop();

    std::vector<std::string> downloads;
    const PackageStatesTracker::States rows = tracker.GetProcessedPackages();
    for (const auto& row : *rows) {
        if (PackageStatesTracker::IsDownloadPhase(row.state))
            downloads.push_back(row.package.fullName);
        if (row.state != PackageStatesTracker::Complete)
            installer.AddPackage(row.package.fullName);
    }
    if (downloads.empty())
        return installer.StartInstall();

    // It may still be asking for sizes, or not know that it has ended.
    Downloader().Stop();
    m_hasProgress = false;
    Downloader().StartDownload(downloads);
    return true;
}

void VeskUpdateClient::Impl::ReleaseLock() {
    if (!std::exchange(m_isRunActive, false))
        return;
    m_engine->GetGlobalLocker()->SetUpdateFinished(true);
    m_engine->GetGlobalLocker()->Unlock();
}

/// Also those that have done their work: they may still be ending, and the downloader counts as running until then.
void VeskUpdateClient::Impl::StopThreads() {
    Downloader().Stop();
    m_context->GetInstaller().Stop();
}

bool VeskUpdateClient::Impl::AbortUpdate() {
    m_nextAttempt.Stop();
    if (!m_context)
        return true;
    StopThreads();
    m_trayNotifier->ShowSynchronizeState();
    ReleaseLock();
    return true;
}

void VeskUpdateClient::Impl::EndUpdateRun() {
    StopThreads();
    ReleaseLock();
    if (!m_frame || IsFrameVisible())
        Tell(VeskApp::kQuitWithoutFrames);
    else
        m_context->Post([this] {
            if (m_frame)
                m_frame->Destroy();
        });
}

void VeskUpdateClient::Impl::EndUnlessBusy() {
    if (!m_context->IsBusy())
        EndUpdateRun();
}

void VeskUpdateClient::Impl::OnDownloadAborted() {
    AbortUpdate();
    if (!m_frame || m_frame->IsMainPageVisible())
        return;
    if (m_hasProgress)
        ResumeInstall();
    else
        m_nextAttempt.Set(kPauseBetweenAttempts);
}

void VeskUpdateClient::Impl::Retry() {
    if (m_frame && !m_frame->IsMainPageVisible() && !m_context->IsBusy())
        TryAgain();
}

// What the engine tells

void VeskUpdateClient::Impl::OnCatalogueChanged() {
    if (IsShowingPage() || !RegistryHelper::GetAutoInstall() || m_context->IsBusy())
        return;
    if (!RegistryHelper::IsUpdateDue())
        return EndUpdateRun();

    const PackageSelection::Names fullNames = CollectPackageFullNames(*Catalogue().GetSnapshot()->GetUpdates());
    if (fullNames.empty())
        return;

    m_context->GetPackageSelection().Refresh();
    m_context->GetPackageSelection().SetSelectedMany(fullNames, true);
    m_context->GetStatesTracker().LoadStoredPackageStates(nullptr);
    if (!StartUpdate(nullptr))
        EndUpdateRun();
}

void VeskUpdateClient::Impl::OnPackagesChange() {
    if (!HasOpenCity())
        return;
    const ScopedBusyIndicatorPause pause(VeskApp::GetBusyIndicator());
    GetBaseCollection()->Refresh();
}

void VeskUpdateClient::Impl::OnSynchronizeState(SynchronizeType state) {
    if (state == SynchronizeFail) {
        ReleaseLock();
        Tell(VeskApp::kQuitWithoutFrames);
    } else if (state == SynchronizeOk && m_isUnattended) {
        EndWithoutWork();
    }
}

void VeskUpdateClient::Impl::EndWithoutWork() const {
    const bool isWorking =
        m_context && (m_context->IsBusy() || Catalogue().GetSynchronizeState() == SynchronizeWithServer);
    if (!isWorking)
        Tell(VeskApp::kQuitWithoutFrames);
}

void VeskUpdateClient::Impl::OnInstallFinished() {
    StopThreads();
    RegistryHelper::SetLastUpdateTimeNow();
    Catalogue().Refresh();
    ReleaseLock();
}

VeskUpdateClient::VeskUpdateClient() : m_impl(std::make_unique<Impl>(*this)) {
    m_impl->Initialize();
}

VeskUpdateClient::~VeskUpdateClient() = default;

void VeskUpdateClient::StartBackgroundChecks() {
    m_impl->Initialize();
    if (RegistryHelper::GetAutoCheck())
        m_impl->Start();
}

void VeskUpdateClient::UpdateUnattended() {
    m_impl->Start();
    m_impl->m_isUnattended = true;
    m_impl->m_unattendedEnd.Set(kPatienceWithoutWork);
    m_impl->Catalogue().Synchronize(/*force*/ true);
}

void VeskUpdateClient::ShowUpdateCentre(bool downloadView, bool markAnnounced) {
    if (markAnnounced && m_impl->m_engine)
        m_impl->Catalogue().MarkPackagesReported();
    m_impl->ShowUpdateFrame(downloadView);
}

bool VeskUpdateClient::IsUpdateFrameVisible() const {
    return m_impl->IsFrameVisible();
}

void VeskUpdateClient::RefreshPackagesCatalog() {
    if (!m_impl->m_engine || !m_impl->m_engine->IsStarted())
        return;
    m_impl->m_engine->ResetCurrentServer();
    m_impl->Catalogue().Synchronize(/*force*/ true);
}

void VeskUpdateClient::Shutdown() {
    m_impl->Shutdown();
}

bool VeskUpdateClient::WasPackageInstalled() const {
    const VeskUpdateContext* context = GetContext();
    return m_impl->m_wasPackageInstalled || (context && context->GetStatesTracker().WasPackageInstalled());
}

VeskUpdateContext* VeskUpdateClient::GetContext() const {
    return m_impl->m_context.get();
}
