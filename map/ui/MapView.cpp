#include "map/ui/MapView.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/map/HouseHeightProvider.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/ui/commands/MapCommands.h"
#include "map/view/ViewGeometry.h"
#include "platform/windows/Input.h"
#include "ui/frame/view/TellFailure.h"

using namespace jqMap;

namespace {

constexpr UINT kTextMapNotRead = 50005;
constexpr int kSelectionMarginPercent = 10;

} // namespace

void MapView::Create(HWND parent, const RECT& rect) {
    const VeskData::data_file_options& options = m_context.GetDataFile().get_options();
    JQMapProjectImpl& project = m_context.GetMapProject(GetLogoLayerHost());
    if (IJQMapLayer* houses = project.GetLayerByName(ProjectSchema::kBuildingsLayer, false))
        houses->Set3D(options.mp3d, true);
    InitHousesAndLogos(project);
    if (!WindowObject::Create({.style = WS_CHILD | WS_VISIBLE, .rect = rect, .parent = parent}))
        throw std::runtime_error("Can't create map view");

    IJQMapView& view = GetView();
    view.SetProject(&project);
    view.SetAntialiasing(options.maaon);
    ShowStartExtent();
}

void MapView::ShowStartExtent() {
    IJQMapView& view = GetView();
    const JQMapProjectImpl& project = m_context.GetMapProject();
    view.SetExtentRect(view.ClampRect(view.GetRectForScale(CentreOf(project.GetExtent()), project.GetStartScale())));
    m_startExtent = view.GetExtent();
}

void MapView::OnSize(WPARAM wParam, LPARAM lParam) {
    const bool atStart = GetView().GetProject() && GetView().GetExtent().IsEqual(m_startExtent);
    ViewWindow::OnMessage(WM_SIZE, wParam, lParam);
    if (atStart)
        ShowStartExtent();
}

void MapView::ClearSelection() {
    GetView().ClearSelection({.redraw = false});
}

void MapView::AddToSelection(int layerId, std::uint32_t objectId) {
    GetView().SetSelectionFlags(kNextSelectionAdds, 0);
    GetView().SelectObject(layerId, objectId, SelectMode::Select, {.redraw = false});
}

void MapView::RefreshSelection() {
    if (IsWindowVisible(Handle()))
        GetView().RedrawMap();
}

void MapView::ShowSelection(int scaleFrom, int scaleTo) {
    UpdateWindow(GetAncestor(Handle(), GA_ROOT));
    if (scaleFrom <= 0 || scaleTo < scaleFrom)
        scaleFrom = scaleTo = 0;
    GetView().ZoomToSelection(ZoomTarget::Selected, scaleFrom, scaleTo, kSelectionMarginPercent, false);
    RefreshSelection();
}

void MapView::RefreshAndShowSelection(int scaleFrom, int scaleTo) {
    RefreshSelection();
    ShowSelection(scaleFrom, scaleTo);
}

LRESULT MapView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) try {
    return Dispatch(message, wParam, lParam);
} catch (const std::exception& error) {
    // A box for a message that keeps coming would never go away.
    if (message == WM_PAINT || message == WM_TIMER)
        throw;
    TellFailure(GetAncestor(Handle(), GA_ROOT), kTextMapNotRead, error);
    return 0;
}

LRESULT MapView::Dispatch(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE: OnSize(wParam, lParam); return 0;
    case WM_CONTEXTMENU: RunMapMenu(GetView(), GetMenuPoint(lParam)); return 0;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN: SetFocus(Handle()); break;
    case WM_KEYDOWN:
        if (!GetCapture() && RunMapShortcut(GetView(), wParam))
            return 0;
        break;
    }
    return ViewWindow::OnMessage(message, wParam, lParam);
}

POINT MapView::GetMenuPoint(LPARAM lParam) const {
    constexpr POINT kFromKeyboard{-1, -1};
    if (PointFromLParam(lParam) != kFromKeyboard)
        return PointFromLParam(lParam);
    RECT window{};
    GetWindowRect(Handle(), &window);
    return CentreOf(window);
}
