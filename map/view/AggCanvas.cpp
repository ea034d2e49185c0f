#include "map/view/AggCanvas.h"

#include "map/engine/device/IJQDevice.h"

#include <agg_conv_dash.h>
#include <agg_conv_smooth_poly1.h>
#include <agg_conv_stroke.h>
#include <agg_ellipse.h>
#include <agg_gamma_functions.h>
#include <agg_path_storage.h>
#include <agg_pixfmt_rgb.h>
#include <agg_pixfmt_rgba.h>
#include <agg_rasterizer_scanline_aa.h>
#include <agg_renderer_base.h>
#include <agg_renderer_scanline.h>
#include <agg_rounded_rect.h>
#include <agg_scanline_p.h>
#include <agg_scanline_u.h>
#include <agg_span_allocator.h>

namespace jqMap {
namespace {

constexpr int kBytesPerPixel = 4;

template <class Shape>
AggCanvas::Path PathOf(Shape shape) {
    AggCanvas::Path path;
    shape.rewind(0);
    for (AggCanvas::Point point{}; agg::is_vertex(shape.vertex(&point.x, &point.y));)
        path.push_back(point);
    return path;
}

RECT ClipBoxOf(HDC dc) {
    RECT clip{};
    if (dc)
        GetClipBox(dc, &clip);
    return clip;
}

agg::rgba8 ToAgg(AggCanvas::Colour colour) {
    return {colour.red, colour.green, colour.blue, colour.alpha};
}

agg::path_storage StorePaths(std::span<const AggCanvas::Path> paths, POINT origin, bool closed, double scale = 1) {
    agg::path_storage stored;
    for (const AggCanvas::Path& path : paths) {
        for (const AggCanvas::Point& point : path)
            stored.vertices().add_vertex((point.x + origin.x) * scale, (point.y + origin.y) * scale,
                                         &point == path.data() ? agg::path_cmd_move_to : agg::path_cmd_line_to);
        if (closed)
            stored.close_polygon();
    }
    return stored;
}

/// Gives the renderer the colours of a tile that repeats from the origin.
struct TileSpans {
    void prepare() {}

    void generate(agg::rgba8* span, int x, int y, unsigned length) const {
        const auto wrapped = [this](int offset) { return (offset % tile.size + tile.size) % tile.size; };
        const auto unitOf = [this](int pixel) { return static_cast<int>(std::floor(pixel / scale)); };
        const AggCanvas::Colour* row = &tile.pixels[wrapped(unitOf(y) - origin.y) * tile.size];
        for (; length > 0; --length, ++x)
            *span++ = ToAgg(row[wrapped(unitOf(x) - origin.x)]);
    }

    const AggCanvas::Tile& tile;
    POINT origin;
    double scale;
};

} // namespace

struct AggCanvas::Renderer {
    /// The size is the bitmap's, and `origin` lies on it at the logical point (0, 0). `clip` is logical, and lies
    /// within the bitmap. All are in units.
    Renderer(void* bits, SIZE size, POINT origin, RECT clip, Platform::Fineness fineness)
        : origin(origin), fineness(fineness), scale(fineness.PixelsInUnit()) {
        const int width = ToPixels(size.cx);
        rows.attach(static_cast<agg::int8u*>(bits), width, ToPixels(size.cy), -width * kBytesPerPixel);
        target.attach(pixels);
        OffsetRect(&clip, origin.x, origin.y);
        clip = {ToPixels(clip.left), ToPixels(clip.top), ToPixels(clip.right), ToPixels(clip.bottom)};
        target.clip_box(clip.left, clip.top, clip.right - 1, clip.bottom - 1);
        rasterizer.clip_box(clip.left, clip.top, clip.right, clip.bottom);
    }

    int ToPixels(int units) const { return static_cast<int>(fineness.ToPixels(units)); }

    agg::path_storage Store(std::span<const Path> outlines, bool closed = true) const {
        return StorePaths(outlines, origin, closed, scale);
    }

