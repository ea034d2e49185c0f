#pragma once

#include "map/engine/symbols/buildings/Occlusion.h"

#include <vector>

namespace jqMap {

class GeoObject;

/// Whether the roof or a wall of a raised building is drawn at the place, unless another hides it.
bool IsDrawnAt(const GeoObject& building, tagGeoPoint place, const IJQMapProject& project);

/// Sorts buildings that are drawn at one place: the one that hides the others comes last.
void SortByDepth(std::vector<const GeoObject*>& buildings, const IJQMapProject& project);

/// Raised buildings as they hide each other. It refers to the objects and to the project.
class RaisedBuildings {
public:
    RaisedBuildings(std::vector<const GeoObject*> buildings, const IJQMapProject& project);

    /// Whether another building is what is seen at that place of this one.
    bool IsHidden(const GeoObject& building, tagGeoPoint place) const;

private:
    struct Entry {
        GeoRect box; ///< around ground and roofs
        const GeoObject* building;
    };

    const IJQMapProject& m_project;
    std::vector<Entry> m_entries; ///< from the left
    std::int64_t m_greatestWidth = 0;
};

} // namespace jqMap
