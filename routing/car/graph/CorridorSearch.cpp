#include "routing/car/graph/CorridorSearch.h"

#include "routing/car/network/NetworkSchema.h"
#include "routing/car/network/WorkingNetwork.h"

#include <algorithm>
#include <limits>

namespace VeskRouting {
namespace {

constexpr int kCostBits = std::numeric_limits<std::uint32_t>::digits;
/// A way that costs more is no way.
constexpr std::uint64_t kMostCost = std::numeric_limits<std::uint32_t>::max();
constexpr std::uint64_t kUnreached = kMostCost + 1;
constexpr std::uint32_t kUnusedStamp = std::numeric_limits<std::uint32_t>::max();

} // namespace

/// One search.
class CorridorSearch::Run {
public:
    Run(CorridorSearch& owner, const WorkingNetwork& network, const CorridorTask& task, const Landmarks& landmarks)
        : m_owner(owner), m_network(network), m_task(task), m_landmarks(landmarks),
          m_target(landmarks.TargetOf(task.goals)), m_links(owner.m_graph.Links().data()),
          m_speeds(network.GetProfileSpeeds().data()), m_labels(owner.m_labels.data()),
          m_stamp(std::uint64_t{owner.m_stamp} << kCostBits), m_metric(network.GetSolveData()->GetMetric()),
          m_goalRoad(m_links[task.goals.front().edge].road) {}

    void Search();
    Corridor Trace();

private:
    using Link = RoadGraph::Link;

    bool MayContinue() const { return !m_task.mayContinue || m_task.mayContinue(); }
    bool MayLeadToGoal(const Terminal& start) const;
    bool MayTurn(int from, int to) const;
    std::uint32_t CostOf(const Link& link) const;
    std::uint64_t CostAtStartOf(int edge) const { return std::min(m_labels[edge] - m_stamp, kUnreached); }
    std::uint64_t CostAtEndOf(int edge) const;
    void Expand(State state);
    void UpdateLimit();

