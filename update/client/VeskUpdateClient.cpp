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
using UpdateServerLib::V3::PackageParsedName;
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

/// By the user, in whichever program.
bool IsStopped(const std::string& fullName) {
    return RegistryHelper::IsResting(RegistryHelper::GetStopTime(PackageParsedName(fullName)));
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
    void ShowUpdateFrame();
    /// Before the user's eyes. Without names it takes all updates.
    void TryAgain(const std::vector<std::string>& leftOut);
    bool IsFrameVisible() const { return IsShowingPage() && !IsIconic(m_frame->Handle()); }
    void Shutdown();

    bool InstallSelected(const PackageStatesTracker::RealSizes& sizes);
    /// For the user.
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
    /// In the order of their installation.
    bool StartUpdate(const std::vector<std::string>& fullNames, const PackageStatesTracker::RealSizes& sizes);
    /// With what they need. False also when there is nothing to do.
    bool StartUpdateOf(const PackageSelection::Names& fullNames);
    /// The same packages, in the versions that are on offer now.
    PackageSelection::Names FindOffered(const std::vector<std::string>& fullNames) const;
    PackageSelection::Names GetUpdates() const {
        return CollectPackageFullNames(*Catalogue().GetSnapshot()->GetUpdates());
    }
    bool IsResting(const std::string& fullName) const;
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
    /// What was stopped or has failed, and when.
    std::map<std::string, LocalTime> m_leftOut;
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
    // A balloon also outlives the engine, which ends with the update centre in the manual mode.
    const auto show = [this] { m_client.ShowUpdateCentre(); };
    const auto markReported = [this] {
        if (m_engine)
            Catalogue().MarkPackagesReported();
    };
    // What a balloon leads to must not end a run that was started since.
    const auto leave = [this] {
        if (m_context && !m_context->IsBusy())
            Leave();
    };
    m_trayNotifier = std::make_unique<TrayNotificationManager>(
        *m_context, [this] { return IsUserLooking(); },
        TrayNotificationActions{
            .newUpdates = {[this] { m_client.ShowUpdateCentre(/*markAnnounced*/ true); }, markReported},
            .ended = {show, leave},
            .tryAgain = std::bind_front(&Impl::TryAgain, this),
            .question = {show, [] {}},
            .proxyLogin = {show, [] {}},
            .offerRestart = m_offerRestart,
            .owner = m_lifetime});
}

void VeskUpdateClient::Impl::Start() {
    Initialize();
    m_engine->Start();
}

void VeskUpdateClient::Impl::ShowUpdateFrame() {
    Start();
    m_login->AllowQuestion();
    if (!m_frame) {
        // It would wait for this program's own run, as if that were another's.
        if (!m_context->IsBusy())
            Catalogue().Synchronize(/*force*/ true);
        CreateUpdateFrame();
    }
    m_frame->Open(m_context->IsBusy());
    m_trayNotifier->OnCentreOpened();
}

void VeskUpdateClient::Impl::TryAgain(const std::vector<std::string>& leftOut) {
    Start();
    m_login->AllowQuestion();
    if (!m_frame)
        CreateUpdateFrame();
    if (!m_context->IsBusy()) {
        Catalogue().Refresh();
        if (!StartUpdateOf(leftOut.empty() ? GetUpdates() : FindOffered(leftOut)))
            Catalogue().Synchronize(/*force*/ true);
    }
    m_frame->Open(m_context->IsBusy());
}

PackageSelection::Names VeskUpdateClient::Impl::FindOffered(const std::vector<std::string>& fullNames) const {
    const auto snapshot = Catalogue().GetSnapshot();
    PackageSelection::Names offered;
    for (const std::string& fullName : fullNames)
        for (const SharedPackages& packages : {snapshot->GetUpdates(), snapshot->GetNotInstalled()})
            if (const auto package = packages->find(PackageParsedName(fullName).name); package != packages->end())
                offered.insert(package->second.fullName);
    return offered;
}

