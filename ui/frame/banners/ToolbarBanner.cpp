#include "ui/frame/banners/ToolbarBanner.h"

#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowParts.h"

namespace {

/// In the middle of the area, and no larger than it.
RECT Fitted(SIZE size, const RECT& area) {
    const double scale = std::min({1.0, double(Width(area)) / size.cx, double(Height(area)) / size.cy});
    const auto width = static_cast<LONG>(size.cx * scale), height = static_cast<LONG>(size.cy * scale);
    const LONG left = area.left + (Width(area) - width) / 2, top = area.top + (Height(area) - height) / 2;
    return {left, top, left + width, top + height};
}

} // namespace

ToolbarBanner::ToolbarBanner(HWND window, City& city, std::function<void(const BannerClick&)> onClick)
    : m_window(window), m_rotation(city, BannerKind::Toolbar, std::move(onClick)), m_size(m_rotation.GetSize()) {
    m_rotation.Start(window, city.GetDataFile().get_options().abtct,
                     [this] { InvalidateRect(m_window, &m_rect, FALSE); });
}

void ToolbarBanner::Draw(HDC dc) {
    if (IsRectEmpty(&m_rect))
        return;
    const SIZE size = m_rotation.GetSize();
    m_rotation.GetPicture()->Draw(dc, Fitted(size, m_rect), {0, 0, size.cx, size.cy});
}

bool ToolbarBanner::ProcessMessage(UINT message, WPARAM, LPARAM lParam) {
    switch (message) {
    case WM_SETCURSOR:
        if (!IsUnderPointer())
            return false;
        SetCursor(LoadCursorW(nullptr, IDC_HAND));
        return true;
    case WM_GETPARTS: PartsOf(lParam).push_back({.rect = m_rect, .tag = L"Vesk.ToolbarBanner"}); return false;
    case WM_LBUTTONDOWN:
        m_pressed = PtInRect(&m_rect, PointFromLParam(lParam));
        if (m_pressed)
            m_rotation.Press();
        return m_pressed;
    case WM_LBUTTONUP:
        if (!std::exchange(m_pressed, false))
            return false;
        m_rotation.Release(PtInRect(&m_rect, PointFromLParam(lParam)));
        return true;
    }
    return false;
}

bool ToolbarBanner::IsUnderPointer() const {
    POINT pointer{};
    return GetCursorPos(&pointer) && ScreenToClient(m_window, &pointer) && PtInRect(&m_rect, pointer);
}
