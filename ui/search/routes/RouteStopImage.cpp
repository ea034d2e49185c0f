#include "ui/search/routes/RouteStopImage.h"

#include "api/util/ApiCall.h"
#include "api/util/rasters/Rasters.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Counts.h"
#include "platform/drawing/Shapes.h"
#include "platform/drawing/WinImage.h"
#include "platform/windows/Skin.h"

void RouteStopImage::SetNumber(int number) {
    const std::wstring tag = std::wstring(L"vesk:small_bubble") + ColumnLabel(number);
    m_raster = VeskUtil::ReadRaster(Ask(m_markers, &VeskCore::IRasterSet::get_Raster, tag));
    InvalidateRect(Handle(), nullptr, FALSE);
}

SIZE RouteStopImage::GetMarkerSize() const {
    return m_raster ? SIZE{m_raster->GetWidth(), m_raster->GetHeight()} : SIZE{};
}

LRESULT RouteStopImage::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_ERASEBKGND: return TRUE;
    case WM_PAINT: OnPaint(); return 0;
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
}

void RouteStopImage::OnPaint() const {
    const PaintScope dc(Handle());
    const RECT client = ClientRectOf(Handle());

    // The marker before would show through this one's transparent parts.
    FillSolidRect(dc, client, GetControlColours().face);
    if (m_raster)
        m_raster->GetImage()->draw(dc, client);
}
