#pragma once

#include "map/engine/device/IJQDevice.h"
#include "map/view/IJQMapView.h"

// Conversions of single values, for the view and all that lies in it.
namespace jqMap {

/// Null without a project.
IJQDeviceBufferedTransformation* TransformOf(const IJQMapView& view);

POINT MapToDevice(const IJQDeviceTransformation& transform, tagGeoPoint point);
tagGeoPoint DeviceToMap(const IJQDeviceTransformation& transform, POINT point);
RECT MapRectToDevice(const IJQDeviceTransformation& transform, const GeoRect& rect);
GeoRect DeviceRectToMap(const IJQDeviceTransformation& transform, const RECT& rect);
RECT DeviceRectOf(const IJQDeviceTransformation& transform);

tagGeoPoint CentreOf(const GeoRect& rect);
POINT CentreOf(const RECT& rect);

/// An empty rectangle adds nothing.
RECT Joined(const RECT& a, const RECT& b);
RECT Grown(RECT rect, int margin);
/// An empty rectangle stays where it is.
RECT Moved(RECT rect, int dx, int dy);

/// Whether the project's x axis runs up or down the window.
bool IsXAxisVertical(const IJQMapProject& project);

/// The visible extent as it would be after moving the window over the map by exactly so many pixels.
GeoRect ShiftedExtent(const IJQMapView& view, POINT pixels);
/// The extent shifted into the map, or no farther out of it than the view is now.
GeoRect KeptOnMap(const IJQMapView& view, const GeoRect& extent);
/// The moved extent kept on the map; nothing when the map ends here.
std::optional<GeoRect> PannedExtent(const IJQMapView& view, POINT pixels);

/// A press that ends so near is a click, and no drag.
bool IsWithinAClick(POINT pressed, POINT now);

/// Where the pointer is now, in client coordinates.
POINT PointerIn(const IJQMapView& view);

} // namespace jqMap
