#pragma once

#include "platform/html/layout/Context.h"

namespace Platform::Html {

/// Turns the positions below a root that has been laid out into whole px on the page. On the way it lays out the boxes
/// that are placed freely, and measures the content of those that scroll.
void PlaceOnPage(Context& context, Box& root);

/// A rectangle of a box without the given widths along its sides.
RECT Inset(const RECT& rect, const Sides<float>& by);

} // namespace Platform::Html
