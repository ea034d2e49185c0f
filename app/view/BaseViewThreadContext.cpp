#include "app/view/BaseViewThreadContext.h"

#include "api/host/BaseViewWrappers.h"
#include "api/host/CommandStringInterpreter.h"
#include "api/idl/Database.h"
#include "api/rows/VeskCOMDatabase.h"
#include "app/shell/Switches.h"
#include "app/view/BaseQueryCache.h"
#include "app/view/CityFileWatch.h"
#include "app/view/DependentCOMObjectList.h"
#include "app/view/actions/TimedDelayActionContainer.h"
#include "app/view/map/CentroidCache.h"
#include "app/view/map/MapGeography.h"
#include "app/view/search/UniSearchContext.h"
#include "core/file/Bytes.h"
#include "core/log/Log.h"
#include "core/system/PostponedExec.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/RouteSearchState.h"
#include "print/PrintContext.h"
#include "routing/car/CarRoutingEngine.h"
#include "routing/transport/JqdatNetworkShell.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/help/CHelpSvc.h"
#include "ui/search/RubricatorDialog.h"

using namespace VeskCore;

VeskBaseViewFrame& BaseViewThreadContext::RequireFrame() const {
    if (!m_frame)
        throw Tesvil::exception("main frame is absent");
    return *m_frame;
}

VeskMessageLoopImitation& BaseViewThreadContext::GetMessageLoopImitation() const {
    return RequireFrame().GetMessageLoopImitation();
}

MapView& BaseViewThreadContext::GetMapView() const {
    if (!m_frame)
        throw Tesvil::exception("view is absent");
    return m_frame->GetMapView();
}

FrameModeSwitcher& BaseViewThreadContext::GetViewModeSwitch() {
    return Lazy(m_viewModeSwitch, *this);
}

const std::shared_ptr<VeskCommon::PostponedExec>& BaseViewThreadContext::GetPostponedExec() {
    if (!m_postponedExec)
        m_postponedExec = std::make_shared<VeskCommon::PostponedExec>();
    return m_postponedExec;
}

TimedDelayActionContainer& BaseViewThreadContext::GetTimedDelayActionContainer() {
    return Lazy(m_timedDelayActions);
}

const std::shared_ptr<CHelpSvc>& BaseViewThreadContext::GetHelp() {
    if (!m_help)
        m_help = std::make_shared<CHelpSvc>();
    return m_help;
}

MapObjectInfoActions& BaseViewThreadContext::GetMapObjectInfoActions() {
    return Lazy(m_mapObjectInfoActions, *this);
}

ComPtr<VeskCore::IDataRow> BaseViewThreadContext::ShowRubricatorDialog(const std::wstring& initialText,
                                                                       VeskHidden::IRubricatorController* controller) {
    return RunRubricatorDialog(*this, initialText, controller);
}

PrintContext& BaseViewThreadContext::GetPrintContext() {
    return Lazy(m_printContext, *this);
}

bool BaseViewThreadContext::IsFeedbackEnabled() {
    if (!m_feedbackAvailable)
        m_feedbackAvailable = IsForceFeedbackSwitch() || m_dataFile->get_options().fbon;
    return *m_feedbackAvailable;
}

BaseViewWrappers& BaseViewThreadContext::GetWrappers() {
    return Lazy(m_wrappers, *this);
}

ComPtr<IBaseViewThread> BaseViewThreadContext::GetBaseViewThread(const ClientIdentityPtr& identity) {
    return GetWrappers().GetBaseViewThread(identity);
}

Variant BaseViewThreadContext::ExecuteCommandLine(ICommandLine& commandLine) {
    return CommandStringInterpreter::Run(*this, commandLine);
}

VeskCOMDatabase& BaseViewThreadContext::GetCOMDatabase() {
    return Lazy(m_comDatabase, *this);
}

DependentCOMObjectList* BaseViewThreadContext::GetDependentObjects(bool create) {
    return create ? &Lazy(m_dependentObjects) : m_dependentObjects.get();
}

