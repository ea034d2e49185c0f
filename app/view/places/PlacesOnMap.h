#pragma once

#include "app/view/places/PlaceUses.h"
#include "search/PlaceKinds.h"

#include <cstdint>
#include <string>
#include <vector>

class City;

namespace jqMap {
class GeoObject;
}

/// A row of the table of its kind.
struct PlaceOfKind {
    const PlaceKind* kind;
    std::uint32_t row;
};

/// The objects of the map that show a place.
struct PlaceOnMap {
    std::string layer;
    std::vector<std::uint32_t> objects; ///< Empty when the city or its map lacks them.

    /// Of the first; null when there is none. It is good until the view is next idle.
    const jqMap::GeoObject* GetGeometry(City& city) const;
};

/// A sight in a building is that building. Of a station it gives the first stop; `Stations` knows them all.
PlaceOnMap FindPlaceOnMap(City& city, PlaceOfKind place);

/// Its name, with its city where the kind has that. Empty when the city lacks the table.
std::wstring GetPlaceName(City& city, PlaceOfKind place);
