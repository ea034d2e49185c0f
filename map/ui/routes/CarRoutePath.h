#pragma once

#include "map/ui/routes/IRoutePath.h"
#include "routing/car/directions/IDrivingDirection.h"

#include <string>

class City;
class RouteSearchState;

/// A route of the view's car router. The items whose indexes are marked in the directions are highlighted.
class CarRoutePath final : public IRoutePath {
public:
    CarRoutePath(City& city, RouteSearchState& search);

    /// Null empties the path.
    void SetDirections(VeskRouting::DirectionsPtr directions);
    const VeskRouting::DirectionsPtr& GetDirections() const { return m_directions; }
    /// Give it the router's own object, so that it sees the via points that are dragged.
    void SetPriorities(VeskRouting::PrioritiesPtr priorities) { m_priorities = std::move(priorities); }

    int GetPointCount() const override { return static_cast<int>(m_entries.size()); }
    std::optional<Point> GetPoint(int index) const override;
    Points GetPriorityPoints(int leg) const override;
    Points GetStopPoints(bool) const override { return {}; }
    StopFeature GetStopFeature(jqMap::tagGeoPoint) const override { return {}; }
    int GetLineCount() const override { return static_cast<int>(m_highlightedLines.size()) + 1; }
    Line GetLine(int index) const override;

    bool MovePoint(const RouteStopEntry& to, int index, bool commit) override;
    void EndPreviews() override;
    bool RemovePoint(int index) override;
    std::optional<jqMap::tagGeoPoint> InsertPriority(jqMap::tagGeoPoint point, PriorityPosition position,
                                                     bool commit) override;
    std::optional<jqMap::tagGeoPoint> MovePriority(jqMap::tagGeoPoint point, PriorityPosition position,
                                                   bool commit) override;
    std::optional<LineHit> HitTestLine(jqMap::tagGeoPoint point, double tolerance) const override;

    void InvalidateGeometry() override;
    jqMap::GeoRect GetExtent() const override { return m_extent; }
    bool IsPublicTransport() const override { return false; }
    void StoreToStopList(const RouteStopEntry& moved) override;

private:
    struct RoutePointEntry {
        /// The item of the directions that begins at the point.
        int itemIndex;
        jqMap::tagGeoPoint point;
        RoutePointKind kind;
        int stopId;
        std::wstring title;
    };

    std::vector<RoutePointEntry> ReadEntries() const;
    /// Those of an edit, which keeps the points and their kinds.
    void TakeDirections(VeskRouting::DirectionsPtr directions);
    std::optional<jqMap::tagGeoPoint> FinishPriorityEdit(const VeskRouting::LinkedPointPtr& linked, bool commit);

    City& m_city;
    RouteSearchState& m_search;
    /// The list's, when the path was last given directions.
    std::wstring m_transportType;
    /// Those of the search, and those that are drawn, which differ during a preview.
    VeskRouting::DirectionsPtr m_foundDirections;
    VeskRouting::DirectionsPtr m_directions;
    VeskRouting::PrioritiesPtr m_priorities;
    std::vector<RoutePointEntry> m_entries;
    Points m_routeLine;
    std::vector<Points> m_highlightedLines;
    jqMap::GeoRect m_extent;
};

std::shared_ptr<CarRoutePath> CreateCarRoutePath(City& city, RouteSearchState& search);
