#include "ui/frame/banners/MainBanner.h"

#include "core/drawing/WindowPainting.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowParts.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr UINT kTurnPeriod = 30'000;

} // namespace

MainBanner::MainBanner(HWND parent, City& city, std::function<void(const BannerClick&)> onClick,
                       std::function<void()> resized)
    : m_rotation(city, BannerKind::Main, std::move(onClick)) {
    if (!Create({.style = WS_CHILD | WS_VISIBLE, .parent = parent, .className = L"MainBanner"}))
        throw std::runtime_error("can't create banner");
    m_rotation.Start(Handle(), kTurnPeriod, [this, resized = std::move(resized)] {
        if (ClientRectOf(Handle()) != RECT{0, 0, GetWidth(), GetHeight()})
            resized();
        InvalidateRect(Handle(), nullptr, FALSE);
    });
}

LRESULT MainBanner::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: OnPaint(); return 0;
    case WM_GETPARTS: PartsOf(lParam).push_back({.rect = ClientRectOf(Handle()), .tag = L"Vesk.MainBanner"}); return 0;
    case WM_SETCURSOR: SetCursor(LoadCursorW(nullptr, IDC_HAND)); return TRUE;
    case WM_LBUTTONDOWN:
        SetCapture(Handle());
        m_rotation.Press();
        return 0;
    case WM_LBUTTONUP: {
        const RECT picture = ClientRectOf(Handle());
        ReleaseCapture();
        m_rotation.Release(PtInRect(&picture, PointFromLParam(lParam)));
        return 0;
    }
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void MainBanner::OnPaint() {
    const PaintScope dc(Handle());
    FillSolidRect(dc, ClientRectOf(Handle()), GetVeskPaintManager().GetColours().surface);
    if (const ThemeBitmap* picture = m_rotation.GetPicture())
        picture->Draw(dc, POINT{});
}
