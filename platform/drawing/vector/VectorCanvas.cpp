#include "platform/drawing/vector/VectorCanvas.h"

#include "platform/Rect.h"
#include "platform/drawing/fonts/ScalableText.h"
#include "platform/drawing/vector/PaperGround.h"

#include <cmath>

namespace Platform {
namespace {

constexpr double kScreenDotsPerInch = 96;
constexpr double kPixelCentre = 0.5;

/// A dot of a dotted line is so many units long.
constexpr double kUnitsInDot = 3;

cairo_operator_t OperatorOf(int mix) {
    switch (mix) {
    case R2_NOP: return CAIRO_OPERATOR_DEST;
    case R2_MASKPEN: return CAIRO_OPERATOR_MULTIPLY;
    case R2_MERGEPEN: return CAIRO_OPERATOR_SCREEN;
    case R2_NOT:
    case R2_XORPEN:
    case R2_NOTXORPEN: return CAIRO_OPERATOR_DIFFERENCE;
    default: return CAIRO_OPERATOR_OVER;
    }
}

Pixel ColourOf(const Paint& paint) {
    switch (paint.mix) {
    case R2_BLACK: return 0;
    case R2_NOT:
    case R2_WHITE: return kColourBits;
    case R2_NOTXORPEN: return ~paint.colour;
    default: return paint.colour;
    }
}

void SetColour(cairo_t* cairo, Pixel pixel) {
    constexpr double kFull = 255;
    const COLORREF colour = ToColour(pixel);
    cairo_set_source_rgb(cairo, GetRValue(colour) / kFull, GetGValue(colour) / kFull, GetBValue(colour) / kFull);
}

/// An area inside the surface as a picture of cairo's own.
CairoSurface CopyPixels(const Surface& source, const RECT& area, const std::function<Pixel(Pixel)>& toPremultiplied) {
    CairoSurface copy(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, Width(area), Height(area)));
    unsigned char* row = cairo_image_surface_get_data(copy.get());
    if (!row)
        return copy;

    for (int y = area.top; y < area.bottom; ++y, row += cairo_image_surface_get_stride(copy.get()))
        std::transform(source.Row(y) + area.left, source.Row(y) + area.right, reinterpret_cast<Pixel*>(row),
                       std::cref(toPremultiplied));
    cairo_surface_mark_dirty(copy.get());
    return copy;
}

/// The edge from which an area runs: its corner pixel is part of it in either direction.
double StartOf(Coordinate corner, int length) {
    return static_cast<double>(corner + (length < 0 ? 1 : 0));
}

} // namespace

VectorCanvas::VectorCanvas(const DeviceContext& context)
    : m_context(context), m_owner(CreateCairo(context)), m_cairo(m_owner.get()) {}

VectorCanvas::VectorCanvas(const DeviceContext& context, const Region& clip) : VectorCanvas(context) {
    if (clip != context.Clip())
        ClipToRegion(m_cairo, clip);
}

void VectorCanvas::Fill(const RECT& rect, const Paint& paint) {
    // Cairo's coordinates have only 24 bits.
    RECT shown;
    if (!IntersectRect(&shown, &rect, &m_context.Clip().Bounds()))
        return;
    SetPaint(paint);
    cairo_rectangle(m_cairo, shown.left, shown.top, Width(shown), Height(shown));
    cairo_fill(m_cairo);
    if (PaperGround* ground = PaperGround::Under(m_cairo); ground && OperatorOf(paint.mix) == CAIRO_OPERATOR_OVER)
        ground->Cover(m_cairo, shown, paint.pattern ? std::nullopt : std::optional(ColourOf(paint)));
}

void VectorCanvas::Fill(const Rings& rings, const Paint& paint) {
    std::size_t first = 0;
    for (const int count : rings.counts) {
        AddLines(rings.points.subspan(first, count), 0);
        first += count;
    }

    SetPaint(paint);
    cairo_set_fill_rule(m_cairo,
                        m_context.state.fillMode == WINDING ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD);
    cairo_fill(m_cairo);
}

