#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "platform/objects/Variant.h"

#include <vector>

// The lists of points and of part sizes that plug-ins pass for lines and areas. Both functions append, and answer
// S_FALSE for a missing, empty or null value and for an empty array, and E_INVALIDARG for a form that they do not know.

namespace VeskUtil {

/// Takes an IMapPoint, an array of them, or an array of x, y pairs of integers or doubles, also as n by 2. Doubles in
/// an array are rounded half up, while an object's are truncated. What was appended before a bad element stays.
HRESULT FillPointContainer(std::vector<jqMap::tagGeoPoint>& points, const VARIANT& list);

/// Takes an array of 16- or 32-bit integers with one dimension. The sizes are not checked.
HRESULT FillPartContainer(std::vector<std::int32_t>& sizes, const VARIANT& list);

} // namespace VeskUtil
