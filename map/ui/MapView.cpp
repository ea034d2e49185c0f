#include "map/ui/MapView.h"

#include "api/idl/Menus.h"
#include "api/map/MapCOMObject.h"
#include "api/map/VeskCoordinateTransformation.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Contexts.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/OpenFrames.h"
#include "app/view/actions/VeskActionContainer.h"
#include "city/City.h"
#include "city/HouseHeightProvider.h"
#include "core/drawing/WindowPainting.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"
#include "map/engine/project/RasterLayer.h"
#include "map/ui/callouts/MapCallouts.h"
#include "map/ui/commands/MapMenu.h"
#include "map/ui/legend/MapInfoLayersWindow.h"
#include "map/ui/legend/RasterLayerLegendItemCallback.h"
#include "map/ui/markers/LoadRasterMarkers.h"
#include "map/ui/measure/MesuareDlg.h"
#include "map/ui/panels/MapPanels.h"
#include "map/ui/routes/RouteGraphic.h"
#include "map/ui/window/MapNotifyConsumer.h"
#include "map/ui/window/StartExtent.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/IJQTool.h"
#include "platform/windows/Input.h"
#include "platform/windows/Messages.h"
#include "platform/windows/WindowParts.h"
#include "print/VeskPrintPreview.h"
#include "strings/EngineText.h"
#include "strings/MapWindowText.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/view/TellFailure.h"

// The window's life and its messages.

using namespace jqMap;
using namespace VeskCore;

namespace {

constexpr DWORD kWindowStyle = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | WS_TABSTOP;
constexpr int kIdentifyTolerance = 10;

/// Where the pointer was at the last message, or the nearest point of the window.
POINT MessagePointIn(HWND window) {
    RECT rect{};
    GetWindowRect(window, &rect);
    const POINT point = PointFromLParam(GetMessagePos());
    return {std::clamp(point.x, rect.left, rect.right), std::clamp(point.y, rect.top, rect.bottom)};
}

} // namespace

MapView::MapView(BaseViewThreadContext& context)
    : m_context(context), m_city(context.GetCity()), m_view(CreateMapView()),
      m_project(m_city.GetMapProject(dynamic_cast<ILogoLayerHost*>(m_view.get()))),
      m_startExtent(std::make_unique<StartExtent>(*m_view, m_city.GetDataFile().get_header().name)),
      m_measureDialog(std::make_unique<MesuareDlg>(*this)) {}

MapView::~MapView() {
    Destroy();
    DetachEngine();
}

void MapView::Create(HWND parent, const RECT& rect) {
    if (!WindowObject::Create({.style = kWindowStyle, .rect = rect, .parent = parent}))
        throw std::runtime_error("Can't create map view");

    OnCreate();
    SelectDefaultTool(true);
    m_startExtent->RestoreExtent();
}

void MapView::OnCreate() {
    m_view->SetWindow(Handle());
    m_view->Create(nullptr, LoadStringResource(EngineText::kProgramName), true, kToolIdentify);
    m_view->SetProject(&m_project);
    m_project.SetParam(kParamIdentifyTolerance, kIdentifyTolerance);
    InitHousesAndLogos(m_project);

    m_notifyConsumer = std::make_unique<CMapNotifyConsumer>(*this);
    m_view->SetNotificationSink(m_notifyConsumer.get());
    m_panels = std::make_unique<MapPanels>(m_context, *m_view);
    m_callouts = std::make_unique<MapCallouts>(*this);
    CreateRouteGraphic();
}

void MapView::AttachDataExtensions() {
    LoadRasterMarkers(m_city);
    m_callouts->AddSightController();
}

void MapView::AddRasterLayersToLegend() {
    for (const auto& layer : m_project.GetLayers())
        if (auto* markers = dynamic_cast<RasterLayer*>(layer.get()); markers && markers->HasLegendIcon())
            m_rasterLegendItems.push_back(std::make_unique<RasterLayerLegendItemCallback>(*this, *markers));
}