void BaseViewThreadContext::FireOnActivate() {
    GetWrappers().Fire([](auto& events) { events.Fire_OnActivate(); });
}

void BaseViewThreadContext::FireOnDeactivate() {
    GetWrappers().Fire([](auto& events) { events.Fire_OnDeactivate(); });
}

void BaseViewThreadContext::FireOnBeforeViewModeChange(BaseFrameViewMode mode) {
    GetWrappers().Fire([&](auto& events) { events.Fire_OnBeforeViewModeChange(mode); });
}

void BaseViewThreadContext::FireOnAfterViewModeChange(BaseFrameViewMode mode) {
    GetWrappers().Fire([&](auto& events) { events.Fire_OnAfterViewModeChange(mode); });
}

CityFileWatch& BaseViewThreadContext::GetFileWatch() {
    return Lazy(m_fileWatch, *this);
}

BaseQueryCache& BaseViewThreadContext::GetQueryCache() {
    return Lazy(m_queryCache, *this);
}

jqMap::JQMapProjectImpl& BaseViewThreadContext::GetMapProject(jqMap::ILogoLayerHost* view) {
    if (m_mapProject)
        return *m_mapProject;
    auto project = jqMap::CreateMapProject();
    jqMap::JQObjectFactory factory(view);
    if (project->OpenFromHandle(m_dataFile->get_map_part(), factory) != 0)
        throw std::runtime_error(project->GetOpenError());
    return *(m_mapProject = std::move(project));
}

CentroidCacheRegistry& BaseViewThreadContext::GetCentroidCache() {
    return Lazy(m_centroidCache, *this);
}

const MapGeography& BaseViewThreadContext::GetGeography() {
    if (!m_geography)
        m_geography = std::make_unique<MapGeography>(m_dataFile->get_options().msref, GetMapProject().GetExtent());
    return *m_geography;
}

LocationResolver& BaseViewThreadContext::GetLocationResolver() {
    return Lazy(m_locationResolver, *this);
}

HtmlUi::ZipArchive& BaseViewThreadContext::GetUiArchive() {
    if (m_uiArchive)
        return *m_uiArchive;
    m_uiArchive = HtmlUi::LoadBaseViewArchive([this] {
        const Tesvil::file_view part = m_dataFile->get_ui_part();
        std::string bytes(part.size(), '\0');
        Tesvil::read_exact(part, 0, bytes.data(), part.size());
        return bytes;
    });
    return *m_uiArchive;
}

UniSearchData& BaseViewThreadContext::GetUniSearchData() {
    return Lazy(m_uniSearchData, *this, false);
}

UniSearchData& BaseViewThreadContext::GetRouteUniSearchData() {
    return Lazy(m_routeUniSearchData, *this, true);
}

bool BaseViewThreadContext::HasTransportNetwork() {
    return m_dataFile->get_tables().is_available("ctr_route");
}

bool BaseViewThreadContext::HasRoadNetwork() {
    return m_dataFile->get_tables().is_available("route_edge");
}

VeskRouting::CarRoutingEngine* BaseViewThreadContext::GetCarRouter() {
    if (!m_carRouter && HasRoadNetwork())
        m_carRouter = std::make_unique<VeskRouting::CarRoutingEngine>(*m_dataFile, GetMapProject());
    return m_carRouter.get();
}

std::shared_ptr<const CityTransport::Network::Jqdat::JqdatNetworkShell>
BaseViewThreadContext::GetTransportNetwork() try {
    if (!m_transportNetwork && HasTransportNetwork())
        m_transportNetwork = std::make_shared<CityTransport::Network::Jqdat::JqdatNetworkShell>(*m_dataFile);
    return m_transportNetwork;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"BaseViewThreadContext") << "can't read the transport network: " << error.what();
    return nullptr;
}

RouteSearchState& BaseViewThreadContext::GetRouteSearchState() {
    if (!m_routeSearchState)
        m_routeSearchState = std::make_shared<RouteSearchState>(*this);
    return *m_routeSearchState;
}
