#include "app/view/BaseViewThreadContext.h"

#include "api/host/BaseViewWrappers.h"
#include "api/host/CommandStringInterpreter.h"
#include "api/idl/Database.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/util/commands/AcceleratorTable.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/shell/Switches.h"
#include "app/view/CityFileWatch.h"
#include "app/view/DependentCOMObjectList.h"
#include "app/view/actions/TimedDelayActionContainer.h"
#include "app/view/actions/VeskActionContainer.h"
#include "city/City.h"
#include "core/system/PostponedExec.h"
#include "data/file/vesk_data_file.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapLegend.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/RouteSearchState.h"
#include "print/PrintContext.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/help/CHelpSvc.h"
#include "ui/search/RubricatorDialog.h"

using namespace VeskCore;

/// What runs the view's commands. Plug-ins may share the container for longer, so it is closed and not just let go.
struct BaseViewThreadContext::Actions {
    explicit Actions(BaseViewThreadContext& context)
        : container(std::make_shared<VeskActionContainer>(context, context.GetMessageLoopImitation())) {}

    ~Actions() { container->Close(); }

    std::shared_ptr<VeskActionContainer> container;
    ComPtr<VeskCore::IAcceleratorTable> acceleratorTable;
};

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

VeskActionContainer& BaseViewThreadContext::GetActionContainer() {
    if (!m_actions)
        m_actions = std::make_shared<Actions>(*this);
    return *m_actions->container;
}

VeskCore::IAcceleratorTable& BaseViewThreadContext::GetAcceleratorTable() {
    VeskActionContainer& container = GetActionContainer();
    if (!m_actions->acceleratorTable)
        m_actions->acceleratorTable = VeskUtil::CreateAcceleratorTable(container.shared_from_this());
    return *m_actions->acceleratorTable.Get();
}

void BaseViewThreadContext::CloseActions() {
    if (!m_actions)
        return;
    m_actions->acceleratorTable = nullptr;
    m_actions->container->Close();
}

XTPExt::VeskCommandBars& BaseViewThreadContext::GetCommandBars() const {
    return RequireFrame().GetCommandBars();
}

CXTPImageManager& BaseViewThreadContext::GetImageManager() const {
    return RequireFrame().GetImageManager();
}

VeskMainRibbonBar& BaseViewThreadContext::GetMainRibbonBar() const {
    return RequireFrame().GetRibbonBar();
}

VeskPrintPreview& BaseViewThreadContext::GetPrintPreview() const {
    return RequireFrame().GetPrintPreview();
}

FrameModeSwitcher& BaseViewThreadContext::GetViewModeSwitch() {
    return Lazy(m_viewModeSwitch, *this);
}

MapInfoLayerDataTree& BaseViewThreadContext::GetMapInfoLayerDataTree() {
    return Lazy(m_legend, *this).GetTree();
}

VeskCore::ILegend& BaseViewThreadContext::GetLegendObject() {
    return Lazy(m_legend, *this).GetApiObject();
}

MapInfoLayersWindow* BaseViewThreadContext::GetMapInfoLayersWindow(bool create) {
    return Lazy(m_legend, *this).GetWindow(create);
}

LayerStatePopup* BaseViewThreadContext::GetLayerStatePopup() const {
    return m_legend ? m_legend->GetPopup() : nullptr;
}

const std::shared_ptr<VeskCommon::PostponedExec>& BaseViewThreadContext::GetPostponedExec() {
    if (!m_postponedExec)
        m_postponedExec = std::make_shared<VeskCommon::PostponedExec>();
    return m_postponedExec;
}

TimedDelayActionContainer& BaseViewThreadContext::GetTimedDelayActionContainer() {
    return Lazy(m_timedDelayActions);
}

ResourceRasterLoader& BaseViewThreadContext::GetRasterLoader() {
    return GetDefaultRasterLoader();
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
    return RunRubricatorDialog(GetCOMDatabase(), initialText, controller);
}

PrintContext& BaseViewThreadContext::GetPrintContext() {
    return Lazy(m_printContext, *this);
}

bool BaseViewThreadContext::IsFeedbackEnabled() {
    if (!m_feedbackAvailable)
        m_feedbackAvailable = IsForceFeedbackSwitch() || m_city->GetDataFile().get_options().fbon;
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
    return Lazy(m_comDatabase, *m_city, [this]() -> MapView& { return GetMapView(); });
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

LocationResolver& BaseViewThreadContext::GetLocationResolver() {
    return Lazy(m_locationResolver, *this);
}

RouteSearchState& BaseViewThreadContext::GetRouteSearchState() {
    if (!m_routeSearchState)
        m_routeSearchState = std::make_shared<RouteSearchState>(*this);
    return *m_routeSearchState;
}
