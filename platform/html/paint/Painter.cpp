#include "platform/html/paint/Painter.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/FinePictures.h"
#include "platform/drawing/Picture.h"
#include "platform/drawing/fonts/ScalableText.h"
#include "platform/drawing/fonts/TextLine.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/vector/CairoTarget.h"
#include "platform/drawing/vector/PaperGround.h"
#include "platform/html/paint/Font.h"
#include "platform/system/FreeWith.h"

#include <cmath>
#include <numbers>

#include <cairo.h>

namespace Platform::Html {
namespace {

constexpr double kQuarterTurn = std::numbers::pi / 2;
constexpr double kStrokeWidth = 1.6;
constexpr int kDashLengthInWidths = 3;

Pixel ToPremultiplied(Colour colour) {
    return Premultiplied(Pixel{colour.alpha} << kAlphaShift | colour.red << 16 | colour.green << 8 | colour.blue);
}

RECT WholeOf(const Picture& picture) {
    return {0, 0, picture.Size().cx, picture.Size().cy};
}

RECT WholeOf(cairo_surface_t* frame) {
    return {0, 0, cairo_image_surface_get_width(frame), cairo_image_surface_get_height(frame)};
}

bool IsEvenFrame(const Sides<Border>& borders) {
    const Border& top = borders.top;
    return top.style == BorderStyle::Solid && top == borders.left && top == borders.right && top == borders.bottom;
}

/// The four lines that cut a span into its two rims and the middle.
std::array<int, 4> Cuts(int start, int end, int firstRim, int lastRim) {
    const int middleStart = std::clamp(start + firstRim, start, std::max(start, end));
    return {start, middleStart, std::clamp(end - lastRim, middleStart, std::max(middleStart, end)), end};
}

class SavedContext {
public:
    explicit SavedContext(HDC dc) : m_dc(dc), m_level(SaveDC(dc)) {}
    ~SavedContext() { RestoreDC(m_dc, m_level); }

private:
    HDC m_dc;
    int m_level;
};

} // namespace

Painter::Painter(HDC dc, const RECT& area)
    : m_dc(dc), m_context(dc), m_screen(FindContext(dc)), m_cairo(m_context.Get()) {
    PushClip(area);
}

Painter::Painter(HDC dc, POINT corner, double scale, int width, const Slice& slice, float remainder)
    : m_dc(dc), m_context(dc), m_cairo(m_context.Get()), m_corner(corner), m_scale(scale), m_slice(slice) {
    // On whole device pixels, or the edge rows would show a shade of the neighbouring pages.
    const RECT sheet = ToLogical({0, slice.top, width, slice.bottom});
    PushClip(sheet);
    cairo_translate(m_cairo, corner.x, corner.y);
    cairo_scale(m_cairo, scale, scale);
    cairo_translate(m_cairo, 0, -slice.top - remainder);
}

RECT Painter::Visible() const {
    double left = 0, top = 0, right = 0, bottom = 0;
    cairo_clip_extents(m_cairo, &left, &top, &right, &bottom);
    RECT visible{static_cast<LONG>(std::floor(left)), static_cast<LONG>(std::floor(top)),
                 static_cast<LONG>(std::ceil(right)), static_cast<LONG>(std::ceil(bottom))};
    if (m_slice) {
        // Its clip can reach a little into the next rows, and viewers of a PDF show a border that only touches it.
        visible.top = std::max<LONG>(visible.top, m_slice->top);
        visible.bottom = std::min<LONG>(visible.bottom, m_slice->bottom);
    }
    return visible;
}

void Painter::PushClip(const RECT& area, const Radii& radii) {
    cairo_save(m_cairo);
    AddPath(EdgesOf(area), radii);
    cairo_clip(m_cairo);
}

void Painter::PopClip() {
    cairo_restore(m_cairo);
}

Colour Painter::SetColour(Colour colour, const RECT& area) {
    const PaperGround* ground = colour.alpha < kOpaque ? PaperGround::Under(m_cairo) : nullptr;
    if (const auto beneath = ground ? ground->ColourOf(m_cairo, area) : std::nullopt) {
        const Pixel mixture = LaidOver(*beneath, ToPremultiplied(colour));
        colour = {static_cast<BYTE>(mixture >> 16), static_cast<BYTE>(mixture >> 8), static_cast<BYTE>(mixture)};
    }
    constexpr double kFull = 255;
    cairo_set_source_rgba(m_cairo, colour.red / kFull, colour.green / kFull, colour.blue / kFull, colour.alpha / kFull);
    return colour;
}

Painter::Edges Painter::EdgesOf(const RECT& area) const {
    if (!m_screen)
        return {area.left + 0.0, area.top + 0.0, area.right + 0.0, area.bottom + 0.0};
    const Point start = m_screen->ToSurface(Point{});
    const RECT pixels = m_screen->ToSurface(area);
    const double length = m_screen->GetFineness().PixelsInUnit();
    return {(pixels.left - start.x) / length, (pixels.top - start.y) / length, (pixels.right - start.x) / length,
            (pixels.bottom - start.y) / length};
}

double Painter::LineWidth(int width) const {
    const Fineness fineness = m_screen ? m_screen->GetFineness() : Fineness();
    return fineness.LineWidth(width) / fineness.PixelsInUnit();
}

void Painter::AddPath(const Edges& area, const Radii& radii) {
    if (area.left >= area.right || area.top >= area.bottom)
        return;
    const double largest = std::min(area.right - area.left, area.bottom - area.top) / 2;
    const auto addCorner = [&](double x, double y, int inwardX, int inwardY, int wanted, int quarter) {
        const double radius = std::clamp<double>(wanted, 0, largest);
        if (radius == 0)
            cairo_line_to(m_cairo, x, y);
        else
            cairo_arc(m_cairo, x + inwardX * radius, y + inwardY * radius, radius, quarter * kQuarterTurn,
                      (quarter + 1) * kQuarterTurn);
    };
    cairo_new_sub_path(m_cairo);
    addCorner(area.right, area.bottom, -1, -1, radii[2], 0);
    addCorner(area.left, area.bottom, 1, -1, radii[3], 1);
    addCorner(area.left, area.top, 1, 1, radii[0], 2);
    addCorner(area.right, area.top, -1, 1, radii[1], 3);
    cairo_close_path(m_cairo);
}

void Painter::Fill(const RECT& area, Colour colour, const Radii& radii) {
    if (colour.alpha == 0)
        return;
    const Colour shown = SetColour(colour, area);
    Edges edges = EdgesOf(area);
    if (Width(area) == 1)
        edges.right = edges.left + LineWidth(1);
    if (Height(area) == 1)
        edges.bottom = edges.top + LineWidth(1);
    AddPath(edges, radii);
    cairo_fill(m_cairo);
    if (PaperGround* ground = PaperGround::Under(m_cairo); ground && shown.alpha == kOpaque)
        ground->Cover(m_cairo, area, ToPremultiplied(shown));
}

void Painter::FillEllipse(const RECT& area, Colour colour, bool outlineOnly) {
    SetColour(colour, area);
    cairo_new_sub_path(m_cairo);
    cairo_arc(m_cairo, area.left + Width(area) / 2.0, area.top + Height(area) / 2.0, std::abs(Width(area)) / 2.0, 0,
              4 * kQuarterTurn);
    cairo_set_line_width(m_cairo, 1);
    outlineOnly ? cairo_stroke(m_cairo) : cairo_fill(m_cairo);
}

void Painter::Stroke(std::initializer_list<POINT> points, Colour colour) {
    const POINT first = *points.begin();
    SetColour(colour, {first.x, first.y, first.x + 1, first.y + 1});
    for (const POINT point : points)
        cairo_line_to(m_cairo, point.x, point.y);
    cairo_set_line_width(m_cairo, kStrokeWidth);
    cairo_stroke(m_cairo);
}

void Painter::Text(std::wstring_view text, const InheritedStyle& style, const RECT& place, const Remainder& remainder) {
    if (style.colour.alpha == 0 || (m_slice && !m_slice->ShowsLine(place.top, place.bottom)))
        return;
    const Font& font = *style.font;
    const int baseline = place.top + font.Ascent();
    cairo_save(m_cairo);
    if (font.IsScalable()) {
        cairo_translate(m_cairo, remainder.x, remainder.y);
        SetColour(style.colour, place);
        ShowScalableText(m_cairo, font.Face(), text, place.left, baseline);
    } else {
        TextOnPixels(text, style, {place.left, baseline});
    }

    const auto drawRule = [&](Platform::Rule rule) {
        Fill({place.left, baseline + rule.top, place.right, baseline + rule.top + rule.thickness}, style.colour);
    };
    if (style.isUnderlined)
        drawRule(font.Face().Underline());
    if (style.isStruckOut)
        drawRule(font.Face().StrikeOut());
    cairo_restore(m_cairo);
}

/// By the very code that controls draw their texts with.
void Painter::TextOnPixels(std::wstring_view text, const InheritedStyle& style, POINT start) {
    ThroughContext({}, [&](HDC dc, const RECT&) {
        DeviceContext* context = FindContext(dc);
        if (!context)
            return false;
        SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT)); // The owner's font may be turned or underlined.
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, RGB(style.colour.red, style.colour.green, style.colour.blue));
        const Point anchor = context->Origin() + Point{start.x, start.y};
        TextLine(*context, style.font->Face(), text, nullptr, anchor, TA_LEFT | TA_BASELINE).Draw(context->Clip());
        return true;
    });
}

