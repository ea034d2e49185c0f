#include "api/host/BaseCollection.h"
#include "api/host/BaseViewWrappers.h"
#include "api/host/PluginManagerImpl.h"
#include "api/host/RootObject.h"
#include "api/idl/Criteria.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/util/ApiCall.h"
#include "app/shell/RecentCities.h"
#include "app/shell/ShutDownDlg.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CityFileWatch.h"
#include "app/view/DependentCOMObjectList.h"
#include "app/view/ReleaseLater.h"
#include "app/view/SearchPreparation.h"
#include "app/view/StartUpProgress.h"
#include "app/view/actions/TimedDelayActionContainer.h"
#include "app/view/busy/BusyIndicator.h"
#include "app/view/connection/ConnectionOptionsContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/BaseQueryCache.h"
#include "city/CentroidCache.h"
#include "city/City.h"
#include "city/MapGeography.h"
#include "city/Opening.h"
#include "city/search/UniSearchContext.h"
#include "core/file/UniqueHandle.h"
#include "core/log/Log.h"
#include "core/system/PostponedExec.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "directory/DirectoryCollection.h"
#include "directory/DirectorySearches.h"
#include "feedback/FeedbackRepository.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapLegend.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/vesk_map_behavior.h"
#include "platform/files/Files.h"
#include "platform/files/ReadAhead.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "print/PrintContext.h"
#include "routing/car/CarRoutingEngine.h"
#include "strings/PluginText.h"
#include "strings/StartText.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/VeskBaseViewFrame.h"

// The making, opening and closing of a BaseViewThreadContext.

namespace {

using Error = VeskLog::Log<VeskLog::lvl::ERROR>;

constexpr const wchar_t* kChannel = L"BaseViewThreadContext";

bool NeedsVerification(VeskCore::IBaseReference* base) {
    const auto own = ComPtr(base).As<Private::IBaseReferenceInternal>();
    return !own || own->IsChangedSinceCheck() || !own->IsFileUnchanged();
}

} // namespace

/// What the view does each time its frame is idle, when nobody holds anything of the map's tables.
class BaseViewThreadContext::IdleWork final : public CIdleHandler {
public:
    explicit IdleWork(BaseViewThreadContext& context) : m_context(context) {}

    BOOL OnIdle() override {
        m_context.GetCity().TrimMap();
        m_context.GetFileWatch().OnIdle();
        if (m_context.m_pluginManager)
            m_context.m_pluginManager->OnIdle();
        if (!m_preparation)
            m_preparation.emplace(m_context.GetCity(), m_context.GetTimedDelayActionContainer());
        return FALSE;
    }

private:
    BaseViewThreadContext& m_context;
    std::optional<SearchPreparation> m_preparation; ///< From the first idle turn on.
};

BaseViewThreadContext::BaseViewThreadContext(VeskCore::IBaseReference* baseReference)
    : BaseViewThreadContext(Ask(baseReference, &VeskCore::IBaseReference::get_FullPath),
                            NeedsVerification(baseReference)) {
    m_baseReference = baseReference;
    m_fileHandle = Tesvil::unique_handle(CreateFileW(m_city->GetDataFile().path().c_str(), GENERIC_READ,
                                                     FILE_SHARE_READ | FILE_SHARE_DELETE, nullptr, OPEN_EXISTING,
                                                     FILE_ATTRIBUTE_NORMAL, nullptr));
    ReadAhead(m_city->GetDataFile().path()); // last: some file systems forget what was read when the file is opened
    m_root = CreateInternalRoot().As<Private::IVeskRootInternal>();
}

BaseViewThreadContext::BaseViewThreadContext(const std::wstring& path, bool verify)
    : m_city(std::make_unique<City>(path, verify)) {
    vesk_map_behavior::Instance().AttachBaseView(this);
}

BaseViewThreadContext::~BaseViewThreadContext() {
    ReleaseFrame(true);
    // The frame's parts may still ask for any service.
    m_frameObject.reset();
    vesk_map_behavior::Instance().DetachBaseView(this);
}

BusyIndicator& BaseViewThreadContext::GetBusyIndicator() {
    // Never destroyed: VeskApp::ExitInstance ends its thread, while the windows still work.
    static BusyIndicator& indicator = *new BusyIndicator;
    return indicator;
}

DirectoryCollection& BaseViewThreadContext::GetDirectoryCollection() {
    if (!m_directories)
        m_directories = std::make_shared<DirectoryCollection>(*this);
    return *m_directories;
}

void BaseViewThreadContext::OpenView(HWND startUpDialog) {
    m_startUpDialog = startUpDialog;
    GetPostponedExec();
    GetFileWatch();

    StartUpProgress progress(startUpDialog);
    m_startUpProgress = &progress;
    const std::shared_ptr<void> unpublish(nullptr, [this](void*) { m_startUpProgress = nullptr; });
    RunOpeningStages(progress);
    progress.Finish(LoadStringResource(StartText::kLoaded));

    GetMessageLoopImitation().AddIdleHandler(&Lazy(m_idleWork, *this));
    m_connectionOptions = ConnectionOptionsContext::MakeOptions(m_postponedExec);
}

