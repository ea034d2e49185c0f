#pragma once

#include "platform/drawing/fonts/FontFace.h"

// The pictures of letters, shared by all threads. Those unused for long are dropped, so memory stays bounded.
namespace Platform {

/// So many places within a pixel can a letter start at.
constexpr int kPhases = 4;

struct GlyphShape {
    char32_t character;
    int angle;
    int penWidth = 0; ///< 0 for the filled letter; otherwise its outline as a pen draws it, at most 255 pixels wide.
    int phase = 0;    ///< How far right of its origin it stands; below kPhases.
};

struct Glyph {
    Coverage coverage; ///< Around the letter's origin.
    int outlinePoints;
};

std::shared_ptr<const Glyph> FindGlyph(FontFace& face, const GlyphShape& shape);

/// As it is painted at the origin; null far outside the visible part, where it is not even looked up.
std::shared_ptr<const Glyph> FindVisibleGlyph(const RECT& visible, FontFace& face, const GlyphShape& shape,
                                              Point origin);

} // namespace Platform
