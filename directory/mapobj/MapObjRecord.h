#pragma once

#include <cstdint>
#include <string>

class City;
class MapObjectInfoActions;

namespace jqMap {
class GeoObject;
}

enum class MapObjKind {
    Settlement = 1,
    District,
    Microdistrict,
    Place,
    Street,
    Building, ///< by a row of the address elements
    Sight,
    Stop,
    RailwayStation,
    Road,
};

/// A row of the table of its kind.
struct MapObj {
    MapObjKind kind;
    std::uint32_t row;
};

/// One line of the directory of map objects.
struct MapObjRecord {
    MapObj object;
    /// What follows the name.
    std::wstring text;
    /// False for the object that the criteria name themselves.
    bool isSearchHit;
};

// Texts come as the data have them. Where the city lacks the table, a name is empty.

std::wstring GetMapObjectFullName(City& city, MapObj object);
/// The object's own type where it has one, such as "Памятник"; else what its kind is called.
std::wstring GetMapObjectKindTitle(City& city, MapObj object);

MapObjKind GetStationKind(City& city, std::uint32_t station);

/// The first of the row's objects on the map; null when it has none. It is good until the view is next idle.
const jqMap::GeoObject* FindMapObjGeometry(City& city, MapObj object);

/// Selects the object and brings it into view.
void ShowMapObj(MapObjectInfoActions& actions, MapObj object, bool openCallout);
