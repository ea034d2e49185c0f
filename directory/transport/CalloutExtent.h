#pragma once

#include "app/view/actions/ViewMarks.h"
#include "map/engine/geometry/GeoRect.h"

#include <optional>

class BaseViewThreadContext;

/// The extent with a tenth more on each side; nothing for a single point.
std::optional<jqMap::GeoRect> SurroundingsOf(const jqMap::GeoRect& extent);

/// While it lives, the map keeps the surroundings of the extent in sight of a callout that opens, at the wished scale
/// if there is one. For a single point it asks for neither.
class ScopedCalloutExtent {
public:
    ScopedCalloutExtent(BaseViewThreadContext& context, const jqMap::GeoRect& extent,
                        std::optional<int> wishedScale = std::nullopt);
    ScopedCalloutExtent(const ScopedCalloutExtent&) = delete;
    ScopedCalloutExtent& operator=(const ScopedCalloutExtent&) = delete;
    ~ScopedCalloutExtent();

private:
    ViewMarks m_marks;
};
