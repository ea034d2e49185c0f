#include "map/view/AggCanvas.h"

#include "map/engine/device/IJQDevice.h"

#include <agg_conv_stroke.h>
#include <agg_ellipse.h>
#include <agg_gamma_functions.h>
#include <agg_path_storage.h>
#include <agg_pixfmt_rgb.h>
#include <agg_rasterizer_scanline_aa.h>
#include <agg_renderer_base.h>
#include <agg_renderer_scanline.h>
#include <agg_rounded_rect.h>
#include <agg_scanline_p.h>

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
        agg::path_storage stored;
        for (const Path& outline : outlines) {
            for (const Point& point : outline)
                stored.vertices().add_vertex(point.x + origin.x, point.y + origin.y,
                                             &point == outline.data() ? agg::path_cmd_move_to : agg::path_cmd_line_to);
            if (closed)
                stored.close_polygon();
        }
        return stored;
    }

    template <class Shape>
    void Paint(Shape& shape, Colour colour) {
        rasterizer.reset();
        rasterizer.add_path(shape);
        agg::scanline_p8 scanline;
        agg::render_scanlines_aa_solid(rasterizer, scanline, target,
                                       agg::rgba8(colour.red, colour.green, colour.blue, colour.alpha));
    }

    void Stroke(agg::path_storage shape, double width, Colour colour, agg::line_cap_e ends = agg::butt_cap) {
        agg::conv_stroke line(shape);
        line.line_cap(ends);
        line.width(width);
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

void AggCanvas::SetGamma(double gamma) {
    if (m_renderer)
        m_renderer->rasterizer.gamma(agg::gamma_power(gamma));
}

void AggCanvas::Fill(const Path& outline, Colour colour) {
    if (!m_renderer)
        return;
    agg::path_storage shape = m_renderer->Store({&outline, 1});
    m_renderer->Paint(shape, colour);
}

void AggCanvas::Outline(std::span<const Path> outlines, double width, Colour colour) {
    if (m_renderer)
        m_renderer->Stroke(m_renderer->Store(outlines), width, colour);
}

void AggCanvas::Line(const Path& line, double width, Colour colour) {
    if (m_renderer)
        m_renderer->Stroke(m_renderer->Store({&line, 1}, false), width, colour);
}

void AggCanvas::RoundedLine(const Path& line, double width, Colour colour) {
    if (m_renderer)
        m_renderer->Stroke(m_renderer->Store({&line, 1}, false), width, colour, agg::round_cap);
}

void AggCanvas::Blend(std::span<const Colour> picture, const RECT& area, BYTE alpha) {
    if (!m_renderer || IsRectEmpty(&area))
        return;
    const POINT corner{area.left + m_renderer->origin.x, area.top + m_renderer->origin.y};
    std::vector<agg::rgba8> row(Width(area));
    for (std::size_t y = 0; y < picture.size() / row.size(); ++y) {
        std::ranges::transform(picture.subspan(y * row.size(), row.size()), row.begin(), [](Colour pixel) {
            return agg::rgba8(pixel.red, pixel.green, pixel.blue, pixel.alpha);
        });
        m_renderer->target.blend_color_hspan(corner.x, corner.y + y, row.size(), row.data(), nullptr, alpha);
    }
}

} // namespace jqMap
