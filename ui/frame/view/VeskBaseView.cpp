#include "ui/frame/view/VeskBaseView.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/drawing/WindowPainting.h"
#include "map/ui/MapView.h"
#include "platform/windows/HelpPage.h"
#include "platform/windows/Input.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/banners/MainBanner.h"

namespace {

constexpr int kLine = 1;
constexpr int kMostBannerGap = 8;
constexpr int kPaneHeading = 60; ///< above what the user has found

} // namespace

VeskBaseView::VeskBaseView(BaseViewThreadContext& context, HWND parent) : m_context(context) {
    if (!Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, .parent = parent, .className = L"VeskBaseView"}))
        throw std::runtime_error("can't create base view");
}

VeskBaseView::~VeskBaseView() = default;

void VeskBaseView::CreatePanes() {
    m_banner = std::make_unique<MainBanner>(Handle(), m_context.GetCity(),
                                            std::bind_front(&VeskBaseViewFrame::OnBannerClick, m_context.GetFrame()),
                                            [this] { Layout(); });
    m_mapView = std::make_unique<MapView>(m_context);
    m_mapView->Create(Handle(), Arrange().map);
    m_mapView->AttachDataExtensions();
    m_mapView->AddRasterLayersToLegend();
    Layout();
}

MapView& VeskBaseView::GetMapView() const {
    if (!m_mapView)
        throw std::runtime_error("view is absent");
    return *m_mapView;
}

void VeskBaseView::OnFrameClosing() const {
    if (m_mapView && m_mapView->Handle())
        m_mapView->SaveExtent();
}

void VeskBaseView::SetFirstPane(HWND pane, int leastWidth) {
    if (m_firstPane && m_firstPane != pane)
        ShowWindow(m_firstPane, SW_HIDE);
    m_firstPane = pane;
    m_firstPaneWidth = leastWidth;
    Layout();
}

void VeskBaseView::SetSideColumnLeft(bool left) {
    m_columnLeft = left;
    Layout();
}

VeskBaseView::Places VeskBaseView::Arrange() const {
    const RECT client = ClientRectOf(Handle());
    SIZE banner = m_banner ? SIZE{m_banner->GetWidth(), m_banner->GetHeight()} : SIZE{};
    // On a small screen with large text it would take more room than what the user has found.
    if (client.bottom < 2 * banner.cy + kPaneHeading)
        banner.cy = 0;
    const int width = std::max<int>({kSideColumnWidth, m_firstPaneWidth, banner.cx});
    const int left = m_columnLeft ? 0 : client.right - width;
    const int divider = m_columnLeft ? width : left - kLine;

    Places places;
    places.column = {left, 0, left + width, client.bottom};
    places.divider = {divider, 0, divider + kLine, client.bottom};
    places.map =
        m_columnLeft ? RECT{divider + kLine, 0, client.right, client.bottom} : RECT{0, 0, divider, client.bottom};

    const int side = (width - banner.cx) / 2;
    const int gap = banner.cy > 0 ? std::min(side, kMostBannerGap) : 0;
    places.banner = {left + side, client.bottom - gap - banner.cy, left + side + banner.cx, client.bottom - gap};
    places.firstPane = {left, 0, left + width, banner.cy > 0 ? places.banner.top - gap - kLine : client.bottom};
    return places;
}

void VeskBaseView::Layout() {
    const Places places = Arrange();
    if (m_firstPane)
        MoveWindowTo(m_firstPane, places.firstPane);
    if (m_banner)
        MoveWindowTo(m_banner->Handle(), places.banner);
    if (m_mapView)
        MoveWindowTo(m_mapView->Handle(), places.map);
    InvalidateRect(Handle(), &places.column, FALSE);
    InvalidateRect(Handle(), &places.divider, FALSE);
}

LRESULT VeskBaseView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE: Layout(); return 0;
    case WM_PAINT: OnPaint(); return 0;
    case WM_SETFOCUS:
        if (m_mapView && m_mapView->Handle())
            SetFocus(m_mapView->Handle());
        return 0;
    // The map serves the page that is open beside it.
    case WM_GETHELPPAGE: return SendMessageW(m_firstPane, message, wParam, lParam);
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void VeskBaseView::OnPaint() {
    const PaintScope dc(Handle());
    const Places places = Arrange();
    const BarColours& colours = GetVeskPaintManager().GetColours();
    const RECT& pane = places.firstPane;
    FillSolidRect(dc, places.column, colours.surface);
    FillSolidRect(dc, places.divider, colours.line);
    FillSolidRect(dc, {pane.left, pane.bottom, pane.right, pane.bottom + kLine}, colours.line);
}