    template <class Shape>
    void Paint(Shape& shape, Colour colour) {
        rasterizer.reset();
        rasterizer.add_path(shape);
        agg::scanline_p8 scanline;
        agg::render_scanlines_aa_solid(rasterizer, scanline, target, ToAgg(colour));
    }

    void Stroke(agg::path_storage shape, double width, Colour colour, agg::line_cap_e cap = agg::butt_cap) {
        agg::conv_stroke line(shape);
        line.width(width * scale);
        line.line_cap(cap);
        line.line_join(agg::round_join);
        Paint(line, colour);
    }

    POINT origin;
    Platform::Fineness fineness;
    double scale; ///< Pixels in a unit.
    agg::rendering_buffer rows;
    agg::pixfmt_bgrx32 pixels{rows};
    agg::renderer_base<agg::pixfmt_bgrx32> target{pixels};
    agg::rasterizer_scanline_aa<agg::rasterizer_sl_clip_dbl> rasterizer;
};

AggCanvas::AggCanvas(IJQDevice& device) {
    const HDC dc = DeviceContextOf(device);
    void* const bits = dc ? device.GetGraphic()->GetBits() : nullptr;
    RECT clip = ClipBoxOf(dc);
    if (!bits) {
        DrawIntoCopy(dc, clip);
        return;
    }
    // Not the device's size: the bitmap of a hidden window lags behind that.
    BITMAP selected{};
    GetObjectW(GetCurrentObject(dc, OBJ_BITMAP), sizeof selected, &selected);
    RECT bitmap{0, 0, selected.bmWidth, selected.bmHeight};
    POINT origin{};
    GetViewportOrgEx(dc, &origin);
    OffsetRect(&bitmap, -origin.x, -origin.y);
    if (IntersectRect(&clip, &clip, &bitmap))
        m_renderer = std::make_unique<Renderer>(bits, SIZE{Width(bitmap), Height(bitmap)}, origin, clip,
                                                Platform::FinenessOf(dc));
}

AggCanvas::AggCanvas(HDC dc, const RECT& area) {
    RECT shown = ClipBoxOf(dc);
    IntersectRect(&shown, &shown, &area);
    DrawIntoCopy(dc, shown);
}

void AggCanvas::DrawIntoCopy(HDC dc, const RECT& area) {
    const SIZE size{Width(area), Height(area)};
    const Platform::Fineness fineness = Platform::FinenessOf(dc);
    if (IsRectEmpty(&area) || !m_copy.Create(dc, size.cx, size.cy, fineness))
        return;
    BitBlt(m_copy.GetDC(), 0, 0, size.cx, size.cy, dc, area.left, area.top, SRCCOPY);
    m_renderer = std::make_unique<Renderer>(m_copy.GetBits(), size, POINT{-area.left, -area.top}, area, fineness);
    m_target = dc;
    m_copyCorner = {area.left, area.top};
}

AggCanvas::~AggCanvas() {
    if (m_target)
        BitBlt(m_target, m_copyCorner.x, m_copyCorner.y, m_copy.GetWidth(), m_copy.GetHeight(), m_copy.GetDC(), 0, 0,
               SRCCOPY);
}

AggCanvas::Path AggCanvas::Circle(Point centre, double radius) {
    return radius > 0 ? PathOf(agg::ellipse(centre.x, centre.y, radius, radius)) : Path();
}

AggCanvas::Path AggCanvas::Box(const RECT& rect, double cornerRadius) {
    const double left = rect.left, top = rect.top, right = rect.right, bottom = rect.bottom;
    if (cornerRadius <= 0)
        return {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    return PathOf(agg::rounded_rect(left, top, right, bottom, cornerRadius));
}

AggCanvas::Tile AggCanvas::MakeTile(int size, Colour background, std::span<const Path> lines, double width,
                                    Colour colour) {
    Tile tile{size, std::vector<Colour>(size * size, background)};
    agg::rendering_buffer rows(&tile.pixels.front().red, size, size, size * kBytesPerPixel);
    agg::pixfmt_rgba32_plain pixels(rows);
    agg::renderer_base target(pixels);

    agg::path_storage stored = StorePaths(lines, {}, false);
    agg::conv_stroke stroke(stored);
    stroke.width(width);
    stroke.line_cap(agg::round_cap);

    agg::rasterizer_scanline_aa<> rasterizer;
    rasterizer.add_path(stroke);
    agg::scanline_u8 scanline;
    agg::render_scanlines_aa_solid(rasterizer, scanline, target, ToAgg(colour));
    return tile;
}

void AggCanvas::SetGamma(double gamma) {
    if (m_renderer)
        m_renderer->rasterizer.gamma(agg::gamma_power(gamma));
}

void AggCanvas::Fill(std::span<const Path> outlines, Colour colour) {
    if (!m_renderer)
        return;
    agg::path_storage shape = m_renderer->Store(outlines);
    m_renderer->Paint(shape, colour);
}

void AggCanvas::Fill(std::span<const Path> outlines, const Tile& tile) {
    if (!m_renderer)
        return;
    agg::path_storage shape = m_renderer->Store(outlines);
    m_renderer->rasterizer.reset();
    m_renderer->rasterizer.add_path(shape);

    agg::scanline_u8 scanline;
    agg::span_allocator<agg::rgba8> buffer;
    TileSpans spans{tile, m_renderer->origin, m_renderer->scale};
    agg::render_scanlines_aa(m_renderer->rasterizer, scanline, m_renderer->target, buffer, spans);
}

void AggCanvas::Outline(std::span<const Path> outlines, double width, Colour colour) {
    if (m_renderer)
        m_renderer->Stroke(m_renderer->Store(outlines), width, colour);
}

void AggCanvas::Line(const Path& line, double width, Colour colour) {
    if (m_renderer)
        m_renderer->Stroke(m_renderer->Store({&line, 1}, false), width, colour);
}

void AggCanvas::RoundedLines(std::span<const Path> lines, double width, Colour colour) {
    if (m_renderer)
        m_renderer->Stroke(m_renderer->Store(lines, false), width, colour, agg::round_cap);
}

void AggCanvas::DashedCurves(std::span<const Path> lines, double width, std::span<const Dash> dashes, Colour colour) {
    if (!m_renderer)
        return;
    agg::path_storage stored = m_renderer->Store(lines, false);
    agg::conv_smooth_poly1_curve curves(stored);
    agg::conv_dash dashed(curves);
    for (const Dash& dash : dashes)
        dashed.add_dash(dash.length * m_renderer->scale, dash.gap * m_renderer->scale);

    agg::conv_stroke stroke(dashed);
    stroke.width(width * m_renderer->scale);
    stroke.line_cap(agg::round_cap);
    m_renderer->Paint(stroke, colour);
}

void AggCanvas::Blend(std::span<const Colour> picture, const RECT& area, BYTE alpha) {
    if (!m_renderer || IsRectEmpty(&area))
        return;
    const int width = Width(area), height = static_cast<int>(picture.size() / width);
    const int left = m_renderer->ToPixels(area.left + m_renderer->origin.x);
    const int top = m_renderer->ToPixels(area.top + m_renderer->origin.y);
    const auto unitOf = [&](int pixel) { return static_cast<int>(pixel / m_renderer->scale); };
    std::vector<agg::rgba8> row(m_renderer->ToPixels(width));
    for (int y = 0; y < m_renderer->ToPixels(height); ++y) {
        const auto source = picture.subspan(std::size_t(std::min(unitOf(y), height - 1)) * width, width);
        for (std::size_t x = 0; x < row.size(); ++x)
            row[x] = ToAgg(source[std::min(unitOf(static_cast<int>(x)), width - 1)]);
        m_renderer->target.blend_color_hspan(left, top + y, row.size(), row.data(), nullptr, alpha);
    }
}

} // namespace jqMap