void VectorCanvas::Stroke(std::span<const Point> points, const Paint& paint, int width, Dashes dashes) {
    const double unit = m_context.GetFineness().PixelsInUnit();
    const double dot = std::max(Coarseness(), width * unit / kUnitsInDot);
    std::vector<double> lengths;
    for (const int dash : dashes)
        lengths.push_back(dash * dot);
    cairo_set_dash(m_cairo, lengths.data(), static_cast<int>(lengths.size()), 0);
    cairo_set_line_cap(m_cairo, dashes.empty() ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_BUTT);
    cairo_set_line_join(m_cairo, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_width(m_cairo, std::max(width, 1) * unit);

    AddLines(points, kPixelCentre * unit);
    SetPaint(paint);
    cairo_stroke(m_cairo);
}

void VectorCanvas::Write(FontFace& face, std::wstring_view text, std::span<const double> distances, Point start,
                         OutlinePoint direction) {
    cairo_translate(m_cairo, start.x, start.y);
    cairo_rotate(m_cairo, std::atan2(direction.y, direction.x));
    SetColour(m_cairo, ToPixel(m_context.state.textColour));
    ShowScalableText(m_cairo, face, text, 0, 0, distances);
}

void VectorCanvas::Draw(const Transfer& transfer, const PictureLook& look) {
    const auto& [source, from, to, averages, keeps] = transfer;
    const RECT bounds = source.Bounds();
    RECT read = RectOf(from);
    if (to.width == 0 || to.height == 0 || !IntersectRect(&read, &read, &bounds))
        return;

    cairo_translate(m_cairo, StartOf(to.corner.x, to.width), StartOf(to.corner.y, to.height));
    cairo_scale(m_cairo, static_cast<double>(to.width) / from.width, static_cast<double>(to.height) / from.height);
    cairo_translate(m_cairo, -StartOf(from.corner.x, from.width), -StartOf(from.corner.y, from.height));

    PaperGround* ground = PaperGround::Under(m_cairo);
    const auto colour = ground && look.mix == R2_COPYPEN ? ground->ColourOf(m_cairo, read) : std::nullopt;
    const CairoSurface picture = CopyPixels(source, read, [&](Pixel pixel) {
        const Pixel over = look.toPremultiplied(pixel);
        return colour ? Opaque(LaidOver(*colour, over)) : over;
    });
    if (ground)
        ground->Cover(m_cairo, read, std::nullopt);

    cairo_set_source_surface(m_cairo, picture.get(), read.left, read.top);
    cairo_pattern_set_extend(cairo_get_source(m_cairo), EdgeOfPictures(m_cairo));
    cairo_set_operator(m_cairo, OperatorOf(look.mix));
    cairo_rectangle(m_cairo, read.left, read.top, Width(read), Height(read));
    cairo_clip(m_cairo);
    cairo_paint(m_cairo);
}

void VectorCanvas::SetPaint(const Paint& paint) {
    cairo_set_operator(m_cairo, OperatorOf(paint.mix));
    if (paint.pattern)
        SetPattern(paint);
    else
        SetColour(m_cairo, ColourOf(paint));
}

void VectorCanvas::SetPattern(const Paint& paint) {
    const CairoSurface tile = CopyPixels(*paint.pattern, paint.pattern->Bounds(), [&](Pixel pixel) {
        const std::optional<Pixel> colour = paint.Resolve(pixel);
        return colour ? Opaque(*colour) : 0;
    });
    cairo_set_source_surface(m_cairo, tile.get(), 0, 0);

    cairo_matrix_t toTile;
    const double side = Coarseness() / paint.pattern->fineness.PixelsInUnit(); // of the tile's pixels
    cairo_matrix_init_scale(&toTile, 1 / side, 1 / side);
    cairo_matrix_translate(&toTile, -paint.patternOrigin.x, -paint.patternOrigin.y);
    cairo_pattern_t* pattern = cairo_get_source(m_cairo);
    cairo_pattern_set_matrix(pattern, &toTile);
    cairo_pattern_set_extend(pattern, CAIRO_EXTEND_REPEAT);
    cairo_pattern_set_filter(pattern, CAIRO_FILTER_NEAREST);
}

void VectorCanvas::AddLines(std::span<const Point> points, double shift) {
    cairo_new_sub_path(m_cairo);
    for (const Point point : points)
        cairo_line_to(m_cairo, point.x + shift, point.y + shift);
}

double VectorCanvas::Coarseness() const {
    return m_context.page ? std::round(m_context.page->dotsPerInch / kScreenDotsPerInch)
                          : m_context.GetFineness().PixelsInUnit();
}

} // namespace Platform
