#include "routing/car/directions/Crossing.h"

#include "routing/car/NetworkManager.h"
#include "routing/car/geometry/DirectionGeometry.h"

#include <algorithm>
#include <set>

namespace VeskRouting::CodeGeneration::Impl {
namespace {

// How much of a road decides its direction.
constexpr double kLeavingSight = 5000;
constexpr double kArrivingSight = 2000;

constexpr std::size_t kRaysOfDividedRoad = 3;

} // namespace

Crossing::Crossing(const INetwork& network, int arrivingEdge, int leavingEdge)
    : m_network(network), m_arrivingEdge(arrivingEdge), m_leavingEdge(leavingEdge) {
    Explore();
    AddEdge(arrivingEdge, true);
    m_inRay = RayOf(network.GetEdge(arrivingEdge).map_oid);
    m_outRay = RayOf(network.GetEdge(leavingEdge).map_oid);
}

// Depth first along the link roads.
void Crossing::Explore() {
    struct Visit {
        int node;
        int over;
    };
    std::vector<Visit> pending{{m_network.GetEdge(m_arrivingEdge).to, m_arrivingEdge}};
    std::set<int> visited;
    while (!pending.empty()) {
        const Visit visit = pending.back();
        pending.pop_back();
        if (!visited.insert(visit.node).second)
            continue;
        const auto waiting = std::ssize(pending);
        const auto meet = [&](int index, const NetworkEdge& edge, bool isEntering) {
            if (index != visit.over && edge.kind == kLinkEdge)
                pending.push_back({isEntering ? edge.from : edge.to, index});
            else if (index != visit.over)
                AddEdge(index, isEntering);
        };
        ForEachEdge(m_network.GetOutputEdges(visit.node), [&](int index, auto& edge) { meet(index, edge, false); });
        ForEachEdge(m_network.GetIncomingEdges(visit.node), [&](int index, auto& edge) { meet(index, edge, true); });
        std::reverse(pending.begin() + waiting, pending.end());
    }
}

std::size_t Crossing::RayOf(int road) {
    const std::size_t ray = std::ranges::find(m_rays, road, &UniqueRay::road_id) - m_rays.begin();
    if (ray == m_rays.size())
        m_rays.push_back({.road_id = road});
    return ray;
}

void Crossing::AddEdge(int index, bool isEntering) {
    const NetworkEdge& edge = m_network.GetEdge(index);
    const std::size_t place = RayOf(edge.map_oid);
    UniqueRay& ray = m_rays[place];
    if (index != ray.in_edge && index != ray.out_edge)
        (isEntering ? ray.in_edge : ray.out_edge) = index;
    ray.class_priority = static_cast<std::uint32_t>(m_network.GetRoadClassPriority(edge.road_class));
}

bool Crossing::MainRoadContinues() const {
    const std::uint32_t priority = InRay().class_priority;
    return OutRay().class_priority == priority && std::ranges::all_of(m_rays, [&](const UniqueRay& ray) {
               return &ray == &InRay() || &ray == &OutRay() || ray.class_priority < priority;
           });
}

bool Crossing::DividedRoadJoin() const {
    if (m_rays.size() != kRaysOfDividedRoad)
        return false;
    const auto find = [this](bool enters, bool leaves) {
        return std::ranges::find_if(m_rays, [&](const UniqueRay& ray) {
            return (ray.in_edge != kNoEdge) == enters && (ray.out_edge != kNoEdge) == leaves;
        });
    };
    const auto twoWay = find(true, true);
    const auto entering = find(true, false);
    const auto leaving = find(false, true);
    if (twoWay == m_rays.end() || entering == m_rays.end() || leaving == m_rays.end())
        return false;
    if (InRay().in_edge == twoWay->in_edge)
        return m_network.IsTurnRestricted(twoWay->in_edge, twoWay->out_edge);
    return m_network.IsTurnRestricted(entering->in_edge, leaving->out_edge);
}

// Away from the junction; 0 for a road without geometry.
int Crossing::AzimuthOf(std::size_t ray, const NetworkManager& manager) const {
    const int leaving = ray == m_inRay ? kNoEdge : ray == m_outRay ? m_leavingEdge : m_rays[ray].out_edge;
    const int arriving = ray == m_inRay ? m_arrivingEdge : m_rays[ray].in_edge;
    const int edge = leaving != kNoEdge ? leaving : arriving;
    const jqMap::GeoComplex line = EdgeGeometryPart(manager, edge, m_network.GetEdge(edge));
    const GeoChain points = line.GetPoints();
    if (points.size() < 2)
        return 0;
    if (leaving != kNoEdge)
        return Azimuth(points.front(), PointAlong(points, kLeavingSight, true));
    return Azimuth(PointAlong(points, kArrivingSight, false), points.back()) + kHalfTurn;
}

Crossing::Angles Crossing::MeasureAngles(const NetworkManager& manager, bool northUp) const {
    const int behind = Bearing(AzimuthOf(m_inRay, manager), northUp);
    Angles angles;
    for (std::size_t ray = 0; ray < m_rays.size(); ++ray) {
        const int bearing = ray == m_inRay ? behind : Bearing(AzimuthOf(ray, manager), northUp);
        const int angle = NormalAngle(bearing - behind + kHalfTurn);
        if (ray == m_outRay)
            angles.out = angle;
        else
            angles.others.push_back(angle);
    }
    return angles;
}

} // namespace VeskRouting::CodeGeneration::Impl
