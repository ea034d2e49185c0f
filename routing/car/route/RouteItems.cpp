#include "routing/car/geometry/DirectionGeometry.h"
#include "routing/car/route/IRouteItem.h"

namespace VeskRouting {
namespace {

using jqMap::GeoComplex;

template <class Interface, RouteItemKind Kind>
class RouteItemImpl : public Interface {
public:
    const GeoComplex* GetGeometry() const override { return m_geometry.get(); }
    void SetGeometry(const GeoComplex* geometry) override {
        m_geometry = geometry ? std::make_unique<GeoComplex>(*geometry) : nullptr;
    }
    RouteItemKind GetType() const override { return Kind; }
    std::uint32_t GetValue(Metric) const override { return 0; }

protected:
    void PlaceAt(const INetworkLinkedPoint& point) {
        m_geometry = std::make_unique<GeoComplex>(jqMap::kPartPoints, std::vector{point.GetSourcePoint()});
    }

    mutable std::unique_ptr<GeoComplex> m_geometry;
};

template <class Interface, RouteItemKind Kind>
class RoutePoint : public RouteItemImpl<Interface, Kind> {
public:
    explicit RoutePoint(LinkedPointPtr point) : m_point(std::move(point)) {
        if (m_point)
            this->PlaceAt(*m_point);
    }

    LinkedPointPtr GetLinkedPoint() const override { return m_point; }

private:
    LinkedPointPtr m_point;
};

using RouteStop = RoutePoint<IRouteStop, kStopItem>;
using RoutePriority = RoutePoint<IRoutePriority, kPriorityItem>;

class RouteStopUTurn final : public RouteItemImpl<IRouteStopUTurn, kUTurnItem> {
public:
    explicit RouteStopUTurn(const INetworkLinkedPoint& point) { PlaceAt(point); }
};

class RouteSegment final : public RouteItemImpl<IRouteSegment, kSegmentItem> {
public:
    RouteSegment(int objectId, int edge, const GeoComplex* line, Costs costs, EdgeDirection direction,
                 double startPosition, double endPosition, int fromNode, int toNode)
        : m_objectId(objectId), m_startPosition(startPosition), m_endPosition(endPosition), m_costs(costs),
          m_direction(direction), m_line(line ? line->GetPoints() : std::vector<tagGeoPoint>()), m_fromNode(fromNode),
          m_toNode(toNode), m_edge(edge) {}

    const GeoComplex* GetGeometry() const override {
        if (std::exchange(m_isDirty, false))
            RebuildGeometry();
        return m_geometry.get();
    }
    void SetGeometry(const GeoComplex* geometry) override {
        RouteItemImpl::SetGeometry(geometry);
        m_isDirty = false;
    }
    std::uint32_t GetValue(Metric metric) const override { return m_costs[metric]; }

    int GetMapObjectId() const override { return m_objectId; }
    void SetMapObjectId(int objectId) override { m_objectId = objectId; }
    const RoadNameRef& GetNames() const override { return m_names; }
    void SetNames(RoadNameRef names) override { m_names = std::move(names); }
    double GetStartPosition() const override { return m_startPosition; }
    void SetStartPosition(double position) override { MoveEnd(m_startPosition, position); }
    double GetEndPosition() const override { return m_endPosition; }
    void SetEndPosition(double position) override { MoveEnd(m_endPosition, position); }
    EdgeDirection GetDirection() const override { return m_direction; }
    void SetDirection(EdgeDirection direction) override {
        m_direction = direction;
        m_isDirty = true;
    }
    int GetFromNode() const override { return m_fromNode; }
    int GetToNode() const override { return m_toNode; }
    int GetEdgeIndex() const override { return m_edge; }
    std::pair<int, bool> GetAuxPair() const override { return m_auxPair; }
    void SetAuxPair(std::pair<int, bool> pair) override { m_auxPair = pair; }
    int GetAuxValue() const override { return m_auxValue; }
    void SetAuxValue(int value) override { m_auxValue = value; }

private:
    void MoveEnd(double& end, double position) {
        if (std::exchange(end, position) != position)
            m_isDirty = true;
    }

    void RebuildGeometry() const {
        m_geometry.reset();
        if (!m_line.empty())
            m_geometry =
                std::make_unique<GeoComplex>(CutLine(m_line, m_startPosition, m_endPosition, m_direction != kForward));
    }

    int m_objectId;
    RoadNameRef m_names;
    double m_startPosition;
    double m_endPosition;
    Costs m_costs;
    EdgeDirection m_direction;
    std::vector<tagGeoPoint> m_line;
    mutable bool m_isDirty = true;
    int m_fromNode;
    int m_toNode;
    int m_edge;
    std::pair<int, bool> m_auxPair{-1, false};
    int m_auxValue = 0;
};

} // namespace

std::shared_ptr<IRouteSegment> CreateSegment(int objectId, int edge, const GeoComplex* line, Costs costs,
                                             EdgeDirection direction, double startPosition, double endPosition,
                                             int fromNode, int toNode) {
    return std::make_shared<RouteSegment>(objectId, edge, line, costs, direction, startPosition, endPosition, fromNode,
                                          toNode);
}

std::shared_ptr<IRouteStop> CreateRouteStop(LinkedPointPtr point) {
    return std::make_shared<RouteStop>(std::move(point));
}

std::shared_ptr<IRouteStop> CreateRouteStopCopy(const INetworkLinkedPoint& point) {
    return CreateRouteStop(CloneLinkedPoint(point));
}

std::shared_ptr<IRoutePriority> CreatePriorityItem(const INetworkLinkedPoint& point) {
    return std::make_shared<RoutePriority>(CloneLinkedPoint(point));
}

std::shared_ptr<IRouteStopUTurn> CreateUTurnItem(const INetworkLinkedPoint& point) {
    return std::make_shared<RouteStopUTurn>(point);
}

} // namespace VeskRouting