void Painter::Borders(const RECT& box, const Sides<Border>& borders, const Radii& radii) {
    const auto& [top, right, bottom, left] = borders;
    if (!IsEvenFrame(borders)) {
        BorderSide({box.left, box.top, box.left + left.width, box.bottom}, left);
        BorderSide({box.right - right.width, box.top, box.right, box.bottom}, right);
        BorderSide({box.left, box.top, box.right, box.top + top.width}, top);
        BorderSide({box.left, box.bottom - bottom.width, box.right, box.bottom}, bottom);
        return;
    }
    const Edges outer = EdgesOf(box);
    const double width = LineWidth(top.width);
    const Edges inner{outer.left + width, outer.top + width, outer.right - width, outer.bottom - width};
    Radii innerRadii = radii;
    for (int& radius : innerRadii)
        radius -= top.width;

    SetColour(*top.colour, box);
    AddPath(outer, radii);
    AddPath(inner, innerRadii);
    cairo_set_fill_rule(m_cairo, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_fill(m_cairo);
    cairo_set_fill_rule(m_cairo, CAIRO_FILL_RULE_WINDING);
}

void Painter::BorderSide(const RECT& strip, const Border& border) {
    RECT shown = Visible();
    if (!IntersectRect(&shown, &shown, &strip))
        return;
    if (border.style != BorderStyle::Dotted && border.style != BorderStyle::Dashed) {
        Fill(shown, *border.colour);
        return;
    }
    const int dash = border.width * (border.style == BorderStyle::Dashed ? kDashLengthInWidths : 1);
    const bool level = Width(strip) >= Height(strip);
    const auto start = level ? &RECT::left : &RECT::top;
    const auto end = level ? &RECT::right : &RECT::bottom;
    RECT mark = shown;
    for (int at = shown.*start - (shown.*start - strip.*start) % (2 * dash); at < shown.*end; at += 2 * dash) {
        mark.*start = at;
        mark.*end = std::min(at + dash, strip.*end);
        Fill(mark, *border.colour);
    }
}

cairo_surface_t* Painter::FrameOf(Picture& picture, SIZE place) {
    cairo_surface_t* frame = picture.Frame(place);
    if (const UINT delay = picture.FrameDelay())
        m_nextFrameDelay = m_nextFrameDelay ? std::min(m_nextFrameDelay, delay) : delay;
    return frame;
}

void Painter::Stretch(Picture& picture, const RECT& target) {
    if (IsRectEmpty(&target))
        return;
    const bool isOnPixels = m_screen && m_screen->Pixels();
    const RECT place = isOnPixels ? m_screen->ToSurface(target) : WholeOf(picture);
    cairo_surface_t* frame = FrameOf(picture, {Width(place), Height(place)});
    Copy(frame, WholeOf(frame), target, target, false);
}

void Painter::Tile(Picture& picture, const RECT& tile, const RECT& area) {
    Copy(FrameOf(picture, picture.Size()), WholeOf(picture), tile, area, true);
}

void Painter::NineGrid(Picture& picture, const RECT& target, const Sides<int>& rim) {
    const auto sourceX = Cuts(0, picture.Size().cx, rim.left, rim.right);
    const auto sourceY = Cuts(0, picture.Size().cy, rim.top, rim.bottom);
    const auto targetX = Cuts(target.left, target.right, rim.left, rim.right);
    const auto targetY = Cuts(target.top, target.bottom, rim.top, rim.bottom);
    cairo_surface_t* frame = FrameOf(picture, picture.Size());
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const RECT part{targetX[column], targetY[row], targetX[column + 1], targetY[row + 1]};
            Copy(frame, {sourceX[column], sourceY[row], sourceX[column + 1], sourceY[row + 1]}, part, part, false);
        }
    }
}

