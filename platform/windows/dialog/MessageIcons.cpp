#include "platform/windows/dialog/MessageIcons.h"

#include "platform/drawing/Internal.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/controls/Look.h"

using namespace Platform;

namespace {

constexpr COLORREF kErrorColour = RGB(208, 52, 44);
constexpr COLORREF kWarningColour = RGB(232, 150, 12);

COLORREF ColourOf(UINT icon) {
    return icon == MB_ICONERROR ? kErrorColour : icon == MB_ICONWARNING ? kWarningColour : GetControlColours().accent;
}

void PaintDisc(HDC dc, POINT origin, COLORREF colour) {
    FillRoundedRect(dc, {origin.x, origin.y, origin.x + kMessageIconSide, origin.y + kMessageIconSide},
                    kMessageIconSide / 2, colour);
}

template <class Paint>
Surface Rendered(COLORREF ground, Paint paint) {
    constexpr RECT kWhole{0, 0, kMessageIconSide, kMessageIconSide};
    const auto surface = std::make_shared<Surface>(Surface::OfUnits({kWhole.right, kWhole.bottom}, ScreenFineness()));
    const HDC dc = CreateSurfaceDC(surface, {}, kWhole);
    FillSolidRect(dc, kWhole, ground);
    paint(dc);
    DeleteDC(dc);
    return surface->Copy(surface->Bounds());
}

} // namespace

void Platform::PaintMessageIcon(HDC dc, POINT origin, UINT icon) {
    PaintDisc(dc, origin, ColourOf(icon));
    const auto line = [&](std::initializer_list<FinePoint> points) {
        StrokeLines(dc, origin, points, 2.8, GetControlColours().window);
    };
    const auto dot = [&](double y) { line({{16, y}, {16, y + 0.4}}); };
    if (icon == MB_ICONERROR) {
        line({{11, 11}, {21, 21}});
        line({{21, 11}, {11, 21}});
    } else if (icon == MB_ICONINFORMATION) {
        line({{16, 14.5}, {16, 23}});
        dot(9);
    } else if (icon == MB_ICONQUESTION) {
        line({{11.8, 12}, {13, 9.4}, {16, 8.2}, {19, 9.3}, {20.2, 12}, {19.2, 14.4}, {16.6, 16.4}, {16, 18.4}});
        dot(23.2);
    } else {
        line({{16, 9}, {16, 17.5}});
        dot(22.6);
    }
}

/// A white disc on black gives the opacity.
HICON LoadIconW(HINSTANCE, int id) {
    if (id != IDI_WARNING && id != IDI_INFORMATION)
        return nullptr;
    const UINT icon = id == IDI_WARNING ? MB_ICONWARNING : MB_ICONINFORMATION;
    Surface pixels = Rendered(ColourOf(icon), [&](HDC dc) { PaintMessageIcon(dc, {}, icon); });
    Surface opacity = Rendered(RGB(0, 0, 0), [](HDC dc) { PaintDisc(dc, {}, RGB(255, 255, 255)); });
    for (int at = 0; at < pixels.Width() * pixels.Height(); ++at)
        pixels.Memory()[at] = (pixels.Memory()[at] & kColourBits) | opacity.Memory()[at] << 24;
    return CreateIconFromPicture({std::move(pixels), {}, false});
}
