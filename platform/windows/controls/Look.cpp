#include "platform/windows/controls/Look.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/context/Pictures.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/RoundedCorners.h"
#include "platform/windows/Windows.h"

#include <cairo.h>
#include <map>
#include <mutex>
#include <numbers>

namespace Platform {
namespace {

constexpr double kSignWidth = 1.5;
constexpr double kCheckBoxRadius = 3;
constexpr int kRadioDot = 6;
constexpr int kTextSelectionTint = 15;
constexpr int kRingTint = 50;
constexpr int kHotAccentTint = 50;
constexpr unsigned kDisabledOpacity = 40;

void SetColour(cairo_t* cairo, COLORREF colour) {
    cairo_set_source_rgb(cairo, GetRValue(colour) / 255.0, GetGValue(colour) / 255.0, GetBValue(colour) / 255.0);
}

/// Makes each value once, and keeps it for good.
template <class Key, class Make>
auto Remembered(const Key& key, Make make) {
    static std::mutex mutex;
    static auto& values = *new std::map<Key, decltype(make())>;
    const std::lock_guard lock(mutex);
    const auto found = values.find(key);
    return found != values.end() ? found->second : values[key] = make();
}

COLORREF AccentFor(Mood mood) {
    const ControlColours colours = GetControlColours();
    if (!mood.enabled)
        return colours.border;
    return Mix(colours.accent, colours.accentPressed, mood.pressed ? 100 : mood.hot ? kHotAccentTint : 0);
}

COLORREF FaceFor(Mood mood) {
    const ControlColours colours = GetControlColours();
    return !mood.enabled ? colours.face : mood.pressed ? colours.pressed : mood.hot ? colours.hover : colours.window;
}

/// The box of a check box, or the disc of a radio button.
void PaintMarkGround(HDC dc, POINT centre, double radius, bool marked, Mood mood) {
    const ControlColours colours = GetControlColours();
    const RECT box = SquareAround(centre, kMarkSize);
    if (mood.focused)
        FillRoundedRect(dc, Inset(box, -kFocusRingWidth), radius + kFocusRingWidth,
                        Mix(colours.accent, colours.window, kRingTint));
    const COLORREF idleBorder = mood.enabled ? colours.disabledText : colours.border;
    if (marked)
        FillRoundedRect(dc, box, radius, AccentFor(mood));
    else
        PaintOutlined(dc, box, radius, mood.enabled && (mood.hot || mood.focused) ? colours.accent : idleBorder,
                      FaceFor(mood));
}

} // namespace

void TraceRoundedRect(cairo_t* cairo, const RECT& rect, double radius, double inset) {
    constexpr double kQuarter = std::numbers::pi / 2;
    radius = std::max(inset, std::min(radius, std::min(Width(rect), Height(rect)) / 2.0));
    cairo_arc(cairo, rect.right - radius, rect.bottom - radius, radius - inset, 0, kQuarter);
    cairo_arc(cairo, rect.left + radius, rect.bottom - radius, radius - inset, kQuarter, 2 * kQuarter);
    cairo_arc(cairo, rect.left + radius, rect.top + radius, radius - inset, 2 * kQuarter, 3 * kQuarter);
    cairo_arc(cairo, rect.right - radius, rect.top + radius, radius - inset, 3 * kQuarter, 4 * kQuarter);
    cairo_close_path(cairo);
}

HFONT BoldVariant(HFONT font) {
    LOGFONTW description{};
    GetObjectW(font, sizeof description, &description);
    description.lfWeight = FW_BOLD;
    return Remembered(std::tuple(std::wstring(description.lfFaceName), description.lfHeight, description.lfItalic),
                      [&] { return CreateFontIndirectW(&description); });
}

HBRUSH SharedBrush(COLORREF colour) {
    return Remembered(colour, [&] { return CreateSolidBrush(colour); });
}

POINT CentreOf(const RECT& rect) {
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

RECT SquareAround(POINT centre, int side) {
    return {centre.x - side / 2, centre.y - side / 2, centre.x - side / 2 + side, centre.y - side / 2 + side};
}

RECT Inset(RECT rect, int by) {
    InflateRect(&rect, -by, -by);
    return rect;
}

HFONT MessageFont() {
    static const HFONT font = [] {
        NONCLIENTMETRICSW metrics{};
        SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
        return CreateFontIndirectW(&metrics.lfMessageFont);
    }();
    return font;
}

SIZE MeasureText(std::wstring_view text, UINT format, int maximumWidth, HFONT font) {
    const HDC dc = GetDC(nullptr);
    SelectObject(dc, font ? font : MessageFont());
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

COLORREF TextSelectionColour() {
    return Mix(GetControlColours().selected, GetControlColours().accent, kTextSelectionTint);
}

void FillRoundedRect(HDC dc, const RECT& rect, double radius, COLORREF colour) {
    if (IsRectEmpty(&rect))
        return;
    const CairoContext context(dc);
    TraceRoundedRect(context.Get(), rect, radius, 0);
    SetColour(context.Get(), colour);
    cairo_fill(context.Get());
}

void StrokeRoundedRect(HDC dc, const RECT& rect, double radius, COLORREF colour) {
    const CairoContext context(dc);
    TraceRoundedRect(context.Get(), rect, radius, 0.5);
    cairo_set_line_width(context.Get(), 1);
    SetColour(context.Get(), colour);
    cairo_stroke(context.Get());
}

void StrokeFocusRing(HDC dc, const RECT& rect, double radius) {
    for (int line = 0; line < kFocusRingWidth; ++line)
        StrokeRoundedRect(dc, Inset(rect, line), radius - line, GetControlColours().accent);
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

void PaintOutlined(HDC dc, const RECT& rect, double radius, COLORREF border, COLORREF fill) {
    FillRoundedRect(dc, rect, radius, border);
    FillRoundedRect(dc, Inset(rect, 1), radius - 1, fill);
}

void PaintField(HDC dc, const RECT& rect, Mood mood, COLORREF fill) {
    const ControlColours colours = GetControlColours();
    const COLORREF border = !mood.enabled  ? colours.line
                            : mood.focused ? colours.accent
                            : mood.hot     ? colours.disabledText
                                           : colours.border;
    PaintOutlined(dc, rect, kControlRadius, border, fill);
}

/// The window's corners are cut off, which leaves the border's colour along the curve.
void PaintPopupFrame(HDC dc, const RECT& rect) {
    FillSolidRect(dc, rect, GetControlColours().border);
    FillRoundedRect(dc, Inset(rect, 1), kWindowCornerRadius - 1, GetControlColours().window);
}

void PaintButtonFace(HDC dc, const RECT& rect, Mood mood, bool accented) {
    const ControlColours colours = GetControlColours();
    const COLORREF face = accented ? AccentFor(mood) : FaceFor(mood);
    if (!mood.focused)
        return PaintOutlined(dc, rect, kControlRadius,
                             accented       ? face
                             : mood.enabled ? colours.border
                                            : colours.line,
                             face);
    FillRoundedRect(dc, rect, kControlRadius, colours.accent);
    PaintOutlined(dc, Inset(rect, kFocusRingWidth), kControlRadius - kFocusRingWidth, accented ? colours.window : face,
                  face);
}

void PaintChevron(HDC dc, POINT centre, Direction direction, COLORREF colour) {
    const double tip = direction == Direction::Left || direction == Direction::Up ? -1.75 : 1.75;
    if (direction == Direction::Left || direction == Direction::Right)
        StrokeLines(dc, centre, {{-tip, -3.5}, {tip, 0}, {-tip, 3.5}}, kSignWidth, colour);
    else
        StrokeLines(dc, centre, {{-3.5, -tip}, {0, tip}, {3.5, -tip}}, kSignWidth, colour);
}

void PaintCheckMark(HDC dc, POINT centre, COLORREF colour) {
    StrokeLines(dc, centre, {{-3.5, 0}, {-1, 2.5}, {3.5, -2.5}}, 1.8, colour);
}

void PaintRadioButton(HDC dc, POINT centre, bool checked, Mood mood) {
    PaintMarkGround(dc, centre, kMarkSize / 2.0, checked, mood);
    if (checked)
        FillRoundedRect(dc, SquareAround(centre, kRadioDot), kRadioDot / 2.0, GetControlColours().window);
}

void PaintCheckBox(HDC dc, POINT centre, UINT check, Mood mood) {
    PaintMarkGround(dc, centre, kCheckBoxRadius, check != BST_UNCHECKED, mood);
    if (check == BST_CHECKED)
        PaintCheckMark(dc, centre, GetControlColours().window);
    else if (check == BST_INDETERMINATE)
        StrokeLines(dc, centre, {{-3, 0}, {3, 0}}, 2, GetControlColours().window);
}

void PaintIcon(HDC dc, POINT centre, HICON icon, bool enabled) {
    const auto picture = FindIconPicture(icon);
    if (!picture)
        return;
    const SIZE size = picture->pixels.SizeInUnits();
    DrawPicture(dc, picture->pixels, {{centre.x - size.cx / 2, centre.y - size.cy / 2}, size.cx, size.cy},
                enabled ? 100 : kDisabledOpacity);
}

SIZE IconSize(HICON icon) {
    const auto picture = FindIconPicture(icon);
    return picture ? picture->pixels.SizeInUnits() : SIZE{};
}

} // namespace Platform
