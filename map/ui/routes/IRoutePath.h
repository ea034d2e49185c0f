#pragma once

#include "map/engine/geometry/GeoRect.h"
#include "map/ui/RouteStopList.h"
#include "routing/car/route/IRoutePriorities.h"

#include <memory>
#include <optional>
#include <vector>

namespace jqMap {
class IJQMapLayer;
}

enum class RoutePointKind { Start = 1, Finish = 2, Stop = 4 };

/// The route that the map shows, as the route graphic draws and edits it. For the UI thread.
///
/// An edit with `commit` writes the points into the view's RouteStopList and searches again; without, it is a preview
/// that changes only what is drawn and what the car router has last computed. One that cannot be made answers false or
/// nothing.
class IRoutePath {
public:
    using Points = std::vector<jqMap::tagGeoPoint>;
    /// The place of a via point, by which the user pulls a car route onto a road.
    using PriorityPosition = VeskRouting::PriorityPosition;

    struct Point {
        jqMap::tagGeoPoint place;
        bool selected;
        RoutePointKind kind;
    };

    struct Line {
        Points points;
        bool highlighted = false;
    };

    struct StopFeature {
        jqMap::IJQMapLayer* layer = nullptr;
        std::uint32_t objectId = 0;
    };

    struct LineHit {
        /// What a via point there would get.
        PriorityPosition position;
        jqMap::tagGeoPoint nearest;
    };

    virtual ~IRoutePath() = default;

    virtual int GetPointCount() const = 0;
    /// Nothing for a point that is not set.
    virtual std::optional<Point> GetPoint(int index) const = 0;
    virtual Points GetPriorityPoints(int leg) const = 0;
    /// The stops of public transport along the lines, and the map object at one of them.
    virtual Points GetStopPoints(bool highlighted) const = 0;
    virtual StopFeature GetStopFeature(jqMap::tagGeoPoint point) const = 0;
    /// The highlighted lines come last. An index beyond them gives no points.
    virtual int GetLineCount() const = 0;
    virtual Line GetLine(int index) const = 0;

    virtual bool MovePoint(const RouteStopEntry& to, int index, bool commit) = 0;
    /// Shows again what was found, after the previews of an edit that the user has given up.
    virtual void EndPreviews() = 0;
    /// Writes the points back, and leaves the search to the caller.
    virtual bool RemovePoint(int index) = 0;
    /// Both give the place on the road at which the via point has come to lie.
    virtual std::optional<jqMap::tagGeoPoint> InsertPriority(jqMap::tagGeoPoint point, PriorityPosition position,
                                                             bool commit) = 0;
    virtual std::optional<jqMap::tagGeoPoint> MovePriority(jqMap::tagGeoPoint point, PriorityPosition position,
                                                           bool commit) = 0;
    /// The tolerance is in map units.
    virtual std::optional<LineHit> HitTestLine(jqMap::tagGeoPoint point, double tolerance) const = 0;

    /// After the marks of a car route's directions have changed.
    virtual void InvalidateGeometry() = 0;
    virtual jqMap::GeoRect GetExtent() const = 0;
    virtual bool IsPublicTransport() const = 0;
    /// Replaces the points of the view's RouteStopList. One that has just been moved is stored as given. Never throws.
    virtual void StoreToStopList(const RouteStopEntry& moved = {}) = 0;
};
