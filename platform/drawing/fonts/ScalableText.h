#pragma once

#include "platform/drawing/Internal.h"
#include "platform/drawing/fonts/FontFace.h"

// Text for paper: its letters are not fitted to pixels, so a line has the same proportions at every scale.
namespace Platform {

/// Draws in cairo's current colour, from a point on the baseline. Cairo gets the text together with its glyphs, so a
/// PDF that is made of it can be searched. Without `distances`, one for each character, they are spaced as the font
/// says.
void ShowScalableText(cairo_t* cairo, FontFace& face, std::wstring_view text, double x, double y,
                      std::span<const double> distances = {});

} // namespace Platform
