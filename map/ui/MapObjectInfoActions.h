#pragma once

#include "app/view/places/PlacesOnMap.h"
#include "platform/objects/ComPtr.h"

#include <cstdint>

class BaseViewThreadContext;
class MapView;

namespace VeskCore {
struct ISpatialFilter;
}
namespace VeskData {
class table_set;
}

/// Shows places, stations and routes of the directory on the view's map, and tells what lies where. For the UI thread
/// only.
///
/// An "id" is a row of a table of the directory, a "map object" is a number within a layer of the map. A table, a row
/// or a map window that is missing ends an operation quietly, with 0 or an empty result, unless it says otherwise.
class MapObjectInfoActions {
public:
    explicit MapObjectInfoActions(BaseViewThreadContext& context) : m_context(context) {}

    /// Selects the place's objects; `focus` gives the map the keyboard, and `callout` opens the callout of the first.
    void ShowPlace(PlaceOfKind place, bool focus, bool callout);
    /// Both throw in a city without addresses. The houses are shown without zooming in.
    bool StreetHasHouses(std::uint32_t streetId);
    void ShowHousesOfStreet(std::uint32_t streetId, bool focus);

    /// All stops of the station, and the callout of its first.
    void ShowStation(std::uint32_t stationId, bool callout);
    /// Draws all trips of a row of "ctr_route" in place of the route that is shown, and brings them into view.
    void ShowTransportRoute(std::uint32_t routeId, bool highlighted, bool focus);

    // What lies where

    /// A filter that passes what lies in the area; null for one that is not on the map.
    ComPtr<VeskCore::ISpatialFilter> GetPlaceSpatialFilter(PlaceOfKind area);

private:
    City& GetCity() const;
    const VeskData::table_set& GetTables() const;
    /// Null without a frame.
    MapView* FindMapView() const;

    BaseViewThreadContext& m_context;
};
