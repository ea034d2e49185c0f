#include "routing/car/graph/Landmarks.h"

#include "routing/car/graph/RadixQueue.h"
#include "routing/car/network/NetworkSchema.h"

#include <limits>
#include <numeric>

namespace VeskRouting {
namespace {

constexpr int kLandmarksPerSearch = 2;
constexpr int kProbes = 8;
constexpr std::uint32_t kUnreached = std::numeric_limits<std::uint32_t>::max();
/// Distances stop here. That only makes their differences smaller.
constexpr int kMostUnits = std::numeric_limits<std::int16_t>::max();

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
    FindMainland();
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

// As a rule the first probe lies in it already.
void Landmarks::FindMainland() {
    const std::int64_t count = m_graph.VertexCount();
    for (int probe = 0; probe < kProbes; ++probe) {
        m_nearest = MeasureFrom(static_cast<int>(count * probe / kProbes));
        if (std::ranges::count(m_nearest, kUnreached) < count / 2)
            return;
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

// Each lies as far as possible from those before it, and so they surround the city.
void Landmarks::AddLandmark() {
    const auto remoteness = [](std::uint32_t distance) { return distance == kUnreached ? 0 : distance; };
    const auto source = std::ranges::max_element(m_nearest, {}, remoteness) - m_nearest.begin();
    const std::vector<std::uint32_t> distances = MeasureFrom(static_cast<int>(source));
    if (m_measured == 0)
        m_shift = ShiftToFit(distances);
    for (std::size_t vertex = 0; vertex < distances.size(); ++vertex) {
        m_distances[vertex].groups[m_measured / kLanes][m_measured % kLanes] =
            static_cast<Distance>(std::min<std::uint32_t>(distances[vertex] >> m_shift, kMostUnits));
        m_nearest[vertex] = std::min(m_nearest[vertex], distances[vertex]);
    }
    ++m_measured;
}

void Landmarks::Refine() {
    for (int added = 0; added < kLandmarksPerSearch && m_measured < kCount; ++added)
        AddLandmark();
    if (m_measured == kCount) {
        m_nearest = std::vector<std::uint32_t>();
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
