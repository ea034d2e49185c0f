#pragma once

#include "data/query/i_filter_spatial.h"

class City;

// What counts as "at" a place that is no area. Each takes the place's row, and gives null when it is not on the map.

/// Within 50 m of the street's first map object, and of any object of the road.
std::unique_ptr<VeskData::i_filter_spatial> MakeStreetVicinity(City& city, std::uint32_t street);
std::unique_ptr<VeskData::i_filter_spatial> MakeRoadVicinity(City& city, std::uint32_t roadName);

/// Within 500 m of the sight, and of any stop of the station.
std::unique_ptr<VeskData::i_filter_spatial> MakeSightVicinity(City& city, std::uint32_t sight);
std::unique_ptr<VeskData::i_filter_spatial> MakeStationVicinity(City& city, std::uint32_t station);
