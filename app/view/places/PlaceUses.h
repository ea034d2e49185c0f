#pragma once

#include "platform/Types.h"

#include <string_view>
#include <vector>

struct PlaceKind;

/// What counts as "in" or "at" such a place.
enum class PlaceExtent {
    Point, ///< What lies around it.
    Line,  ///< What lies along it.
    Area,  ///< What lies in it.
};

/// What the program does with the rows of a PlaceKind. The fields, cards, filters, the map and the checks of a city go
/// by it.
struct PlaceUse {
    std::string_view table;

    // In the search fields.
    const wchar_t* criterion = L""; ///< Of SearchKeywords; its value is the row.
    UINT caption = 0;
    UINT ownWords = 0;              ///< With one of these in its name, the criterion's text needs no word for the kind.
    bool isOnlyOnMap = false;       ///< Rows that the map doesn't show are left out.
    bool isToldApart = false;       ///< Rows that read the same get their surroundings.
    bool isInAdvancedSearch = true; ///< "Расширенный поиск" offers fewer places than "Где".

    // Of places.
    std::string_view layer = {};       ///< The column "map_oid" holds its objects, unless PlacesOnMap.cpp knows better.
    std::string_view secondLayer = {}; ///< Railway stations have one of their own.
    PlaceExtent extent = PlaceExtent::Point;
    int size = 0;              ///< From 1, a sight, to 9, a city: within a place, smaller ones are searched for.
    bool isZoomedTo = true;    ///< When it is shown. What is large enough to be seen from afar never changes the scale.
    const wchar_t* icon = L""; ///< Of its card: common/Directory/MapObj.
};

/// Throws std::logic_error for a kind without a row in PlaceUses.cpp.
const PlaceUse& UseOf(const PlaceKind& kind);

/// The layers of the places that are points, houses first.
std::vector<std::string_view> LayersOfPoints();
