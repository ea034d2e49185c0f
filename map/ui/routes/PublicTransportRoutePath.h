#pragma once

#include "map/ui/routes/IRoutePath.h"

#include <string>

class City;
class RouteSearchState;
struct PublicTransportRouteGeometry;

/// A way by public transport, or a whole line: its start and finish, and the map's objects for its stretches and stops.
/// Objects that the map lacks are left out.
class PublicTransportRoutePath final : public IRoutePath {
public:
    PublicTransportRoutePath(City& city, RouteSearchState& search);
    ~PublicTransportRoutePath() override;

    /// An object that is added both ways is highlighted.
    void AddRoutePart(int layerId, std::uint32_t objectId, bool highlighted);
    /// The stretches that the table of segments has for a row of "ctr_rt_stop".
    void AddRouteStopSegments(std::uint32_t routeStopId, bool highlighted);
    /// The object of a row of "ctr_st_stop".
    void AddStationStop(std::uint32_t stationStopId, bool highlighted);
    /// All trips of a row of "ctr_route", with their stops.
    void AddRouteLines(std::uint32_t routeId, bool highlighted);
    void ClearParts();

    /// Point 0 is the start and point 1 the finish.
    void SetPoint(int index, jqMap::tagGeoPoint point);
    void ClearPoints() { m_points.clear(); }
    /// 0 selects the start, and any other index nothing.
    void SetActivePoint(int index) { m_isStartActive = index == 0; }

    int GetPointCount() const override { return static_cast<int>(m_points.size()); }
    std::optional<Point> GetPoint(int index) const override;
    Points GetPriorityPoints(int) const override { return {}; }
    Points GetStopPoints(bool highlighted) const override;
    StopFeature GetStopFeature(jqMap::tagGeoPoint point) const override;
    int GetLineCount() const override;
    Line GetLine(int index) const override;

    bool MovePoint(const RouteStopEntry& to, int index, bool commit) override;
    void EndPreviews() override {}
    bool RemovePoint(int index) override;
    std::optional<jqMap::tagGeoPoint> InsertPriority(jqMap::tagGeoPoint, PriorityPosition, bool) override { return {}; }
    std::optional<jqMap::tagGeoPoint> MovePriority(jqMap::tagGeoPoint, PriorityPosition, bool) override { return {}; }
    std::optional<LineHit> HitTestLine(jqMap::tagGeoPoint, double) const override { return {}; }

    void InvalidateGeometry() override;
    jqMap::GeoRect GetExtent() const override;
    bool IsPublicTransport() const override { return true; }
    void StoreToStopList(const RouteStopEntry& moved) override;

private:
    struct RoutePart {
        int layerId;
        std::uint32_t objectId;
        bool highlighted;
    };

    void AddNamedLayerPart(int layerNumber, std::uint32_t objectId, bool highlighted);
    /// Built when it is first read after a change.
    const PublicTransportRouteGeometry& GetGeometry() const;

    City& m_city;
    RouteSearchState& m_search;
    /// The list's, when the path was made.
    std::wstring m_transportType;
    Points m_points;
    bool m_isStartActive = false;
    std::vector<RoutePart> m_parts;
    mutable std::unique_ptr<PublicTransportRouteGeometry> m_geometry;
};

std::shared_ptr<PublicTransportRoutePath> CreatePublicTransportRoutePath(City& city, RouteSearchState& search);
