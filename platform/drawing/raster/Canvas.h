#pragma once

#include "platform/drawing/DeviceContexts.h"
#include "platform/drawing/raster/Geometry.h"
#include "platform/drawing/raster/Region.h"
#include "platform/drawing/raster/Surface.h"

#include <optional>
#include <vector>

namespace Platform {

/// What a shape is painted with.
struct Paint {
    Pixel colour = 0;
    int mix = R2_COPYPEN;

    const Surface* pattern = nullptr;
    Point patternOrigin{};
    bool isStencil = false;    ///< The pattern's black pixels take `colour`, the others are gaps.
    std::optional<Pixel> gaps; ///< The colour of a stencil's gaps, unless they stay untouched.

    /// The colour for a pixel of the pattern.
    std::optional<Pixel> Resolve(Pixel patternPixel) const;

    /// The colour for a pixel of the surface.
    std::optional<Pixel> At(int x, int y) const;
};

/// How much of each pixel something covers, from 0 to 255.
struct Coverage {
    /// Widths that are a multiple of this are painted fastest.
    static constexpr int kWidthStep = 4;

    RECT box{};
    std::vector<BYTE> values; ///< Row after row.
};

/// Puts one paint on a surface, within a clip region that lies inside it. It only refers to all three.
class Canvas {
public:
    Canvas(Surface& surface, const Region& clip, const Paint& paint);

    /// Spans and dots must lie within these bounds.
    const RECT& Bounds() const { return m_clip.Bounds(); }

    /// Whether painting a pixel is nothing but storing Colour() in it.
    bool IsPlain() const { return m_isPlain; }

    /// Whether painting a pixel twice differs from painting it once.
    bool Toggles() const { return m_paint.mix != R2_COPYPEN; }

    Pixel Colour() const { return m_paint.colour; }
    Surface& Target() const { return m_surface; }

    void Fill(std::span<const Span> spans) const;
    void Dot(int x, int y) const;

    /// Any rectangle.
    void Fill(const RECT& rect) const;

    /// Blends the colour in, at any offset. A mix other than copying takes the pixels that are at least half covered.
    void Blend(const Coverage& coverage, Point offset) const;

private:
    void FillClipped(const Span& span) const;
    void FillVisible(const Span& span) const;
    void FillPattern(const Span& span) const;
    void BlendVisible(const BYTE* values, const Span& span) const;

    Surface& m_surface;
    const Region& m_clip;
    const Paint& m_paint;
    bool m_isPlain;
};

} // namespace Platform
