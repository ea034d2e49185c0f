#pragma once

#include "map/engine/symbols/buildings/Occlusion.h"

#include <cmath>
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
    /// Whether any building is drawn at any of the places, which lie close together.
    bool CoverAny(GeoChain places) const;

private:
    struct Entry {
        GeoRect box; ///< around ground and roofs
        const GeoObject* building;
        int strip = 0; ///< in which the box begins
    };

    static std::pair<int, std::int64_t> PlaceOf(const Entry& entry) { return {entry.strip, entry.box.x1}; }
    /// The map is cut into level strips, of which no box reaches into more than two.
    int StripAt(std::int64_t y) const { return static_cast<int>(std::floor(double(y) / (m_greatestHeight + 1))); }

    /// Whether a building drawn at one of the places passes the test.
    template <class Test>
    bool IsAnyAt(GeoChain places, const Test& test) const;

    const IJQMapProject& m_project;
    std::vector<Entry> m_entries; ///< by PlaceOf
    std::int64_t m_greatestWidth = 0;
    std::int64_t m_greatestHeight = 0;
};

} // namespace jqMap
