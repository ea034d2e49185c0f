#pragma once

#include "platform/drawing/Fineness.h"
#include "platform/drawing/raster/Region.h"

#include <functional>

using GdkMonitor = struct _GdkMonitor;
using GdkRectangle = struct _cairo_rectangle_int;

// A desktop enlarges GTK's windows by whole numbers, and texts by any factor. Both enlarge our units: so these may be
// longer than GTK's coordinates. For the display thread.
namespace Platform {

/// Reads the desktop's settings. All below goes by those read last.
void ReadScale();

/// The screen's pixels along a unit.
Fineness ScaleOfUnits();

/// GTK's coordinates along a unit.
Fineness UnitLength();

/// Nothing moves or grows on the way there and back.
inline int FromUnits(int units) {
    return static_cast<int>(UnitLength().ToPixels(units));
}
inline int ToUnits(int coordinate) {
    return static_cast<int>(UnitLength().ToUnits(coordinate));
}
RECT ToUnits(const GdkRectangle& area);

/// The unit in which a point lies.
POINT UnitAt(double x, double y);

/// What the desktop's panels leave of the monitor, in GTK's coordinates.
GdkRectangle ReadWorkArea(GdkMonitor* monitor);

/// Calls the function whenever the screen or one of the settings may have changed.
void WatchScale(std::function<void()> onChange);

} // namespace Platform
