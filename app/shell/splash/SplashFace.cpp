#include "app/shell/splash/SplashFace.h"

#include "app/view/busy/ScopedBusyIndicator.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/Text.h"
#include "platform/drawing/WinImage.h"
#include "ui/frame/VeskPaintManager.h"

#include <cmath>

namespace {

COLORREF Between(COLORREF from, COLORREF to, double share) {
    const auto channel = [&](int shift) {
        return static_cast<COLORREF>(std::lround(std::lerp(from >> shift & 0xFF, to >> shift & 0xFF, share))) << shift;
    };
    return channel(0) | channel(8) | channel(16);
}

} // namespace

void SplashFace::CenterWindowOnDesktop(HWND dialog) const {
    const POINT centre = GetWindowCentre();
    MoveWindow(dialog, centre.x - Width(Rect()) / 2, centre.y - Height(Rect()) / 2, Width(Rect()), Height(Rect()),
               TRUE);
}

void SplashFace::Paint(HDC dc) const {
    BitBlt(dc, 0, 0, Width(Rect()), Height(Rect()), m_pixels, 0, 0, SRCCOPY);
}

HBRUSH SplashFace::GetBrushBehind(HWND control, HDC dc) {
    if (!m_brush)
        m_brush.reset(CreatePatternBrush(m_pixels.Bitmap()));
    POINT faceCorner{};
    MapWindowPoints(GetParent(control), control, &faceCorner, 1);
    SetBrushOrgEx(dc, faceCorner.x, faceCorner.y, nullptr);
    return static_cast<HBRUSH>(m_brush.get());
}

void SplashFace::FillVerticalGradient(std::span<const GradientStop> stops) const {
    const auto rowOf = [&](const GradientStop& stop) { return static_cast<int>(Height(Rect()) * stop.position + 0.5); };
    for (std::size_t next = 1; next < stops.size(); ++next) {
        const int top = rowOf(stops[next - 1]);
        const int bottom = rowOf(stops[next]);
        for (int row = top; row < bottom; ++row)
            FillSolidRect(Dc(), {0, row, Rect().right, row + 1},
                          Between(stops[next - 1].colour, stops[next].colour, 1.0 * (row - top) / (bottom - top)));
    }
}

void SplashFace::DrawFrame(const RECT& rect) const {
    const jqMap::GdiObject brush(CreateSolidBrush(GetSplashColour(L"Frame")));
    FrameRect(Dc(), &rect, static_cast<HBRUSH>(brush.get()));
}

void SplashFace::DrawFramedPicture(const fipWinImage* picture, const RECT& rect) const {
    DrawFrame({rect.left - 1, rect.top - 1, rect.right + 1, rect.bottom + 1});
    if (!picture)
        return;
    FillRect(Dc(), &rect, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    picture->draw(Dc(), rect);
}

COLORREF GetSplashColour(const wchar_t* key) {
    return GetVeskPaintManager().GetThemeColor(L"Splash", key);
}

jqMap::GdiObject MakeSplashFont(const wchar_t* face, int height, int weight, bool underlined) {
    LOGFONTW font{.lfHeight = -height, .lfWeight = weight, .lfUnderline = underlined, .lfCharSet = DEFAULT_CHARSET};
    std::wstring_view(face).copy(font.lfFaceName, LF_FACESIZE - 1);
    return jqMap::GdiObject(CreateFontIndirectW(&font));
}
