#pragma once

#include "map/engine/geometry/GeoRect.h"
#include "platform/Types.h"

namespace jqMap {
class IJQDeviceTransformation;
class IJQMapView;
class JQCallout;
} // namespace jqMap

// The ways to make room for a new callout. CalculateExtent moves the callout, and gives the extent that the view is to
// show for it; `transform` is that of the extent which it would show otherwise.

/// The map stays, and the callout moves.
class CalloutPosFixedMapStrategy {
public:
    explicit CalloutPosFixedMapStrategy(const jqMap::IJQMapView& view) : m_view(view) {}

    jqMap::GeoRect CalculateExtent(jqMap::JQCallout& callout, const jqMap::IJQDeviceTransformation& transform) const;

protected:
    /// Above the anchor, and no larger than the free area.
    void PlaceAtAnchor(jqMap::JQCallout& callout) const;
    /// Gives the transform's own extent.
    jqMap::GeoRect FitIntoFreeArea(jqMap::JQCallout& callout, const jqMap::IJQDeviceTransformation& transform) const;
    bool IsOnMap(const jqMap::GeoRect& extent) const;

    const jqMap::IJQMapView& m_view;
};

/// The map moves, unless the city ends there.
class CalloutPosFlyingMapStrategy final : private CalloutPosFixedMapStrategy {
public:
    using CalloutPosFixedMapStrategy::CalloutPosFixedMapStrategy;

    jqMap::GeoRect CalculateExtent(jqMap::JQCallout& callout, const jqMap::IJQDeviceTransformation& transform) const;
};

/// An extent that is about to be shown moves, and widens by as much, so that nothing of it is lost.
class CalloutPosNewExtentStrategy final : private CalloutPosFixedMapStrategy {
public:
    using CalloutPosFixedMapStrategy::CalloutPosFixedMapStrategy;

    jqMap::GeoRect CalculateExtent(jqMap::JQCallout& callout, const jqMap::IJQDeviceTransformation& transform) const;
};

/// Moves the callout as little as is needed to have it whole within the area, and off its anchor, once the view shows
/// the transform's extent; where moving is not enough, its page gets lower and scrolls. For what a strategy leaves
/// undone in a small window, or after a change of scale.
void MakeReadable(jqMap::JQCallout& callout, const jqMap::IJQDeviceTransformation& transform, const RECT& area);
