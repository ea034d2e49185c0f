#pragma once

#include "platform/drawing/fonts/Outlines.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/raster/ThinLines.h"
#include "platform/drawing/raster/Transfer.h"
#include "platform/drawing/vector/CairoTarget.h"

#include <string_view>

namespace Platform {

constexpr Pixel Opaque(Pixel pixel) {
    return pixel | kAlphaBits;
}

/// How a picture is laid on what is there.
struct PictureLook {
    std::function<Pixel(Pixel)> toPremultiplied = Opaque;
    int mix = R2_COPYPEN;
};

/// Draws on a context through cairo, in the surface's pixels. It refers to the context, and lives for one drawing call.
///
/// Hatches, patterns and dashes are as coarse on paper as on the screen. Mixes that combine bits have their nearest
/// blend modes, which agree with them on black and white.
class VectorCanvas {
public:
    explicit VectorCanvas(const DeviceContext& context);

    /// `clip` is a part of the context's clip region.
    VectorCanvas(const DeviceContext& context, const Region& clip);

    void Fill(const RECT& rect, const Paint& paint);
    void Fill(const Rings& rings, const Paint& paint);
    void Stroke(std::span<const Point> points, const Paint& paint, int width, Dashes dashes);

    /// In the context's text colour. There is a distance from `start` along the baseline for each character.
    void Write(FontFace& face, std::wstring_view text, std::span<const double> distances, Point start,
               OutlinePoint direction);

    /// The pixels are copied, so the source may change afterwards.
    void Draw(const Transfer& transfer, const PictureLook& look);

private:
    void SetPaint(const Paint& paint);
    void SetPattern(const Paint& paint);
    void AddLines(std::span<const Point> points, double shift);

    /// The context's pixels in one of an ordinary screen's.
    double Coarseness() const;

    const DeviceContext& m_context;
    const Cairo m_owner;
    cairo_t* const m_cairo;
};

} // namespace Platform