    CorridorSearch& m_owner;
    const WorkingNetwork& m_network;
    const CorridorTask& m_task;
    const Landmarks& m_landmarks;
    const Landmarks::Target m_target;
    const Link* const m_links;
    const int* const m_speeds;
    std::uint64_t* const m_labels;
    const std::uint64_t m_stamp;
    const Metric m_metric;
    const int m_goalRoad;
    /// Nothing that costs more is of interest.
    std::uint64_t m_limit = kMostCost;
};

bool CorridorSearch::Run::MayLeadToGoal(const Terminal& start) const {
    const RoadGraph& graph = m_owner.m_graph;
    const int head = m_links[start.edge].head;
    return head != RoadGraph::kNoVertex && std::ranges::any_of(m_task.goals, [&](const Terminal& goal) {
               return graph.IslandOf(graph.TailOf(goal.edge)) == graph.IslandOf(head);
           });
}

inline bool CorridorSearch::Run::MayTurn(int from, int to) const {
    const Link& link = m_links[from];
    return to != link.bannedNext && !(link.hasTurnRules && m_network.IsTurnRestricted(from, to));
}

inline std::uint32_t CorridorSearch::Run::CostOf(const Link& link) const {
    return DrivingCost(link.length, m_speeds[link.speedProfile], m_metric);
}

std::uint64_t CorridorSearch::Run::CostAtEndOf(int edge) const {
    std::uint64_t cost = CostAtStartOf(edge);
    if (cost != kUnreached)
        cost += CostOf(m_links[edge]);
    for (const Terminal& start : m_task.starts) {
        if (start.edge == edge)
            cost = std::min<std::uint64_t>(cost, start.cost);
    }
    return cost;
}

void CorridorSearch::Run::UpdateLimit() {
    std::uint64_t cheapest = kMostCost;
    std::uint64_t dearest = 0;
    for (const Terminal& goal : m_task.goals) {
        const std::uint64_t cost = std::min(CostAtStartOf(goal.edge) + goal.cost, kMostCost);
        cheapest = std::min(cheapest, cost);
        dearest = std::max(dearest, cost);
    }
    m_limit = m_task.needsEveryGoal ? dearest : cheapest;
}

inline void CorridorSearch::Run::Expand(State state) {
    const std::uint64_t label = m_stamp | state.cost;
    const int end = m_links[state.edge].nextEnd;
    for (int edge = m_links[state.edge].nextBegin; edge < end; ++edge) {
        const Link& link = m_links[edge];
        if (label >= m_labels[edge] || m_speeds[link.speedProfile] == 0 || !MayTurn(state.edge, edge))
            continue;
        m_labels[edge] = label;
        if (link.road == m_goalRoad)
            UpdateLimit();
        if (link.head == RoadGraph::kNoVertex)
            continue;
        const std::uint64_t cost = std::uint64_t{state.cost} + CostOf(link);
        const std::uint64_t total = cost + m_landmarks.Estimate(link.head, m_target);
        if (total > m_limit)
            continue;
        // The search waits for memory more than for anything else.
        __builtin_prefetch(&m_links[link.nextBegin]);
        __builtin_prefetch(&m_labels[link.nextBegin]);
        m_owner.m_queue.Push(static_cast<std::uint32_t>(total >> m_landmarks.Shift()),
                             {edge, static_cast<std::uint32_t>(cost)});
    }
}

// The queue is only roughly in order, so an edge may be improved and expanded again. Everything that can still match
// the limit is expanded: ways of equal cost are wanted too.
void CorridorSearch::Run::Search() {
    RadixQueue<State>& queue = m_owner.m_queue;
    queue.Clear();
    for (const Terminal& start : m_task.starts) {
        if (MayLeadToGoal(start))
            queue.Push(0, {start.edge, start.cost});
    }
    while (!queue.IsEmpty() && MayContinue()) {
        const State state = queue.Pop();
        if (queue.LastKey() > m_limit >> m_landmarks.Shift())
            return;
        Expand(state);
    }
}

Corridor CorridorSearch::Run::Trace() {
    std::vector<int> pending;
    const auto visit = [&](int edge) {
        if (CostAtStartOf(edge) != kUnreached &&
            std::exchange(m_owner.m_traced[edge], m_owner.m_stamp) != m_owner.m_stamp)
            pending.push_back(edge);
    };
    for (const Terminal& goal : m_task.goals) {
        if (CostAtStartOf(goal.edge) + goal.cost <= m_limit)
            visit(goal.edge);
    }

    Corridor corridor;
    const NetworkSchema& schema = m_owner.m_schema;
    while (!pending.empty()) {
        const int edge = pending.back();
        pending.pop_back();
        for (const int before : schema.IncomingEdges().Find(schema.Edges()[edge].from)) {
            if (CostAtEndOf(before) > CostAtStartOf(edge) || !MayTurn(before, edge))
                continue;
            corridor.push_back({before, edge});
            // A start that was also reached by a detour adds nothing behind it.
            if (CostAtStartOf(before) + CostOf(m_links[before]) <= CostAtStartOf(edge))
                visit(before);
        }
    }
    std::ranges::sort(corridor);
    return corridor;
}

CorridorSearch::CorridorSearch(const NetworkSchema& schema) : m_schema(schema), m_graph(schema) {}

Corridor CorridorSearch::Find(const WorkingNetwork& network, const CorridorTask& task) {
    const Metric metric = network.GetSolveData()->GetMetric();
    const int transportType = network.GetSolveData()->GetTransportType();
    Landmarks& landmarks =
        m_landmarks.try_emplace({metric, transportType}, m_graph, m_schema, metric, transportType).first->second;
    if (task.goals.empty())
        return {};
    landmarks.Refine();

    if (m_stamp == 0) {
        m_stamp = kUnusedStamp;
        m_labels.assign(m_graph.Links().size(), std::uint64_t{kUnusedStamp} << kCostBits);
        m_traced.assign(m_graph.Links().size(), kUnusedStamp);
    }
    --m_stamp;

    Run run(*this, network, task, landmarks);
    run.Search();
    return run.Trace();
}

} // namespace VeskRouting