void Painter::Copy(cairo_surface_t* frame, const RECT& source, const RECT& target, const RECT& area, bool repeat) {
    if (IsRectEmpty(&source) || IsRectEmpty(&target))
        return;
    PaperGround* ground = PaperGround::Under(m_cairo);
    if (const auto colour = ground ? ground->ColourOf(m_cairo, area) : std::nullopt)
        frame = LaidOver(*colour, frame);
    if (ground)
        ground->Cover(m_cairo, area, std::nullopt);

    // A PDF holds a whole picture once, however often it shows; a part of one, each time.
    const bool isWhole = source == WholeOf(frame);
    frame = FinestPicture(m_cairo, frame);
    const std::unique_ptr<cairo_surface_t, FreeWith<cairo_surface_destroy>> part(
        isWhole ? cairo_surface_reference(frame)
                : cairo_surface_create_for_rectangle(frame, source.left, source.top, Width(source), Height(source)));
    PushClip(area);
    const Edges place = EdgesOf(target);
    cairo_translate(m_cairo, place.left, place.top);
    cairo_scale(m_cairo, (place.right - place.left) / Width(source), (place.bottom - place.top) / Height(source));
    cairo_set_source_surface(m_cairo, part.get(), 0, 0);
    cairo_pattern_set_extend(cairo_get_source(m_cairo), repeat ? CAIRO_EXTEND_REPEAT : EdgeOfPictures(m_cairo));
    cairo_paint(m_cairo);
    PopClip();
}

RECT Painter::ToLogical(const RECT& area) const {
    static constexpr double kFarthest = 1 << 29;
    const auto scaled = [this](int px) {
        return static_cast<LONG>(std::lround(std::clamp(px * m_scale, -kFarthest, kFarthest)));
    };
    const int top = m_slice ? m_slice->top : 0;
    return {m_corner.x + scaled(area.left), m_corner.y + scaled(area.top - top), m_corner.x + scaled(area.right),
            m_corner.y + scaled(area.bottom - top)};
}

bool Painter::ThroughContext(const RECT& area, const std::function<bool(HDC, const RECT&)>& draw) {
    const SavedContext saved(m_dc);
    const RECT clip = ToLogical(Visible());
    IntersectClipRect(m_dc, clip.left, clip.top, clip.right, clip.bottom);
    cairo_surface_flush(cairo_get_target(m_cairo));
    const bool drawn = draw(m_dc, ToLogical(area));
    cairo_surface_mark_dirty(cairo_get_target(m_cairo));
    return drawn;
}

} // namespace Platform::Html
