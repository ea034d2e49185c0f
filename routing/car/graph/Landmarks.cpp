#include "routing/car/graph/Landmarks.h"

#include "routing/car/graph/RadixQueue.h"
#include "routing/car/network/NetworkSchema.h"

#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>

namespace VeskRouting {
namespace {

constexpr int kLandmarksPerSearch = 4;
constexpr std::uint32_t kUnreached = std::numeric_limits<std::uint32_t>::max();
/// Distances stop here. That only makes their differences smaller.
constexpr int kMostUnits = std::numeric_limits<std::int16_t>::max();

int LargestIsland(const RoadGraph& graph) {
    std::vector<int> sizes(graph.VertexCount());
    for (int vertex = 0; vertex < graph.VertexCount(); ++vertex)
        ++sizes[graph.IslandOf(vertex)];
    return static_cast<int>(std::ranges::max_element(sizes) - sizes.begin());
}

struct Place {
    int vertex;
    tagGeoPoint point;
};

std::vector<Place> PlacesOnMainland(const RoadGraph& graph, const std::vector<NetworkEdge>& edges) {
    const int mainland = LargestIsland(graph);
    std::vector<bool> isListed(graph.VertexCount());
    std::vector<Place> places;
    for (std::size_t edge = 0; edge < edges.size(); ++edge) {
        const int vertex = graph.Links()[edge].head;
        if (vertex == RoadGraph::kNoVertex || isListed[vertex] || graph.IslandOf(vertex) != mainland)
            continue;
        isListed[vertex] = true;
        places.push_back({vertex, edges[edge].end_point});
    }
    return places;
}

tagGeoPoint CentreOf(const std::vector<Place>& places) {
    double x = 0;
    double y = 0;
    for (const Place& place : places) {
        x += place.point.x;
        y += place.point.y;
    }
    return {jqMap::ToCoordinate(x / places.size()), jqMap::ToCoordinate(y / places.size())};
}

/// With room for landmarks that lie half as far again from the other end of the city.
int ShiftToFit(const std::vector<std::uint32_t>& distances) {
    std::uint64_t farthest = 0;
    for (const std::uint32_t distance : distances)
        farthest = std::max<std::uint64_t>(farthest, distance == kUnreached ? 0 : distance);
    return static_cast<int>(std::bit_width((farthest + farthest / 2) / kMostUnits));
}

} // namespace

Landmarks::Landmarks(const RoadGraph& graph, const NetworkSchema& schema, Metric metric, int transportType)
    : m_graph(graph), m_distances(graph.VertexCount()) {
    BuildArcs(schema, metric, transportType);
    ChooseVertices(schema);
}

void Landmarks::BuildArcs(const NetworkSchema& schema, Metric metric, int transportType) {
    const std::vector<int> speeds = schema.Profiles().TopSpeeds(transportType);
    const std::vector<RoadGraph::Link>& links = m_graph.Links();
    const auto forEachArc = [&](auto visit) {
        for (int edge = 0; edge < std::ssize(links); ++edge) {
            const RoadGraph::Link& link = links[edge];
            if (link.head == RoadGraph::kNoVertex || speeds[link.speedProfile] == 0)
                continue;
            const std::uint32_t cost = DrivingCost(link.length, speeds[link.speedProfile], metric);
            visit(m_graph.TailOf(edge), Arc{link.head, cost});
            const bool hasTwin = std::any_of(&links[link.nextBegin], links.data() + link.nextEnd, [&](auto& back) {
                return back.head == m_graph.TailOf(edge) && back.length == link.length &&
                       back.speedProfile == link.speedProfile;
            });
            if (!hasTwin)
                visit(link.head, Arc{m_graph.TailOf(edge), cost});
        }
    };
    m_firstArcs.assign(m_graph.VertexCount() + 1, 0);
    forEachArc([&](int from, Arc) { ++m_firstArcs[from]; });
    std::partial_sum(m_firstArcs.begin(), m_firstArcs.end(), m_firstArcs.begin());
    m_arcs.resize(m_firstArcs.back());
    forEachArc([&](int from, Arc arc) { m_arcs[--m_firstArcs[from]] = arc; });
}

// The outermost vertex of each sector of the city, in an order that surrounds it evenly from the first search on.
void Landmarks::ChooseVertices(const NetworkSchema& schema) {
    const std::vector<Place> places = PlacesOnMainland(m_graph, schema.Edges());
    if (places.empty())
        return;
    const tagGeoPoint centre = CentreOf(places);
    std::array<const Place*, kCount> outermost{};
    for (const Place& place : places) {
        const tagGeoPoint offset = jqMap::PointSub(place.point, centre);
        const double turns = std::atan2(offset.y, offset.x) / (2 * std::numbers::pi) + 1;
        const Place*& best = outermost[static_cast<int>(turns * kCount) % kCount];
        if (!best || PointDistanceSquared(place.point, centre) > PointDistanceSquared(best->point, centre))
            best = &place;
    }
    constexpr int kStride = kCount / kLandmarksPerSearch;
    for (const int first : {4, 0, 2, 6, 1, 5, 3, 7}) {
        for (int sector = first; sector < kCount; sector += kStride) {
            if (outermost[sector])
                m_vertices.push_back(outermost[sector]->vertex);
        }
    }
}

std::vector<std::uint32_t> Landmarks::MeasureFrom(int source) const {
    std::vector<std::uint32_t> distances(m_graph.VertexCount(), kUnreached);
    RadixQueue<int> queue;
    distances[source] = 0;
    queue.Push(0, source);
    while (!queue.IsEmpty()) {
        const int vertex = queue.Pop();
        for (std::uint32_t index = m_firstArcs[vertex]; index < m_firstArcs[vertex + 1]; ++index) {
            const Arc arc = m_arcs[index];
            const std::uint64_t distance = std::uint64_t{distances[vertex]} + arc.cost;
            if (distance >= distances[arc.to])
                continue;
            distances[arc.to] = static_cast<std::uint32_t>(distance);
            queue.Push(distances[arc.to] >> m_shift, arc.to);
        }
    }
    return distances;
}

void Landmarks::AddLandmark() {
    const std::vector<std::uint32_t> distances = MeasureFrom(m_vertices[m_measured]);
    if (m_measured == 0)
        m_shift = ShiftToFit(distances);
    for (std::size_t vertex = 0; vertex < distances.size(); ++vertex) {
        m_distances[vertex].groups[m_measured / kLanes][m_measured % kLanes] =
            static_cast<Distance>(std::min<std::uint32_t>(distances[vertex] >> m_shift, kMostUnits));
    }
    ++m_measured;
}

void Landmarks::Refine() {
    for (int added = 0; added < kLandmarksPerSearch && m_measured < std::ssize(m_vertices); ++added)
        AddLandmark();
    if (m_measured == std::ssize(m_vertices)) {
        m_firstArcs = std::vector<std::uint32_t>();
        m_arcs = std::vector<Arc>();
    }
}

Landmarks::Target Landmarks::TargetOf(const std::vector<Terminal>& goals) const {
    Target target;
    for (int landmark = 0; landmark < kCount; ++landmark) {
        const int group = landmark / kLanes;
        const int lane = landmark % kLanes;
        std::int64_t nearest = kMostUnits;
        std::int64_t farthest = 0;
        for (const Terminal& goal : goals) {
            const std::int64_t toEdge = m_distances[m_graph.TailOf(goal.edge)].groups[group][lane];
            nearest = std::min(nearest, toEdge + (goal.cost >> m_shift));
            farthest = std::max(farthest, toEdge - (goal.cost >> m_shift));
        }
        target.nearest.groups[group][lane] = static_cast<Distance>(nearest);
        target.farthest.groups[group][lane] = static_cast<Distance>(farthest);
    }
    return target;
}

} // namespace VeskRouting
