#include "app/view/BaseViewThreadContext.h"

#include "api/host/BaseViewWrappers.h"
#include "api/host/CommandStringInterpreter.h"
#include "api/idl/Database.h"
#include "api/rows/VeskCOMDatabase.h"
#include "app/shell/Switches.h"
#include "app/view/CityFileWatch.h"
#include "app/view/DependentCOMObjectList.h"
#include "app/view/actions/TimedDelayActionContainer.h"
#include "city/City.h"
#include "core/system/PostponedExec.h"
#include "data/file/vesk_data_file.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/RouteSearchState.h"
#include "print/PrintContext.h"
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
