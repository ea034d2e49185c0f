#pragma once

#include "platform/html/layout/Context.h"
#include "platform/html/paint/DisplayList.h"

namespace Platform::Html {

class Painter;

/// Draws what is in sight of a display list, as its frames are scrolled now.
void DrawDisplayList(Painter& painter, Context& context, const DisplayList& list);

} // namespace Platform::Html
