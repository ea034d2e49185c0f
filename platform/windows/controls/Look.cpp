#include "platform/windows/controls/Look.h"

#include "platform/drawing/Internal.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Windows.h"

#include <cairo.h>
#include <numbers>

namespace Platform {
namespace {

void SetColour(cairo_t* cairo, COLORREF colour) {
    cairo_set_source_rgb(cairo, GetRValue(colour) / 255.0, GetGValue(colour) / 255.0, GetBValue(colour) / 255.0);
}

} // namespace

HFONT MessageFont() {
    static const HFONT font = [] {
        NONCLIENTMETRICSW metrics{};
        SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
        return CreateFontIndirectW(&metrics.lfMessageFont);
    }();
    return font;
}

SIZE MeasureText(std::wstring_view text, UINT format, int maximumWidth) {
    const HDC dc = GetDC(nullptr);
    SelectObject(dc, MessageFont());
    RECT rect{0, 0, maximumWidth, 0};
    DrawTextW(dc, text.data(), static_cast<int>(text.size()), &rect, format | DT_CALCRECT);
    ReleaseDC(nullptr, dc);
    return {Width(rect), Height(rect)};
}

void PaintText(HDC dc, std::wstring_view text, RECT rect, UINT format, COLORREF colour) {
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, colour);
    DrawTextW(dc, text.data(), static_cast<int>(text.size()), &rect, format);
}

COLORREF Mix(COLORREF from, COLORREF to, int percent) {
    const auto mix = [&](BYTE (*channel)(COLORREF)) {
        return static_cast<BYTE>(channel(from) + (channel(to) - channel(from)) * percent / 100);
    };
    return RGB(mix(GetRValue), mix(GetGValue), mix(GetBValue));
}

void FillRoundedRect(HDC dc, const RECT& rect, double radius, COLORREF colour) {
    constexpr double kQuarter = std::numbers::pi / 2;
    const CairoContext context(dc);
    cairo_t* cairo = context.Get();
    cairo_arc(cairo, rect.right - radius, rect.bottom - radius, radius, 0, kQuarter);
    cairo_arc(cairo, rect.left + radius, rect.bottom - radius, radius, kQuarter, 2 * kQuarter);
    cairo_arc(cairo, rect.left + radius, rect.top + radius, radius, 2 * kQuarter, 3 * kQuarter);
    cairo_arc(cairo, rect.right - radius, rect.top + radius, radius, 3 * kQuarter, 4 * kQuarter);
    SetColour(cairo, colour);
    cairo_fill(cairo);
}

void StrokeLines(HDC dc, POINT origin, std::initializer_list<FinePoint> points, double width, COLORREF colour) {
    const CairoContext context(dc);
    cairo_t* cairo = context.Get();
    for (const FinePoint& point : points)
        cairo_line_to(cairo, origin.x + point.x, origin.y + point.y);
    cairo_set_line_width(cairo, width);
    cairo_set_line_cap(cairo, CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
    SetColour(cairo, colour);
    cairo_stroke(cairo);
}

} // namespace Platform