void MapView::SaveExtent() const {
    m_startExtent->SaveExtent();
}

// The view's tools and the consumer stay until the object goes: this may be happening inside a drag or a notification.
void MapView::DetachEngine() {
    if (m_routeGraphic) {
        m_routeGraphic->SetPath(nullptr);
        m_view->RemoveGraphic(&m_routeGraphic->GetMarkers());
        m_view->RemoveGraphic(m_routeGraphic.get());
    }
    m_popupMenu = nullptr;
    m_measureDialog->Destroy();
    m_view->SetNotificationSink(nullptr);
    if (MapCOMObject* object = m_apiObject.FindWrapper())
        object->Detach();
    if (m_callouts)
        m_callouts->Close();
    m_view->CloseCalloutsByName("", false, true);
    m_view->SetProject(nullptr);
    m_view->SetWindow(nullptr);
}

LRESULT MapView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) try {
    return Dispatch(message, wParam, lParam);
} catch (const _com_error& failure) {
    // That of a plug-in or a client says nothing about the map's data.
    VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "message " << message << ": " << failure.what();
    return 0;
} catch (const std::exception& error) {
    // A box for a message that keeps coming would never go away.
    if (message == WM_PAINT || message == WM_TIMER)
        throw;
    TellFailure(GetAncestor(Handle(), GA_ROOT), MapWindowText::kNotRead, error);
    return 0;
}

LRESULT MapView::Dispatch(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_DESTROY: DetachEngine(); return 0;
    case WM_SIZE: OnSize(wParam, LOWORD(lParam), HIWORD(lParam)); return 0;
    case WM_PAINT: m_view->Paint(PaintScope(Handle())); return 0;
    case WM_CONTEXTMENU: OnContextMenu(PointFromLParam(lParam)); return 0;
    default: return OnOtherMessage(message, wParam, lParam);
    }
}

LRESULT MapView::OnOtherMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN)
        SetFocus(Handle());
    if (message == WM_GETPARTS)
        PartsOf(lParam).push_back(
            {.rect = m_view->GetControlsRect(), .tag = L"Map.FreeArea", .focused = GetFocus() == Handle()});
    if (m_panels)
        m_panels->FilterToolTipMessage(message, wParam, lParam);
    if (m_view->HasWindow() && m_view->WindowProc(message, wParam, lParam))
        return message == WM_SETCURSOR;
    return WindowObject::OnMessage(message, wParam, lParam);
}

void MapView::OnSize(WPARAM type, int width, int height) {
    const bool atStart = m_startExtent->IsShown();
    m_view->OnSize(type, width, height);
    if (atStart)
        m_startExtent->Show();
    if (m_panels)
        m_panels->Layout();
}

void MapView::OnContextMenu(POINT screenPoint) {
    const bool fromKeyboard = screenPoint.x < 0 || screenPoint.y < 0;
    if (fromKeyboard)
        screenPoint = MessagePointIn(Handle());
    POINT clientPoint = screenPoint;
    ScreenToClient(Handle(), &clientPoint);

    ComPtr<IMapPoint> mapPosition;
    if (const auto* transform = TransformOf(*m_view); transform && !fromKeyboard)
        mapPosition = VeskUtil::MakeMapPoint(DeviceToMap(*transform, clientPoint));
    const ComPtr<IDevPoint> screenPosition = VeskUtil::MakeDevPoint(screenPoint);
    const auto context =
        VeskUtil::CreateContextMenuMapViewContext(screenPosition, VeskUtil::MakeDevPoint(clientPoint), mapPosition);

    // The window may be closed while its menu is open.
    const ComPtr<IPopupMenu> menu(&GetPopupMenu());
    Tell(menu, &IPopupMenu::Show, screenPosition, context.As<IContextBase>(), nullptr);
}

ComPtr<IPopupMenuMapViewContext> MapView::FindMenuContext() const {
    return m_context.GetActionContainer().GetContext(false).As<IPopupMenuMapViewContext>();
}

