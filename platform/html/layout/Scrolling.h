#pragma once

#include "platform/html/boxes/Box.h"
#include "platform/html/layout/ScrollBar.h"

// Where boxes are in the view. Their places on the page never change by scrolling; it is taken off here.
namespace Platform::Html {

/// For a rectangle of the page that lies in this frame, or in none.
RECT InView(RECT place, const Box* frame);

/// What is in sight of the window of a frame; all of the page for none.
RECT VisibleWindowOf(const Box* frame);

RECT LocationOf(const Box& box, HtmlBox kind);

/// What shows the content, without the bars.
RECT ScrollWindowOf(const Box& box);

HtmlScrollInfo ScrollInfoOf(const Box& box);
std::optional<ScrollBar> BarOf(const Box& box, bool vertical);

/// Moves the content as near to the position as it can go.
void ScrollTo(Box& box, POINT position);

/// Leaves a box that scrolls only the bars that it has whatever its content.
void ResetScrollBars(Box& box);

/// After a layout; true when a bar has appeared that the next one must make room for.
bool AddNeededScrollBars(Box& box);

} // namespace Platform::Html
