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

agg::path_storage StorePaths(std::span<const AggCanvas::Path> paths, POINT origin, bool closed) {
    agg::path_storage stored;
    for (const AggCanvas::Path& path : paths) {
        for (const AggCanvas::Point& point : path)
            stored.vertices().add_vertex(point.x + origin.x, point.y + origin.y,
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
        const AggCanvas::Colour* row = &tile.pixels[wrapped(y - origin.y) * tile.size];
        for (int column = wrapped(x - origin.x); length > 0; --length, column = (column + 1) % tile.size)
            *span++ = ToAgg(row[column]);
    }

    const AggCanvas::Tile& tile;
    POINT origin;
};

} // namespace

struct AggCanvas::Renderer {
    /// `origin` is the pixel of the logical point (0, 0); `clip` is logical, and lies within the bitmap.
    Renderer(void* bits, SIZE size, POINT origin, RECT clip)
        : rows(static_cast<agg::int8u*>(bits), size.cx, size.cy, -size.cx * kBytesPerPixel), origin(origin) {
        OffsetRect(&clip, origin.x, origin.y);
        target.clip_box(clip.left, clip.top, clip.right - 1, clip.bottom - 1);
        rasterizer.clip_box(clip.left, clip.top, clip.right, clip.bottom);
    }

    agg::path_storage Store(std::span<const Path> outlines, bool closed = true) const {
        return StorePaths(outlines, origin, closed);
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
        line.width(width);
        line.line_cap(cap);
        line.line_join(agg::round_join);
        Paint(line, colour);
    }

    agg::rendering_buffer rows;
    agg::pixfmt_bgrx32 pixels{rows};
    agg::renderer_base<agg::pixfmt_bgrx32> target{pixels};
    agg::rasterizer_scanline_aa<agg::rasterizer_sl_clip_dbl> rasterizer;
    POINT origin;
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
        m_renderer = std::make_unique<Renderer>(bits, SIZE{Width(bitmap), Height(bitmap)}, origin, clip);
}

AggCanvas::AggCanvas(HDC dc, const RECT& area) {
    RECT shown = ClipBoxOf(dc);
    IntersectRect(&shown, &shown, &area);
    DrawIntoCopy(dc, shown);
}

void AggCanvas::DrawIntoCopy(HDC dc, const RECT& area) {
    const SIZE size{Width(area), Height(area)};
    if (IsRectEmpty(&area) || !m_copy.Create(dc, size.cx, size.cy))
        return;
    BitBlt(m_copy.GetDC(), 0, 0, size.cx, size.cy, dc, area.left, area.top, SRCCOPY);
    m_renderer = std::make_unique<Renderer>(m_copy.GetBits(), size, POINT{-area.left, -area.top}, area);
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
    TileSpans spans{tile, m_renderer->origin};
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
        dashed.add_dash(dash.length, dash.gap);

    agg::conv_stroke stroke(dashed);
    stroke.width(width);
    stroke.line_cap(agg::round_cap);
    m_renderer->Paint(stroke, colour);
}

void AggCanvas::Blend(std::span<const Colour> picture, const RECT& area, BYTE alpha) {
    if (!m_renderer || IsRectEmpty(&area))
        return;
    const POINT corner{area.left + m_renderer->origin.x, area.top + m_renderer->origin.y};
    std::vector<agg::rgba8> row(Width(area));
    for (std::size_t y = 0; y < picture.size() / row.size(); ++y) {
        std::ranges::transform(picture.subspan(y * row.size(), row.size()), row.begin(), ToAgg);
        m_renderer->target.blend_color_hspan(corner.x, corner.y + y, row.size(), row.data(), nullptr, alpha);
    }
}

} // namespace jqMap
