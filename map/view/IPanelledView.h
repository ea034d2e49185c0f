#pragma once

#include "map/engine/geometry/GeoRect.h"
#include "platform/Types.h"

#include <vector>

namespace jqMap {

class IJQMapView;

/// A view that knows what lies over its map. For who has to bring something into view.
class IPanelledView {
public:
    /// The places of the panels that show, in client coordinates.
    virtual void SetPanels(std::vector<RECT> places) = 0;
    /// Whether the place lies wholly in the client area, and no panel covers any of it.
    virtual bool IsClear(const RECT& place) const = 0;

protected:
    ~IPanelledView() = default;
};

/// What the window has to show for the rectangle to fill that part of it; the rectangle itself for an empty part.
GeoRect ExtentToFill(const IJQMapView& view, const RECT& part, const GeoRect& rect);

} // namespace jqMap
