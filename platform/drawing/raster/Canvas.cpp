#include "platform/drawing/raster/Canvas.h"

#include "platform/Rect.h"
#include "platform/drawing/raster/Bands.h"
#include "platform/drawing/raster/Blending.h"

#include <cstring>

namespace Platform {
namespace {

constexpr int kQuad = 4;
using PixelQuad = Pixel __attribute__((vector_size(kQuad * sizeof(Pixel))));
using QuadWords = WORD __attribute__((vector_size(sizeof(PixelQuad))));
using QuadBytes = BYTE __attribute__((vector_size(sizeof(PixelQuad))));

void Store(Pixel* target, PixelQuad quad) {
    std::memcpy(target, &quad, sizeof quad);
}

/// Most runs are short, so the odd pixels are covered by overlapping stores instead of a loop of their own.
inline void FillRun(Pixel* first, int count, Pixel colour) {
    if (count >= kQuad) {
        const PixelQuad quad = PixelQuad{} + colour;
        Pixel* last = first + count - kQuad;
        Store(first, quad);
        Pixel* next = first + kQuad;
        for (; last - next > 4 * kQuad; next += 4 * kQuad)
            for (int offset = 0; offset < 4 * kQuad; offset += kQuad)
                Store(next + offset, quad);
        for (; next < last; next += 2 * kQuad) {
            Store(next, quad);
            Store(std::min(next + kQuad, last), quad);
        }
        Store(last, quad);
    } else if (count > 0) {
        first[0] = first[count / 2] = first[count - 1] = colour;
    }
}

/// A mix mode less one is the truth table of the result, indexed by the pen's bit and the target's.
Pixel Mix(int mode, Pixel pen, Pixel target) {
    const auto term = [mode](int bit, Pixel bits) { return (mode - 1) >> bit & 1 ? bits : 0; };
    return kColourBits &
           (term(0, ~pen & ~target) | term(1, ~pen & target) | term(2, pen & ~target) | term(3, pen & target));
}

/// Moves four pixels towards the colour, each by its own coverage.
inline void BlendQuad(Pixel* target, const BYTE* coverage, Pixel colour) {
    Pixel packed;
    std::memcpy(&packed, coverage, sizeof packed);
    const auto bytes = (QuadBytes)PixelQuad{packed};
    auto weights =
        (QuadWords)__builtin_shufflevector(bytes, QuadBytes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23);
    weights = __builtin_shufflevector(weights, weights, 0, 0, 1, 1, 2, 2, 3, 3);
    weights += weights >> 7; // 255 becomes 256, so that full coverage gives exactly the colour.

    QuadWords pixels;
    std::memcpy(&pixels, target, sizeof pixels);
    const auto colours = (QuadWords)(PixelQuad{} + colour);
    const QuadWords even = (pixels & 0xFF) * (256 - weights) + (colours & 0xFF) * weights;
    const QuadWords odd = (pixels >> 8) * (256 - weights) + (colours >> 8) * weights;
    Store(target, (PixelQuad)(even >> 8 | (odd & 0xFF00)));
}

void BlendRun(Pixel* target, const BYTE* coverage, int count, Pixel colour) {
    for (; count >= kQuad; count -= kQuad, target += kQuad, coverage += kQuad)
        BlendQuad(target, coverage, colour);
    if (count == 0)
        return;
    Pixel pixels[kQuad]{};
    BYTE values[kQuad]{};
    std::copy_n(target, count, pixels);
    std::copy_n(coverage, count, values);
    BlendQuad(pixels, values, colour);
    std::copy_n(pixels, count, target);
}

const Pixel* PatternRow(const Paint& paint, int y) {
    return paint.pattern->Row(DivideDown(y - paint.patternOrigin.y, paint.pattern->Height()).remainder);
}

Coordinate PatternColumn(const Paint& paint, int x) {
    return DivideDown(x - paint.patternOrigin.x, paint.pattern->Width()).remainder;
}

} // namespace

std::optional<Pixel> Paint::Resolve(Pixel patternPixel) const {
    if (!isStencil)
        return patternPixel & kColourBits;
    return IsBlack(patternPixel) ? colour : gaps;
}

std::optional<Pixel> Paint::At(int x, int y) const {
    return pattern ? Resolve(PatternRow(*this, y)[PatternColumn(*this, x)]) : colour;
}

Canvas::Canvas(Surface& surface, const Region& clip, const Paint& paint)
    : m_surface(surface), m_clip(clip), m_paint(paint), m_isPlain(!clip.IsComplex() && !paint.pattern && !Toggles()) {}

void Canvas::Fill(std::span<const Span> spans) const {
    if (!m_isPlain) {
        for (const Span& span : spans)
            FillClipped(span);
        return;
    }
    Pixel* const top = m_surface.Row(0);
    const std::ptrdiff_t stride = m_surface.Stride();
    const Pixel colour = m_paint.colour;
    // Every row is a cache miss of its own; asking for all of them first lets the misses overlap.
    for (const Span span : spans)
        __builtin_prefetch(top + span.y * stride + span.left, 1);
    for (const Span span : spans)
        FillRun(top + span.y * stride + span.left, span.right - span.left, colour);
}

void Canvas::Dot(int x, int y) const {
    FillClipped({y, x, x + 1});
}

void Canvas::Fill(const RECT& rect) const {
    for (const RECT& visible : m_clip.Rects()) {
        RECT part;
        IntersectRect(&part, &rect, &visible);
        if (IsRectEmpty(&part))
            continue;
        ForEachBand(part, [this](const RECT& band) {
            for (int y = band.top; y < band.bottom; ++y)
                FillVisible({y, band.left, band.right});
        });
    }
}

void Canvas::Blend(const Coverage& coverage, Point offset) const {
    const RECT box = Shifted(coverage.box, offset);
    const std::ptrdiff_t stride = Width(coverage.box);
    for (const RECT& visible : m_clip.Rects()) {
        RECT part;
        IntersectRect(&part, &box, &visible);
        for (int y = part.top; y < part.bottom; ++y)
            __builtin_prefetch(m_surface.Row(y) + part.left, 1);
        for (int y = part.top; y < part.bottom; ++y)
            BlendVisible(&coverage.values[(y - box.top) * stride + part.left - box.left], {y, part.left, part.right});
    }
}

void Canvas::FillClipped(const Span& span) const {
    if (!m_clip.IsComplex())
        return FillVisible(span);
    for (const RECT& visible : m_clip.RectsInRow(span.y)) {
        if (visible.left < span.right && span.left < visible.right)
            FillVisible({span.y, std::max(span.left, visible.left), std::min(span.right, visible.right)});
    }
}

void Canvas::FillVisible(const Span& span) const {
    if (m_paint.pattern)
        return FillPattern(span);
    Pixel* row = m_surface.Row(span.y);
    if (!Toggles())
        return FillRun(row + span.left, span.right - span.left, m_paint.colour);
    for (int x = span.left; x < span.right; ++x)
        row[x] = Mix(m_paint.mix, m_paint.colour, row[x]);
}

void Canvas::FillPattern(const Span& span) const {
    const Paint paint = m_paint;
    const Pixel* pattern = PatternRow(paint, span.y);
    const int period = paint.pattern->Width();
    Pixel* const row = m_surface.Row(span.y);
    const int right = span.right;
    Coordinate column = PatternColumn(paint, span.left);
    // Each pixel of the pattern is looked at once and then put wherever it repeats.
    for (int first = span.left; first < std::min(right, span.left + period); ++first) {
        const std::optional<Pixel> colour = paint.Resolve(pattern[column]);
        column = column + 1 == period ? 0 : column + 1;
        if (!colour)
            continue;
        for (int x = first; x < right; x += period)
            row[x] = paint.mix == R2_COPYPEN ? *colour : Mix(paint.mix, *colour, row[x]);
    }
}

inline void Canvas::BlendVisible(const BYTE* values, const Span& span) const {
    Pixel* target = m_surface.Row(span.y) + span.left;
    const int count = span.right - span.left;
    if (!Toggles())
        return BlendRun(target, values, count, m_paint.colour);
    for (int i = 0; i < count; ++i) {
        if (values[i] > kOpaque / 2)
            target[i] = Mix(m_paint.mix, m_paint.colour, target[i]);
    }
}

} // namespace Platform
