#include "update/client/VeskUpdateClient.h"

#include "api/host/BaseCollection.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/OpenFrames.h"
#include "app/view/ReleaseLater.h"
#include "app/view/busy/ScopedBusyIndicator.h"
#include "app/view/connection/ConnectionOptionsContext.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "core/system/PostponedExec.h"
#include "platform/windows/Input.h"
#include "update/centre/VeskUpdateFrame.h"
#include "update/client/Alarm.h"
#include "update/client/NetworkLaunch.h"
#include "update/client/PackageSelection.h"
#include "update/client/PackageStatesTracker.h"
#include "update/client/ProxyLogin.h"
#include "update/client/TrayNotificationManager.h"
#include "update/client/UpdateRun.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/settings/Schedule.h"
#include "update/settings/UpdateSettings.h"

using namespace UpdateUtil;
using VeskLog::Log;
using VeskLog::lvl;
using VeskUtil::ConnectionOptions;

namespace {

constexpr wchar_t kChannel[] = L"UpdateClient";

/// After that a run without windows ends, if it has nothing to do: somebody else had the update lock.
constexpr UINT kPatienceWithoutWork = 30'000;

void Tell(VeskUpdateClient::ThreadMessage message) {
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

} // namespace

class VeskUpdateClient::Impl {
public:
    Impl(VeskUpdateClient& client, RestartOffer offerRestart)
        : m_client(client), m_offerRestart(std::move(offerRestart)) {}
    ~Impl() { ReleaseEngine(); }

    void Initialize();
    void Start();
    void ShowUpdateFrame(bool downloadView);
    /// What the last run has left out, before the user's eyes.
    void TryAgain();
    bool IsFrameVisible() const { return IsShowingPage() && !IsIconic(m_frame->Handle()); }
    void Shutdown();

    bool StartUpdate(const PackageStatesTracker::RealSizes& sizes);
    void StopRun();
    bool RunsByItself() const {
        return m_isAutomatic && m_context->IsBusy() && m_context->GetRun().GetState() != UpdateRun::State::Asking &&
               OpenFrames::Instance().HasOpenCity();
    }

    IPackagesInfoStorage& Catalogue() const { return *m_engine->GetPackagesCatalog(); }

    std::unique_ptr<UpdateUtilContext> m_engine;
    std::unique_ptr<VeskUpdateContext> m_context;
    std::shared_ptr<ProxyLogin> m_login;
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
    bool StartUpdateOf(const PackageSelection::Names& fullNames);
    bool IsShowingPage() const { return m_frame && m_frame->IsShowingPage(); }
    /// Somebody waits for the run, be it that the page of downloads is yet to come.
    bool IsWatched() const { return m_frame && (!m_isAutomatic || !m_frame->IsMainPageVisible()); }
    bool IsUserLooking() const { return m_frame && GetForegroundWindow() == m_frame->Handle(); }

    void EndWithoutWork() const;
    /// Nothing more happens by itself: without other windows the program ends. A minimised centre closes.
    void Leave();

    void OnCatalogueChanged();
    static void OnPackagesChange();
    void OnSynchronizeState(SynchronizeType state);
    void OnRunState(UpdateRun::State state);
    void OnRunEnded(const RunEnd& end);
    void OnUpdateFrameClosed();

    VeskUpdateClient& m_client;
    const RestartOffer m_offerRestart;
    std::shared_ptr<VeskCommon::PostponedExec> m_postponedExec;
    std::shared_ptr<ConnectionOptions> m_connectionOptions;
    std::vector<Connection> m_connections;
    std::unique_ptr<TrayNotificationManager> m_trayNotifier;

