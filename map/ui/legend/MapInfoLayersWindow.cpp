#include "map/ui/legend/MapInfoLayersWindow.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "map/ui/MapView.h"
#include "map/ui/legend/TreeContainer.h"
#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/windows/Input.h"
#include "strings/MapPanelText.h"

namespace {

constexpr POINT kLeastSize{100, 100};
constexpr int kPercentOfMapHeight = 40;

RECT PlaceUnderToolPanel(const MapView& map) {
    const RECT panel = map.GetToolPanelRect();
    const LONG top = panel.bottom + panel.top;
    RECT place{panel.left, top, panel.right, top + MulDiv(ClientRectOf(map.Handle()).bottom, kPercentOfMapHeight, 100)};
    MapWindowRect(map.Handle(), nullptr, &place);
    return place;
}

} // namespace

MapInfoLayersWindow::MapInfoLayersWindow(BaseViewThreadContext& context) : m_context(context) {
    MapView& map = context.GetMapView();
    if (!Create({.text = LoadStringResource(MapPanelText::kLegend),
                 .style = WS_CLIPCHILDREN | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME,
                 .exStyle = WS_EX_TOOLWINDOW,
                 .rect = PlaceUnderToolPanel(map),
                 .parent = map.Handle()}))
        throw std::runtime_error("Can't create the layers window");

    m_container = TreeContainer::Make(map, Handle(), TreeContainer::Kind::Original);
    MoveWindowTo(m_container, ClientRectOf(Handle()));
    ShowWindow(m_container, SW_SHOWNA);
}

void MapInfoLayersWindow::SetSuspended(bool suspended) {
    m_suspended = suspended;
    if (m_shown)
        ShowWindow(Handle(), suspended ? SW_HIDE : SW_SHOWNA);
}

LRESULT MapInfoLayersWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE: MoveWindowTo(m_container, ClientRectOf(Handle())); return 0;
    case WM_SETFOCUS: SetFocus(m_container); return 0;
    case WM_GETMINMAXINFO: reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = kLeastSize; return 0;
    case WM_CLOSE: ShowWindow(Handle(), SW_HIDE); return 0;
    case WM_SHOWWINDOW:
        // It still counts as open while it is hidden along with its minimised owner.
        if (lParam != SW_PARENTCLOSING && !m_suspended)
            m_shown = wParam;
        break;
    case WM_DESTROY: StorePlace(); break;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void MapInfoLayersWindow::StorePlace() const {
    RECT place{};
    if (m_shown)
        GetWindowRect(Handle(), &place);
    if (RuntimeOptions* options = m_context.GetRuntimeOptions())
        options->GetLasWtindowRectangle()->Set(place);
}
