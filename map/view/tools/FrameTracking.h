#pragma once

#include "platform/Types.h"

#include <functional>

namespace jqMap {

class IJQMapView;

/// Follows the pointer until the button is released, dispatching other messages meanwhile, except keys. The frame is
/// always what the function makes of the pointer; the view is repainted where it changes, and the tool draws it.
/// False when Escape or another press cancelled it, and when the mouse is not free.
/// A release of the right button at `menuPoint` cancels too, and goes on to the window.
bool TrackFrame(IJQMapView& view, RECT& frame, const std::function<RECT(POINT)>& frameFor,
                const POINT* menuPoint = nullptr);

/// Tracks a new frame from a press. With `keepAspect` it grows around that point with the aspect (width / height);
/// otherwise it is spanned from there, and widened to the aspect at the end.
bool TrackZoomRect(IJQMapView& view, POINT press, RECT& frame, double aspect, bool keepAspect, bool rightRelease);

/// Half the width of the smallest rectangle of that aspect and with the same centre that covers the given one.
int FitHalfWidth(const RECT& rect, double aspect);

/// Inverts the frame's outline.
void DrawRubberFrame(HDC dc, const RECT& frame);

} // namespace jqMap