void VeskUpdateClient::Impl::CreateUpdateFrame() {
    m_frame = std::make_unique<VeskUpdateFrame>(
        *m_context,
        UpdateCentreActions{.installPackages = [this](const auto& sizes) { return InstallSelected(sizes); },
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
        if (OpenFrames::Instance().HasOpenCity())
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

bool VeskUpdateClient::Impl::StartUpdate(const std::vector<std::string>& fullNames,
                                         const PackageStatesTracker::RealSizes& sizes) {
    if (m_context->IsBusy() || fullNames.empty())
        return false;
    m_isAutomatic = !IsShowingPage();
    PackageStatesTracker& tracker = m_context->GetStatesTracker();
    tracker.ClearProcessedPackages();
    for (const std::string& fullName : fullNames)
        if (tracker.AddPackageToProcess(fullName))
            RegistryHelper::SetStopTime(PackageParsedName(fullName), std::nullopt);
    tracker.RefreshRealSizesOfProcessedPackages(sizes);
    tracker.ResetExcludedPackages();
    return m_context->GetRun().Start();
}

bool VeskUpdateClient::Impl::StartUpdateOf(const PackageSelection::Names& fullNames) {
    m_context->GetStatesTracker().LoadStoredPackageStates(nullptr);
    return StartUpdate(m_context->GetPackageSelection().CompleteInInstallOrder(fullNames), nullptr);
}

/// What the user has ticked becomes the run's list, and is not ticked any more.
bool VeskUpdateClient::Impl::InstallSelected(const PackageStatesTracker::RealSizes& sizes) {
    PackageSelection& selection = m_context->GetPackageSelection();
    const bool isStarted = StartUpdate(selection.GetSelectedInInstallOrder(), sizes);
    if (isStarted)
        selection.SetSelectedMany(selection.GetSelectedNames(), false);
    return isStarted;
}

void VeskUpdateClient::Impl::StopRun() {
    const bool hasNoSizes = m_isAutomatic && m_context->IsBusy();
    // Who is asked after a failure has nothing left to stop.
    if (m_context->IsBusy() && m_context->GetRun().GetState() != UpdateRun::State::Asking)
        for (const std::string& fullName : m_context->GetStatesTracker().GetUnfinishedPackages())
            RegistryHelper::SetStopTime(PackageParsedName(fullName), GetLocalNow());
    m_context->GetRun().Stop();
    m_trayNotifier->ShowSynchronizeState();
    if (hasNoSizes)
        Catalogue().Synchronize(/*force*/ true);
}

void VeskUpdateClient::Impl::OnRunState(UpdateRun::State state) {
    if (state == UpdateRun::State::Asking)
        m_trayNotifier->TellOfQuestion();
    // It may have waited for another program's run, which the user has stopped.
    if (state == UpdateRun::State::Downloading && !IsWatched() &&
        std::ranges::any_of(m_context->GetStatesTracker().GetUnfinishedPackages(), IsStopped))
        m_context->Post([this] { m_context->GetRun().Stop(); });
}

void VeskUpdateClient::Impl::OnRunEnded(const RunEnd& end) {
    for (const std::string& fullName : end.GetLeftOut())
        m_leftOut[fullName] = GetLocalNow();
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

    PackageSelection::Names fullNames = GetUpdates();
    std::erase_if(fullNames, [this](const std::string& fullName) {
        return std::ranges::any_of(m_context->GetPackageSelection().CompleteInInstallOrder({fullName}),
                                   std::bind_front(&Impl::IsResting, this));
    });
    StartUpdateOf(fullNames);
}

bool VeskUpdateClient::Impl::IsResting(const std::string& fullName) const {
    const auto leftOut = m_leftOut.find(fullName);
    return (leftOut != m_leftOut.end() && RegistryHelper::IsResting(leftOut->second)) || IsStopped(fullName);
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

void VeskUpdateClient::ShowUpdateCentre(bool markAnnounced) {
    if (markAnnounced && m_impl->m_engine)
        m_impl->Catalogue().MarkPackagesReported();
    m_impl->ShowUpdateFrame();
}

void VeskUpdateClient::TryAgain() {
    m_impl->TryAgain({});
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
