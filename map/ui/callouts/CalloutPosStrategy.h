#pragma once

#include "map/engine/geometry/GeoRect.h"

class BaseViewThreadContext;

namespace jqMap {
class IJQMapView;
class JQCallout;
} // namespace jqMap

/// What the one who opens a callout wishes the map to show. Scales are denominators; 0 is no wish.
struct CalloutCreationHints {
    /// Drops bounds that contradict each other, or else a wishful scale that lies outside them.
    void Repair();

    int minScale = 0;
    int maxScale = 0;
    int wishfulScale = 0;
    jqMap::GeoRect ensureVisible;
};

/// Finds a new callout a place where it can be read: whole, clear of the map's panels, and off its anchor if there is
/// room for that. Either the callout or the map moves for it, as the option FlyToBoundaryObjects says.
class CalloutPosStrategy {
public:
    CalloutPosStrategy(BaseViewThreadContext& context, jqMap::IJQMapView& view) : m_context(context), m_view(view) {}

    /// One that is placed already stays where it is.
    void Apply(jqMap::JQCallout& callout) const;

    /// From the view's execution context.
    CalloutCreationHints ReadCreationHints() const;
    jqMap::GeoRect ComputeTargetExtent(const CalloutCreationHints& hints) const;

private:
    void PositionCallout(jqMap::JQCallout& callout, const jqMap::GeoRect& current, const jqMap::GeoRect& target) const;
    bool MayFly() const;

    BaseViewThreadContext& m_context;
    jqMap::IJQMapView& m_view;
};
