#pragma once

#include "map/engine/geometry/GeoComplex.h"
#include "routing/car/network/INetworkLinkedPoint.h"

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace VeskRouting {

enum RouteItemKind : int { kNoItem = 0, kStopItem = 1, kPriorityItem = 8, kSegmentItem = 16, kUTurnItem = 32 };

/// What a road is called: a row of the streets, rows of the road names, both or neither.
struct RoadNameRef {
    int street = 0;
    std::vector<std::uint32_t> road_names;

    bool IsNamed() const { return street != 0 || !road_names.empty(); }
    bool operator==(const RoadNameRef&) const = default;
};

class IRouteItem {
public:
    virtual ~IRouteItem() = default;

    /// Belongs to the item, and is good until the item changes. May be null.
    virtual const jqMap::GeoComplex* GetGeometry() const = 0;
    /// Stores a copy.
    virtual void SetGeometry(const jqMap::GeoComplex* geometry) = 0;
    virtual RouteItemKind GetType() const = 0;
    /// Only segments cost anything.
    virtual std::uint32_t GetValue(Metric metric) const = 0;
};

using RouteItemPtr = std::shared_ptr<IRouteItem>;

class IRoutePoint : public IRouteItem {
public:
    virtual LinkedPointPtr GetLinkedPoint() const = 0;
};

/// The start, the finish or a point in between at which the trip stops.
class IRouteStop : public IRoutePoint {};
/// A via point.
class IRoutePriority : public IRoutePoint {};
/// The vehicle turns round in the middle of a road, at a stop or a via point.
class IRouteStopUTurn : public IRouteItem {};

/// An edge, or the part of it that is driven. Its geometry runs in the direction of travel.
class IRouteSegment : public IRouteItem {
public:
    virtual int GetMapObjectId() const = 0;
    virtual void SetMapObjectId(int objectId) = 0;
    virtual const RoadNameRef& GetNames() const = 0;
    virtual void SetNames(RoadNameRef names) = 0;
    /// Fractions of the road's line. The solver puts the lower one first, whichever way the segment is driven.
    virtual double GetStartPosition() const = 0;
    virtual void SetStartPosition(double position) = 0;
    virtual double GetEndPosition() const = 0;
    virtual void SetEndPosition(double position) = 0;
    virtual EdgeDirection GetDirection() const = 0;
    virtual void SetDirection(EdgeDirection direction) = 0;
    /// kNoNode where the segment starts or ends at a stop or a via point.
    virtual int GetFromNode() const = 0;
    virtual int GetToNode() const = 0;
    virtual int GetEdgeIndex() const = 0;

    /// For the users of the route; the router leaves them alone.
    virtual std::pair<int, bool> GetAuxPair() const = 0;
    virtual void SetAuxPair(std::pair<int, bool> pair) = 0;
    virtual int GetAuxValue() const = 0;
    virtual void SetAuxValue(int value) = 0;
};

/// Copies the road's whole line, which may be null.
std::shared_ptr<IRouteSegment> CreateSegment(int objectId, int edge, const jqMap::GeoComplex* line, Costs costs,
                                             EdgeDirection direction, double startPosition, double endPosition,
                                             int fromNode, int toNode);
/// Shares the point. The others keep nothing of the caller's.
std::shared_ptr<IRouteStop> CreateRouteStop(LinkedPointPtr point);
std::shared_ptr<IRouteStop> CreateRouteStopCopy(const INetworkLinkedPoint& point);
std::shared_ptr<IRoutePriority> CreatePriorityItem(const INetworkLinkedPoint& point);
std::shared_ptr<IRouteStopUTurn> CreateUTurnItem(const INetworkLinkedPoint& point);

} // namespace VeskRouting
