#pragma once

#include "platform/drawing/Internal.h"
#include "platform/html/layout/Slice.h"
#include "platform/html/paint/Picture.h"

#include <functional>
#include <optional>

#include <litehtml/litehtml.h>

namespace Platform::Html {

class Font;

RECT ToRect(const litehtml::position& position);

/// Draws the parts of a page, given in its px, on a device context.
class Painter {
public:
    /// Shows `area` of the page so that the page's (0, 0) is the context's logical origin.
    Painter(HDC dc, const RECT& area);

    /// Shows a slice of the page, enlarged by `scale`, with its corner at a logical point.
    Painter(HDC dc, POINT corner, double scale, int width, const Slice& slice);

    /// The part of the page that drawing can reach now.
    RECT Visible() const;

    void PushClip(const RECT& area, const litehtml::border_radiuses& radii = {});
    void PopClip();

    void Fill(const RECT& area, litehtml::web_color colour, const litehtml::border_radiuses& radii = {});
    void FillEllipse(const RECT& area, litehtml::web_color colour, bool outlineOnly);
    void Stroke(std::initializer_list<POINT> points, litehtml::web_color colour);
    void Text(Font& font, const char* word, const RECT& place, litehtml::web_color colour);
    void Borders(const RECT& box, const litehtml::borders& borders);

    void Stretch(Picture& picture, const RECT& target);

    /// Fills `area` with copies of the picture, one of which is `tile`.
    void Tile(Picture& picture, const RECT& tile, const RECT& area);

    /// Stretches the picture over `target`, but for a rim whose widths stay as they are.
    void NineGrid(Picture& picture, const RECT& target, const litehtml::margins& rim);

    /// Lets `draw` work on the device context, clipped as the page is; it gets `area` in logical coordinates.
    bool ThroughContext(const RECT& area, const std::function<bool(HDC dc, const RECT& area)>& draw);

    /// After how many milliseconds one of the pictures drawn will change; 0 when none moves.
    UINT NextFrameDelay() const { return m_nextFrameDelay; }

private:
    void SetColour(litehtml::web_color colour);
    void AddPath(const RECT& area, const litehtml::border_radiuses& radii);
    void BorderSide(const RECT& strip, const litehtml::border& border);
    void Copy(cairo_surface_t* frame, const RECT& source, const RECT& target, const RECT& area, bool repeat);
    cairo_surface_t* FrameOf(Picture& picture);
    RECT ToLogical(const RECT& area) const;

    HDC m_dc;
    CairoContext m_context;
    cairo_t* m_cairo;
    POINT m_corner{};
    double m_scale = 1;
    std::optional<Slice> m_slice;
    UINT m_nextFrameDelay = 0;
};

} // namespace Platform::Html
