#pragma once

#include "platform/Types.h"

#include <optional>

namespace jqMap {

class IJQMapView;

/// Moves the map until a button is released, dispatching all other messages meanwhile. The map follows the pointer,
/// which was pressed at `from` and is now at `to`; or, with a step, it moves by that at each tick of the view's timer.
/// It is drawn anew at once and at the ticks; with the project's kParamBitmapPanning only its picture moves until the
/// end. A whole drag is one step of the view's history. False when Escape or the right button cancelled it, and when
/// the mouse is not free or the view has no project.
bool DragMap(IJQMapView& view, POINT from, POINT to, std::optional<POINT> step);

/// What a live drag does at a tick: moves the window over the map by so many pixels, and draws it fast.
void PanByPixels(IJQMapView& view, POINT pixels);

} // namespace jqMap