    std::unique_ptr<VeskUpdateFrame> m_frame;
    /// Its window is gone, but it may still be on the stack: the end of the session also closes it below a dialog.
    std::unique_ptr<VeskUpdateFrame> m_closedFrame;
    std::optional<POINT> m_framePosition;
    /// Nobody has asked for the last run.
    bool m_isAutomatic = false;
    RunEnd m_lastEnd;
    const std::shared_ptr<Impl> m_lifetime{this, [](Impl*) {}};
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
    m_login = std::make_shared<ProxyLogin>(
        m_postponedExec, ProxyLogin::Owner{.isUserLooking = [this] { return IsUserLooking(); },
                                           .tellOfQuestion = [this] { m_trayNotifier->TellOfProxyLogin(); }});
    m_connectionOptions = m_login->MakeOptions();
    m_engine = std::make_unique<UpdateUtilContext>(LogErrors(), MakeProxyOptionsRequest(*m_connectionOptions));
    m_context =
        std::make_unique<VeskUpdateContext>(*m_engine, m_postponedExec, m_login, [this] { return IsWatched(); });
    Listen();
    MakeTrayNotifier();
}

void VeskUpdateClient::Impl::Listen() {
    IPackagesInfoStorageSignaller& catalogue = Catalogue().GetSignaller();
    m_connections.push_back(catalogue.ConnectPackagesListChanged([this] { OnCatalogueChanged(); }));
    m_connections.push_back(catalogue.ConnectCatalogUpdated(OnPackagesChange));
    m_connections.push_back(
        catalogue.ConnectSynchronizeStateChanged([this](SynchronizeType state) { OnSynchronizeState(state); }));
    m_connections.push_back(
        m_context->GetRun().ConnectStateChanged([this](UpdateRun::State state) { OnRunState(state); }));
    m_connections.push_back(m_context->GetRun().ConnectEnded([this](const RunEnd& end) { OnRunEnded(end); }));
}

void VeskUpdateClient::Impl::MakeTrayNotifier() {
    const auto show = [this](bool downloadView, bool markAnnounced) {
        return [=, this] { m_client.ShowUpdateCentre(downloadView, markAnnounced); };
    };
    // What a balloon leads to must not end a run that was started since.
    const auto leave = [this] {
        if (!m_context->IsBusy())
            Leave();
    };
    m_trayNotifier = std::make_unique<TrayNotificationManager>(
        *m_context, [this] { return IsUserLooking(); },
        TrayNotificationActions{.newUpdates = {show(false, true), [this] { Catalogue().MarkPackagesReported(); }},
                                .installed = {show(false, false), leave},
                                .failed = {[this] { TryAgain(); }, leave},
                                .question = {show(true, false), [] {}},
                                .proxyLogin = {show(false, false), [] {}},
                                .offerRestart = m_offerRestart});
}

void VeskUpdateClient::Impl::Start() {
    Initialize();
    m_engine->Start();
}

void VeskUpdateClient::Impl::ShowUpdateFrame(bool downloadView) {
    Start();
    m_login->AllowQuestion();
    if (!m_frame) {
        // It would wait for this program's own run, as if that were another's.
        if (!m_context->IsBusy())
            Catalogue().Synchronize(/*force*/ true);
        CreateUpdateFrame();
    }
    m_frame->Open(downloadView);
}

void VeskUpdateClient::Impl::TryAgain() {
    Start();
    m_login->AllowQuestion();
    if (!m_frame)
        CreateUpdateFrame();
    if (!m_context->IsBusy()) {
        const std::vector<std::string> leftOut = m_lastEnd.GetLeftOut();
        StartUpdateOf({leftOut.begin(), leftOut.end()});
    }
    m_frame->Open(/*showDownloads*/ true);
}

void VeskUpdateClient::Impl::CreateUpdateFrame() {
    m_frame = std::make_unique<VeskUpdateFrame>(
        *m_context,
        UpdateCentreActions{.installPackages = [this](const auto& sizes) { return StartUpdate(sizes); },
                            .stop = [this] { StopRun(); },
                            .resumeInstall = [this] { return m_context->GetRun().Start(); },
                            .runsByItself = [this] { return RunsByItself(); }},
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
    ReleaseLater({nullptr, [client = std::weak_ptr(m_lifetime)](void*) {
                      if (const auto self = client.lock())
                          self->m_closedFrame.reset();
                  }});
    if (RegistryHelper::IsManualUpdateMode())
        return Tell(kShutDownUpdates);

    if (!RunsByItself())
        m_context->GetRun().Stop();
    // Before the engine tells of the end: nobody need hear of packages that are on their way.
    m_context->Post([this] {
        // An automatic update that was due waited for the centre to be closed.
        if (OpenFrames::Instance().HasOpenCity() && m_lastEnd.packages.empty())
            OnCatalogueChanged();
    });
    Catalogue().CancelSynchronize();
}

void VeskUpdateClient::Impl::Shutdown() {
    if (m_frame)
        m_frame->Destroy();
    ReleaseEngine();
}

void VeskUpdateClient::Impl::ReleaseEngine() {
    if (m_postponedExec)
        m_postponedExec->StopAndDrop();
    m_connections.clear();
    if (m_engine)
        m_engine->Stop();
    if (m_frame)
        m_frame->Destroy();
    m_closedFrame.reset();
    m_trayNotifier.reset();
    if (m_context) {
        m_context->GetRun().Stop();
        m_wasPackageInstalled |= m_context->GetStatesTracker().WasPackageInstalled();
    }
    m_context.reset();
    m_engine.reset();
    m_connectionOptions.reset();
}

// The update run

bool VeskUpdateClient::Impl::StartUpdate(const PackageStatesTracker::RealSizes& sizes) {
    if (m_context->IsBusy())
        return false;
    m_isAutomatic = !IsShowingPage();
    PackageStatesTracker& tracker = m_context->GetStatesTracker();
    tracker.ClearProcessedPackages();
    for (const std::string& fullName : m_context->GetPackageSelection().GetSelectedInInstallOrder())
        tracker.AddPackageToProcess(fullName);
    tracker.RefreshRealSizesOfProcessedPackages(sizes);
    tracker.ResetExcludedPackages();
    return m_context->GetRun().Start();
}

bool VeskUpdateClient::Impl::StartUpdateOf(const PackageSelection::Names& fullNames) {
    m_context->GetPackageSelection().Refresh();
    m_context->GetPackageSelection().SetSelectedMany(fullNames, true);
    m_context->GetStatesTracker().LoadStoredPackageStates(nullptr);
    return StartUpdate(nullptr);
}

void VeskUpdateClient::Impl::StopRun() {
    const bool hasNoSizes = m_isAutomatic && m_context->IsBusy();
    m_context->GetRun().Stop();
    m_trayNotifier->ShowSynchronizeState();
    if (hasNoSizes)
        Catalogue().Synchronize(/*force*/ true);
}

void VeskUpdateClient::Impl::OnRunState(UpdateRun::State state) {
    if (state == UpdateRun::State::Asking)
        m_trayNotifier->TellOfQuestion();
}

void VeskUpdateClient::Impl::OnRunEnded(const RunEnd& end) {
    m_lastEnd = end;
    Log<lvl::INFO>(kChannel) << end.GetSummary();
    // What was left out need not wait for the next period.
    if (end.HasInstalled() && end.GetLeftOut().empty())
        RegistryHelper::SetLastUpdateTimeNow();
    if (end.HasInstalled())
        Catalogue().Refresh();
    m_trayNotifier->TellOfEnd(end);
}

void VeskUpdateClient::Impl::Leave() {
    if (!m_frame || IsFrameVisible())
        Tell(kQuitWithoutFrames);
    else
        m_context->Post([this] {
            if (m_frame)
                m_frame->Destroy();
        });
}

// What the engine tells

void VeskUpdateClient::Impl::OnCatalogueChanged() {
    if (IsShowingPage() || !RegistryHelper::GetAutoInstall() || m_context->IsBusy())
        return;
    // Who has started the program for the update knows that it is due.
    if (!m_isUnattended && !RegistryHelper::IsUpdateDue())
        return Leave();

    const PackageSelection::Names fullNames = CollectPackageFullNames(*Catalogue().GetSnapshot()->GetUpdates());
    if (fullNames.empty())
        return;

    StartUpdateOf(fullNames);
}

void VeskUpdateClient::Impl::OnPackagesChange() {
    if (!OpenFrames::Instance().HasOpenCity())
        return;
    const ScopedBusyIndicatorPause pause(BaseViewThreadContext::GetBusyIndicator());
    GetBaseCollection()->Refresh();
}

void VeskUpdateClient::Impl::OnSynchronizeState(SynchronizeType state) {
    if (state == SynchronizeFail)
        Log<lvl::INFO>(kChannel) << "The check for updates has failed: "
                                 << (m_engine->IsDiskFull()      ? "the disk is full"
                                     : m_login->IsQuestionOpen() ? "the proxy wants a login"
                                                                 : "no server answers");
    if (state == SynchronizeFail || (state == SynchronizeOk && m_isUnattended))
        EndWithoutWork();
}

void VeskUpdateClient::Impl::EndWithoutWork() const {
    const bool isWorking =
        m_context && (m_context->IsBusy() || Catalogue().GetSynchronizeState() == SynchronizeWithServer);
    if (!isWorking)
        Tell(kQuitWithoutFrames);
}

VeskUpdateClient::VeskUpdateClient(RestartOffer offerRestart)
    : m_impl(std::make_unique<Impl>(*this, std::move(offerRestart))) {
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
    m_impl->m_login->AllowQuestion();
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
