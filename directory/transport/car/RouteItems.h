#pragma once

#include "routing/car/directions/IDrivingDirection.h"

#include <string>

class City;
class MapView;

/// For the head of a card on screen: its links are underlined only under the pointer.
constexpr auto kRouteCardStyle =
    L"<style>a[href] { text-decoration: none } a[href]:hover { text-decoration: underline }"
    L" img { vertical-align: middle }</style>";

/// Whether it is the start, the finish or a stop between them, and not an instruction.
bool IsRoutePoint(const VeskRouting::IDirectionItem& item);

/// "2.50 км" for a length in map units; empty for 0.
std::wstring FormatRouteDistance(City& city, double length);
/// "1 дн 2 ч 5 мин", in whole minutes; empty below one.
std::wstring FormatRouteDuration(unsigned seconds);

/// (0, 0) for an item without points, whose extent is empty.
jqMap::tagGeoPoint GetFeatureFirstPoint(const VeskRouting::IDirectionItem& item);
jqMap::GeoRect GetRouteItemExtent(const VeskRouting::IDirectionItem& item);

// What the small map of an item shows: the place where it begins, or its extent if that place is unknown.

struct RouteItemMapCentre {
    jqMap::tagGeoPoint point{};
    int scale = 0; ///< 0 when the place is unknown
};

RouteItemMapCentre GetRouteItemMapCentre(const VeskRouting::IDirectionItem& item);
/// A square with a margin, or the surroundings of an item that has no width or no height.
jqMap::GeoRect GetRouteItemMapExtent(MapView& map, const VeskRouting::IDirectionItem& item);