void BaseViewThreadContext::RunOpeningStages(StartUpProgress& progress) {
    progress.ReportStage(StartText::kCheckingHeader, 0, 10);
    m_city->GetDataFile().get_header();

    progress.ReportStage(StartText::kCheckingFile, 10, 20);
    OpenDataBlocks();

    progress.ReportStage(StartText::kCreatingFrame, 30, 45);
    m_frame = &Lazy(m_frameObject, *this);
    m_frame->SetBannerHandler([this](const BannerClick& click) { DirectorySearches(*this).ShowOrgOfBanner(click); });
    m_frame->Create();
    GetDirectoryCollection().Open();

    progress.ReportStage(StartText::kPreparingSearch, 45, 67);
    m_city->GetUniSearchData();

    progress.ReportStage(StartText::kApplyingOptions, 67, 70);
    m_runtimeOptions = std::make_unique<RuntimeOptions>(*this);
    if (IsFeedbackEnabled())
        m_feedbackRepository = std::make_unique<Feedback::FeedbackRepository>(*this);
    GetDirectoryCollection().ShowFirstStep();

    progress.ReportStage(StartText::kLoadingHelp, 70, 75);
    GetHelp();

    // The view has the manager before that loads anything: a plug-in asks it for those that it requires.
    progress.ReportStage(PluginText::kLoading, 75, 100);
    const auto plugins = m_pluginManager = std::make_shared<PluginManagerImpl>(*this);
    const auto firstCriteria = GetDirectoryCollection().GetCurrentCriteria();
    plugins->LoadPlugins(PluginManagerImpl::GetPluginsFolder());

    // The first cards were made before the plug-ins could add to them.
    if (!plugins->GetAllPlugins().empty() && GetDirectoryCollection().GetCurrentCriteria() == firstCriteria)
        GetDirectoryCollection().ShowFirstStep();
}

void BaseViewThreadContext::OpenDataBlocks() {
    const bool hasQuickData = m_city->GetDataFile().has_quickdata();
    OpenCity(*m_city);
    if (m_city->GetDataFile().is_fully_verified(!hasQuickData))
        RegisterCheckedBase(m_baseReference.Get());
}

void BaseViewThreadContext::ShowFrame() {
    m_startUpDialog = nullptr;
    const HWND window = RequireFrame().Handle();
    if (m_frame->PlaceAsSaved()) {
        ShowWindow(window, SW_SHOWNORMAL);
    } else {
        ShowWindow(window, SW_SHOWMAXIMIZED);
        RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW);
    }
    Lazy(m_legend, *this).OnFrameShown();
    m_wasShown = true;
    m_frame->OnShown();
}

void BaseViewThreadContext::Activate() {
    GetFileWatch().OfferAgain();
    VeskBaseViewFrame& frame = RequireFrame();
    frame.ActivateFrame();
    if (!SetForegroundWindow(frame.Handle()))
        Error(kChannel) << "SetForegroundWindow error: " << GetLastError();
}

void BaseViewThreadContext::ReleaseFrame(bool cancelled) {
    if (!cancelled)
        m_startUpDialog = nullptr;
    if (m_frame)
        m_frame->DestroyFrame();

    // A frame whose window was never made gets no WM_DESTROY.
    if (m_frame && !m_frame->Handle()) {
        OnFrameDestroying();
        CloseView(false);
        OnFrameDestroyed();
    }
}

void BaseViewThreadContext::OnFrameDestroying() {
    // The root lets go of the context while the frame and its children are still on the stack.
    if (auto self = weak_from_this().lock())
        ReleaseLater(std::move(self));
    // A city that failed to open must not be the one that the next start tries first.
    if (m_baseReference && m_wasShown)
        AddRecentCity(m_city->GetDataFile().path(), Ask(m_baseReference, &VeskCore::IBaseReference::get_FullName));
    if (m_root)
        m_root->ViewClosing(m_baseReference.Get());
    if (m_feedbackRepository)
        m_feedbackRepository->CloseDialogs();
    m_feedbackRepository.reset();
}

void BaseViewThreadContext::CloseView(bool showShutDownDialog) {
    // First, so that the work that is left asks the user for no credentials.
    m_connectionOptions.reset();
    if (m_postponedExec)
        m_postponedExec->Stop();
    if (m_startUpDialog)
        EndDialog(std::exchange(m_startUpDialog, nullptr), IDCANCEL);
    const auto farewell = showShutDownDialog && m_baseReference ? ShutDownDlg::Start(*this) : nullptr;
    if (m_frame && m_idleWork)
        m_frame->GetMessageLoopImitation().RemoveIdleHandler(m_idleWork.get());

    if (m_pluginManager)
        m_pluginManager->ReleasePlugins();
    m_pluginManager.reset();
    // No choice that still waits may reach a plug-in that has ended.
    CloseActions();

    if (m_directories)
        m_directories->Close();
    if (m_legend)
        m_legend->Close();
    m_runtimeOptions.reset();
    m_comDatabase.reset();
    m_city->DropCaches();
    CloseStatistics();

    if (farewell)
        farewell->Finish();
}

void BaseViewThreadContext::OnFrameDestroyed() {
    CloseActions();
    CloseStatistics();
    GetWrappers().DisconnectAll();
    m_frame = nullptr;
    if (m_timedDelayActions)
        m_timedDelayActions->Destroy();
    if (m_root)
        m_root->ForgetView(m_baseReference.Get());
}
