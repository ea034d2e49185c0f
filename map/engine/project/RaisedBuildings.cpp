#include "map/engine/project/RaisedBuildings.h"

#include "map/engine/geometry/Chains.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"

namespace jqMap {
namespace {

/// As Pseudo3DRenderer draws them.
bool StandsBefore(const GeoObject& a, const GeoObject& b, const IJQMapProject& project) {
    const Block first(a.GetParts(), &project), second(b.GetParts(), &project);
    if (Occludes(first, second, &project))
        return true;
    return a.y1 > b.y1 && !Occludes(second, first, &project);
}

} // namespace

bool IsDrawnAt(const GeoObject& building, tagGeoPoint place, const IJQMapProject& project) {
    // The ground plan then meets the line from the place down to the ground.
    const tagGeoPoint lift = RaisedPoint(project, {0, 0}, Block(building.GetParts(), &project).height);
    return building.Intersects(GeoComplex(kPartPolyline, {place, PointSub(place, lift)}));
}

void SortByDepth(std::vector<const GeoObject*>& buildings, const IJQMapProject& project) {
    // By insertion: three buildings may stand before each other in a circle, which other ways of sorting don't bear.
    for (auto next = buildings.begin(); next != buildings.end(); ++next)
        for (auto place = next; place != buildings.begin() && StandsBefore(**(place - 1), **place, project); --place)
            std::iter_swap(place - 1, place);
}

RaisedBuildings::RaisedBuildings(std::vector<const GeoObject*> buildings, const IJQMapProject& project)
    : m_project(project) {
    m_entries.reserve(buildings.size());
    for (const GeoObject* building : buildings) {
        const GeoRect box = Block(building->GetParts(), &project).box;
        m_entries.push_back({box, building});
        m_greatestWidth = std::max(m_greatestWidth, box.SpanX());
        m_greatestHeight = std::max(m_greatestHeight, box.SpanY());
    }
    for (Entry& entry : m_entries)
        entry.strip = StripAt(entry.box.y1);
    std::ranges::sort(m_entries, {}, PlaceOf);
}

template <class Test>
bool RaisedBuildings::IsAnyAt(GeoChain places, const Test& test) const {
    GeoRect around;
    PointsBoundingRect(places, around);
    for (int strip = StripAt(around.y1) - 1; strip <= StripAt(around.y2); ++strip) {
        auto entry = std::ranges::lower_bound(m_entries, std::pair(strip, around.x1 - m_greatestWidth), {}, PlaceOf);
        for (; entry != m_entries.end() && PlaceOf(*entry) <= std::pair(strip, std::int64_t{around.x2}); ++entry) {
            const auto isDrawnAt = [&](tagGeoPoint place) {
                return entry->box.ContainsPoint(place) && IsDrawnAt(*entry->building, place, m_project);
            };
            if (entry->box.BoundsMeet(around) && std::ranges::any_of(places, isDrawnAt) && test(*entry->building))
                return true;
        }
    }
    return false;
}

bool RaisedBuildings::IsHidden(const GeoObject& building, tagGeoPoint place) const {
    return IsAnyAt({&place, 1}, [&](const GeoObject& other) {
        return &other != &building && StandsBefore(other, building, m_project);
    });
}

bool RaisedBuildings::CoverAny(GeoChain places) const {
    return IsAnyAt(places, [](const GeoObject&) { return true; });
}

} // namespace jqMap
