#pragma once

#include "app/view/places/PlacesOnMap.h"
#include "data/query/i_filter_spatial.h"

/// What counts as "at" a place that is no area: within 50 m of a line, of a street its first map object, and within 500
/// m of a point, of a station any of its stops. Null when the place is not on the map.
std::unique_ptr<VeskData::i_filter_spatial> MakeVicinity(City& city, PlaceOfKind place);
