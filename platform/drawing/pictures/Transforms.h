#pragma once

#include "platform/drawing/WinImage.h"

namespace Platform {

/// Multiplies the colours of a picture in 32 bits by their alpha. Pixels are mixed only so, or the colours behind
/// transparent ones would show at their edges.
void Premultiply(fipWinImage& picture);

enum class Filter { Bilinear, BSpline, Lanczos3 };

/// In 24 bits, or in 32 if it has alpha. Not valid for a size that isn't sane.
fipWinImage Resized(fipWinImage picture, SIZE size, Filter filter);

/// A premultiplied picture, turned about its middle against the clock. It is as large as its corners need.
fipWinImage Turned(const fipWinImage& picture, int degrees);

} // namespace Platform
