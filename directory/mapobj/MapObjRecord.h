#pragma once

#include "app/view/places/PlacesOnMap.h"

#include <string>

/// One line of the directory of map objects.
struct MapObjRecord {
    PlaceOfKind object;
    /// What follows the name.
    std::wstring text;
    /// False for the object that the criteria name themselves, be it as the address of a house.
    bool isSearchHit;
    /// As in "Садовая 5, аптека".
    bool isBesideRubric = false;
};

// Texts come as the data have them. Where the city lacks the table, a name is empty.

std::wstring GetMapObjectFullName(City& city, PlaceOfKind object);
/// The object's own type where it has one, such as "Памятник"; else what its kind is called.
std::wstring GetMapObjectKindTitle(City& city, PlaceOfKind object);

/// Of the first of the row's objects on the map; null when it has none. It is good until the view is next idle.
const jqMap::GeoObject* FindMapObjGeometry(City& city, PlaceOfKind object);