std::optional<tagGeoPoint> MapView::GetMenuPoint() const {
    const auto menu = FindMenuContext();
    if (!menu)
        return std::nullopt;
    return VeskUtil::ReadMapPoint(Ask(menu, &IPopupMenuMapViewContext::get_MapPos));
}

bool MapView::IsMenuFromKeyboard() const {
    const auto menu = FindMenuContext();
    return menu && !Ask(menu, &IPopupMenuMapViewContext::get_MapPos);
}

// What is shown

MapInfoLayerDataTree& MapView::GetLegend() const {
    return m_context.GetMapInfoLayerDataTree();
}

void MapView::RefreshMap() {
    m_view->SetDirty();
    m_view->Invalidate();
    if (m_context.GetViewModeSwitch().GetMode() == BaseFrameViewModePrintPreview)
        m_context.GetPrintPreview().UpdateMap();
}

GeoRect MapView::GetVisibleExtent() const {
    return m_view->GetExtent();
}

GeoRect MapView::GetFullExtent() const {
    return m_project.GetExtent();
}

void MapView::ShowWholeMap() {
    m_view->SetExtent(m_view->FitExtent(GetFullExtent()), {.animate = false});
}

void MapView::SetAntialiasing(bool on) {
    m_view->SetAntialiasing(on);
}

void MapView::SetHouses3D(bool on) {
    IJQMapLayer* houses = FindLayer(m_cstrLayNameHouse);
    if (!houses)
        return;
    houses->Set3D(on && m_city.GetDataFile().get_options().mp3d, true);
    RefreshMap();
}

void MapView::SetCalloutAutoSize(bool on) {
    m_view->SetOptionFlag(on);
}

void MapView::SetHighlightColor(COLORREF colour) {
    m_project.SetParam(kParamIdentifyLineColour, colour);
    m_project.SetParam(kParamIdentifyColour, colour);
    SetRouteGraphicColor(colour, true);
}

// Panels

void MapView::ShowToolPanel(bool show) {
    m_panels->ShowToolPanel(show);
}

void MapView::ShowNavigationPanels(bool show) {
    m_panels->ShowNavigationPanels(show);
}

RECT MapView::GetToolPanelRect() const {
    return m_panels->GetPanelRect(MapPanels::Kind::Tool);
}

void MapView::RepositionMeasureDialog() {
    m_measureDialog->Reposition();
}

void MapView::OnFrameShow(bool shown) {
    m_measureDialog->OnFrameShow(shown);
}

void MapView::ShowToolWindows(bool show) {
    m_measureDialog->OnFrameShow(show);
    if (MapInfoLayersWindow* layers = m_context.GetMapInfoLayersWindow(false))
        layers->SetSuspended(!show);
}

// Tools

void MapView::SelectDefaultTool(bool focus) {
    m_view->SelectDefaultTool();
    if (focus)
        FocusIfActive();
}

void MapView::FocusIfActive() {
    if (Handle() && m_context.GetFrame() == OpenFrames::Instance().GetMainFrame())
        SetFocus(Handle());
}

int MapView::GetCurrentToolId() const {
    return m_view->GetCurrentToolId();
}

// The plug-in API

MapCOMObject& MapView::GetMapCOMObject() {
    MapCOMObject& object = *m_apiObject.GetWrapper();
    if (!m_view->HasWindow())
        object.Detach();
    return object;
}

IPopupMenu& MapView::GetPopupMenu() {
    if (!m_view->HasWindow())
        throw Tesvil::exception("view is absent");
    if (!m_popupMenu)
        m_popupMenu = CreateMapMenu(*this);
    return *m_popupMenu.Get();
}

IMapCoordinateTransformationGeo* MapView::GetCoordinateTransformation() {
    if (!m_coordinateTransformation)
        m_coordinateTransformation = VeskUtil::CreateCoordinateTransformation(m_city.GetGeography());
    return m_coordinateTransformation.Get();
}
