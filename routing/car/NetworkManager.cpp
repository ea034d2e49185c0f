#include "routing/car/NetworkManager.h"

#include "core/Exceptions.h"
#include "map/engine/geometry/Chains.h"
#include "routing/car/geometry/DirectionGeometry.h"
#include "routing/car/graph/CorridorSearch.h"
#include "routing/car/network/WorkingNetwork.h"

#include <algorithm>

namespace VeskRouting {
namespace {

using namespace jqMap;

constexpr std::size_t kCachedNetworks = 10;
constexpr std::int64_t kLeastHalfSize = 100;
constexpr std::int64_t kLayerWidthsPerHalfSize = 1000;
constexpr std::int64_t kLayerWidthsPerLimit = 10;
/// The squares double, so that the last one reaches at least a quarter of the limit to each side: here 1.5 km.
constexpr std::int64_t kLeastLimit = 600'000;

RoadSide SideOf(tagGeoPoint point, tagGeoPoint nearest, tagGeoPoint heading, int yAxis) {
    const double cross = PointCross(PointSub(nearest, point), heading);
    if (cross == 0)
        return RoadSide::OnTheLine;
    return (cross < 0) == (yAxis == kYAxisUp) ? RoadSide::Right : RoadSide::Left;
}

GeoRect SquareAround(tagGeoPoint centre, std::int64_t halfSize) {
    const tagGeoPoint reach{static_cast<std::int32_t>(halfSize), static_cast<std::int32_t>(halfSize)};
    return {PointSub(centre, reach), PointAdd(centre, reach)};
}

/// Whether no other road begins or ends where the edge does.
bool LeadsToDeadEnd(const INetwork& network, int edge) {
    const NetworkEdge& road = network.GetEdge(edge);
    bool isDeadEnd = true;
    const auto look = [&](int, const NetworkEdge& other) { isDeadEnd &= other.map_oid == road.map_oid; };
    ForEachEdge(network.GetOutputEdges(road.to), look);
    ForEachEdge(network.GetIncomingEdges(road.to), look);
    return isDeadEnd;
}

FeatureEdges EdgeOnSide(FeatureEdges edges, const Projection& place, VeskData::traffic_side trafficSide,
                        const INetwork& network) {
    if (edges.forward == kNoEdge || edges.backward == kNoEdge)
        return edges;
    const FeatureEdges forward{.forward = edges.forward}, backward{.backward = edges.backward};
    // Beyond a dead end the road has no sides, and whoever arrives there is at the point.
    if (place.position == 1 && LeadsToDeadEnd(network, edges.forward))
        return forward;
    if (place.position == 0 && LeadsToDeadEnd(network, edges.backward))
        return backward;
    return place.side == RoadSide::OnTheLine || place.side == static_cast<RoadSide>(trafficSide) ? forward : backward;
}

} // namespace

struct NetworkManager::LinkRequest {
    const INetwork& network;
    tagGeoPoint point;
    bool allowLinks;
    bool priorityMode;
    VeskData::traffic_side trafficSide;
    int yAxis;
    int tag;
};

std::optional<Projection> ProjectPointOnPart(tagGeoPoint point, const GeoComplex& part, int yAxis) {
    const double length = part.GetLength();
    if (length == 0)
        return std::nullopt;
    const GeoChain points = part.GetPoints();
    tagGeoPoint nearest{};
    tagGeoPoint heading{};
    int segment = 0;
    const double distance = DistanceToPolyline(points, point, &nearest, &heading, &segment);
    const double before = ChainLength(points.first(segment)) + PointDistance(points[segment - 1], nearest);
    return Projection{distance, std::min(before / length, 1.0), nearest, SideOf(point, nearest, heading, yAxis)};
}

NetworkManager::NetworkManager(std::shared_ptr<INetworkDataset> dataset, const VeskData::table_set* tables)
    : m_tables(tables), m_dataset(std::move(dataset)), m_networks(kCachedNetworks) {
    if (!m_dataset || !m_tables)
        throw Tesvil::exception("No data");
    m_schema = std::make_shared<NetworkSchema>(*m_tables);
}

NetworkManager::~NetworkManager() = default;

const GeoComplex* NetworkManager::GetEdgeGeometry(int edge) const {
    const NetworkEdge& record = m_schema->Edges().at(edge);
    return m_dataset->GetGeometryPart(record.map_oid, record.component_idx);
}

NetworkPtr NetworkManager::GetNetworkForSettings(const SolveDataPtr& settings) {
    const std::lock_guard lock(m_networkMutex);
    NetworkPtr network = m_networks.Find(settings);
    if (!network) {
        network = CreateWorkingNetwork(m_schema, settings);
        m_networks.Add(network, settings);
    }
    return network;
}

void NetworkManager::Prepare(const SolveDataPtr& settings) {
    const auto [preparation, isNew] = m_preparations.try_emplace({settings->GetMetric(), settings->GetTransportType()});
    if (isNew)
        preparation->second = std::async([=, this] {
            const NetworkPtr network = GetNetworkForSettings(settings);
            FindCorridor(dynamic_cast<const WorkingNetwork&>(*network), {});
        });
}

FeatureEdges NetworkManager::FindFeatureEdges(bool allowLinks, int objectId) const {
    FeatureEdges found;
    for (const int index : m_schema->FeatureEdges().Find(objectId)) {
        const NetworkEdge& edge = m_schema->Edges()[index];
        int& first = edge.direction == kForward ? found.forward : found.backward;
        if (first == kNoEdge && (allowLinks || edge.kind != kLinkEdge))
            first = index;
    }
    return found;
}

LinkedPointPtr NetworkManager::LinkPointToNetwork(const INetwork& network, tagGeoPoint point, bool allowLinks,
                                                  bool priorityMode, VeskData::traffic_side trafficSide, int yAxis,
                                                  int tag) {
    const std::lock_guard lock(m_linkingMutex);
    const LinkRequest request{network, point, allowLinks, priorityMode, trafficSide, yAxis, tag};
    GeoRect extent;
    m_dataset->GetExtent(extent);
    const std::int64_t limit = std::max(kLeastLimit, extent.SpanX() / kLayerWidthsPerLimit);
    for (auto half = std::max(kLeastHalfSize, extent.SpanX() / kLayerWidthsPerHalfSize); 2 * half < limit; half *= 2) {
        if (auto linked = LinkWithin(SquareAround(point, half), request))
            return linked;
    }
    return nullptr;
}

LinkedPointPtr NetworkManager::LinkWithin(const GeoRect& square, const LinkRequest& request) {
    LinkedPointPtr best;
    double bestDistance = 0;
    int objectId = kNoRoad;
    m_dataset->SelectInRect(square);
    while (const GeoObject* road = m_dataset->NextFeature(&objectId)) {
        for (const GeoComplex& part : road->GetParts()) {
            if (part.GetType() != kPartPolyline || !part.Intersects(square))
                continue;
            const auto projection = ProjectPointOnPart(request.point, part, request.yAxis);
            if (!projection || (best && projection->distance >= bestDistance))
                continue;
            if (auto linked = LinkToRoad(objectId, *projection, request)) {
                best = std::move(linked);
                bestDistance = projection->distance;
            }
        }
    }
    return best;
}

LinkedPointPtr NetworkManager::LinkToRoad(int objectId, const Projection& projection,
                                          const LinkRequest& request) const {
    FeatureEdges edges = FindFeatureEdges(request.allowLinks, objectId);
    if (!request.priorityMode)
        edges = EdgeOnSide(edges, projection, request.trafficSide, request.network);
    if (!request.network.IsEdgeUsable(edges.forward) && !request.network.IsEdgeUsable(edges.backward))
        return nullptr;
    return CreateLinkedPoint(objectId, request.priorityMode ? projection.point : request.point, projection.point,
                             projection.position, edges.forward, edges.backward, request.tag);
}

Corridor NetworkManager::FindCorridor(const WorkingNetwork& network, const CorridorTask& task) {
    const std::lock_guard lock(m_searchMutex);
    if (!m_search)
        m_search = std::make_unique<CorridorSearch>(*m_schema);
    return m_search->Find(network, task);
}

GeoComplex EdgeGeometryPart(const NetworkManager& manager, int index, const NetworkEdge& edge) {
    const GeoComplex* line = manager.GetEdgeGeometry(index);
    if (!line)
        return {};
    constexpr double kWhole = kEndOfLine;
    return CutLine(line->GetPoints(), edge.start_geom / kWhole, edge.end_geom / kWhole, edge.direction != kForward);
}

} // namespace VeskRouting
