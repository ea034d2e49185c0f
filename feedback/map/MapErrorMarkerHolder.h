#pragma once

#include "feedback/map/MapErrorGraphic.h"

#include <array>

class MapView;

namespace Feedback {

/// The markers of a view's reports, each made on first request and not visible at first, and the place that they hand
/// on to each other. They leave the map with the holder, which must not outlive it.
class MapErrorMarkerHolder {
public:
    explicit MapErrorMarkerHolder(MapView& map);

    MapErrorGraphic& GetNoObjectMarker() { return GetMarker(0); }
    MapErrorGraphic& GetWrongObjectMarker() { return GetMarker(1); }
    MapErrorGraphic& GetWrongCaptionMarker() { return GetMarker(2); }
    MapErrorGraphic& GetOtherErrorMarker() { return GetMarker(3); }
    /// Of one report: where the object is drawn, and where it belongs.
    MapErrorGraphic& GetWrongPlaceMarker() { return GetMarker(4); }
    MapErrorGraphic& GetRightPlaceMarker() { return GetMarker(kRightPlace); }

    /// Also moves the visible markers there, but for that of the right place.
    void SetPosition(jqMap::tagGeoPoint position);
    /// The middle of the visible map, unless the place is in view.
    jqMap::tagGeoPoint GetPosition() const;
    /// For the marker of the right place: its own one if that is in view, else above or below the first marker.
    jqMap::tagGeoPoint GetSecondMarkerPosition(MapErrorGraphic& first, const MapErrorGraphic& second) const;

private:
    static constexpr std::size_t kRightPlace = 5;

    MapErrorGraphic& GetMarker(std::size_t index);

    MapView& m_map;
    jqMap::tagGeoPoint m_position;
    std::array<std::unique_ptr<MapErrorGraphic>, 6> m_markers;
};

} // namespace Feedback
