#pragma once

#include "platform/drawing/Internal.h"
#include "platform/drawing/Picture.h"
#include "platform/html/boxes/Box.h"
#include "platform/html/layout/Slice.h"
#include "platform/html/style/ComputedStyle.h"

#include <functional>
#include <optional>

namespace Platform {
class DeviceContext;
}

namespace Platform::Html {

/// Of the corners of a box, clockwise from the top left one.
using Radii = std::array<int, kSideCount>;

/// Draws the parts of a page, given in its px, on a device context.
class Painter {
public:
    /// Shows `area` of the page so that the page's (0, 0) is the context's logical origin.
    Painter(HDC dc, const RECT& area);

    /// Shows a slice of the page, enlarged by `scale`, with its corner at a logical point. `remainder` is that of the
    /// first line, which is left out so that slices side by side begin level.
    Painter(HDC dc, POINT corner, double scale, int width, const Slice& slice, float remainder);

    /// The part of the page that drawing can reach now.
    RECT Visible() const;

    void PushClip(const RECT& area, const Radii& radii = {});
    void PopClip();

    void Fill(const RECT& area, Colour colour, const Radii& radii = {});
    void FillEllipse(const RECT& area, Colour colour, bool outlineOnly);
    void Stroke(std::initializer_list<POINT> points, Colour colour);
    void Borders(const RECT& box, const Sides<Border>& borders, const Radii& radii);

    /// `place` reaches from the ascent of the font to its descent. On paper the remainder counts too, so that equal
    /// distances stay equal.
    void Text(std::wstring_view text, const InheritedStyle& style, const RECT& place, const Remainder& remainder = {});

    void Stretch(Picture& picture, const RECT& target);

    /// Fills `area` with copies of the picture, one of which is `tile`.
    void Tile(Picture& picture, const RECT& tile, const RECT& area);

    /// Stretches the picture over `target`, but for a rim whose widths stay as they are.
    void NineGrid(Picture& picture, const RECT& target, const Sides<int>& rim);

    /// Lets `draw` work on the device context, clipped as the page is; it gets `area` in logical coordinates.
    bool ThroughContext(const RECT& area, const std::function<bool(HDC dc, const RECT& area)>& draw);

    /// After how many milliseconds one of the pictures drawn will change; 0 when none moves.
    UINT NextFrameDelay() const { return m_nextFrameDelay; }

private:
    struct Edges {
        double left, top, right, bottom;
    };

    /// On a screen they are where all other drawing has them, also where a px is no whole number of pixels.
    Edges EdgesOf(const RECT& area) const;
    /// What a line of so many px takes, wherever it lies.
    double LineWidth(int width) const;

    /// On paper a translucent colour gives way to the plain one that shows on the area. Returns what is set.
    Colour SetColour(Colour colour, const RECT& area);
    void AddPath(const Edges& edges, const Radii& radii);
    void TextOnPixels(std::wstring_view text, const InheritedStyle& style, POINT start);
    void BorderSide(const RECT& strip, const Border& border);
    void Copy(cairo_surface_t* frame, const RECT& source, const RECT& target, const RECT& area, bool repeat);
    cairo_surface_t* FrameOf(Picture& picture, SIZE place);
    RECT ToLogical(const RECT& area) const;

    HDC m_dc;
    CairoContext m_context;
    const DeviceContext* m_screen = nullptr; ///< Null for slices.
    cairo_t* m_cairo;
    POINT m_corner{};
    double m_scale = 1;
    std::optional<Slice> m_slice;
    UINT m_nextFrameDelay = 0;
};

} // namespace Platform::Html
