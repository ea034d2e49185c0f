#pragma once

#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/raster/Letters.h"

#include <cairo.h>

// Recordings note the letters that are drawn on them while a script plays the user, and hand them on when they are
// played.
namespace Platform {

/// A line that is about to be drawn: each character with its box, in cairo's units. Only recordings take notes, and
/// only of upright text.
void NoteLetters(cairo_t* cairo, std::span<const std::pair<char32_t, cairo_rectangle_t>> line);

/// Lets `play` draw the recording, over which `cairo` is already stretched, on the context.
void PlayLetters(const DeviceContext& context, cairo_t* cairo, cairo_surface_t* recording,
                 const std::function<void()>& play);

} // namespace Platform
