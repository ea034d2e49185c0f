#include "routing/car/solver/DijkstraWaveSolver.h"

#include "core/Exceptions.h"
#include "routing/car/NetworkManager.h"
#include "routing/car/network/WorkingNetwork.h"
#include "routing/car/solver/WaveFront.h"

#include <cmath>
#include <optional>

namespace VeskRouting {
namespace {

struct Passage {
    int edge;
    bool startUTurn;
    bool endUTurn;
};

/// Whether one can drive in that direction from one point of a road to another without leaving the road.
std::optional<Passage> CanTraverseWithinElement(const LegStates& states, const INetworkLinkedPoint& from,
                                                const INetworkLinkedPoint& to, bool isForward, bool facesForward) {
    const int own = from.GetEdge(isForward);
    const bool startUTurn = own == kNoEdge || isForward != facesForward;
    const bool endUTurn = to.GetEdge(isForward) == kNoEdge;
    const int entered = startUTurn ? states.Opposite(from.GetEdge(!isForward)) : own;
    if (endUTurn ? states.Opposite(entered) != to.GetEdge(!isForward) : startUTurn && entered != to.GetEdge(isForward))
        return std::nullopt;
    const int edge = own != kNoEdge ? own : entered;
    if (!states.Network().IsEdgeUsable(edge))
        return std::nullopt;
    return Passage{edge, startUTurn, endUTurn};
}

StateId SolveWithinElement(LegStates& states, const INetworkLinkedPoint& from, const INetworkLinkedPoint& to,
                           StateId standing) {
    const bool facesForward = states[standing].edge == from.GetEdge(true);
    const double stretch = to.GetPosition() - from.GetPosition();
    std::optional<Passage> passage;
    if (stretch >= 0)
        passage = CanTraverseWithinElement(states, from, to, true, facesForward);
    if (stretch <= 0 && !passage)
        passage = CanTraverseWithinElement(states, from, to, false, facesForward);
    if (!passage)
        return kNoState;
    return states.AddAfter(standing, passage->edge, std::abs(stretch), passage->startUTurn, passage->endUTurn);
}

/// Lets the ways that stay on the road of both points replace arrivals that are no cheaper: one of the same cost has
/// been to the road's end and back.
void TakeShortcuts(LegStates& states, const INetworkLinkedPoint& from, Arrivals standing, const INetworkLinkedPoint& to,
                   Arrivals& arrivals) {
    if (from.GetLinkId() != to.GetLinkId())
        return;
    Arrivals shortcuts;
    for (const StateId start : {standing.forward, standing.backward}) {
        const StateId shortcut = start == kNoState ? kNoState : SolveWithinElement(states, from, to, start);
        if (shortcut != kNoState)
            states.KeepCheaper(shortcuts.Facing(states[shortcut].direction == kForward), shortcut);
    }
    states.KeepCheaper(shortcuts.forward, arrivals.forward);
    states.KeepCheaper(shortcuts.backward, arrivals.backward);
    arrivals = shortcuts;
}

Arrivals StandAtStart(LegStates& states, const INetworkLinkedPoint& start) {
    Arrivals standing;
    for (const EdgeDirection direction : {kForward, kBackward}) {
        if (const int edge = start.GetEdge(direction == kForward); edge != kNoEdge)
            standing.Facing(direction == kForward) =
                states.Add({.edge = edge, .direction = direction, .isPoint = true});
    }
    return standing;
}

Arrivals StandAfter(LegStates& states, Arrivals arrivals) {
    for (const EdgeDirection direction : {kForward, kBackward}) {
        if (StateId& state = arrivals.Facing(direction == kForward); state != kNoState) {
            state = states.Add({.costs = states[state].costs,
                                .edge = states[state].edge,
                                .parent = state,
                                .direction = direction,
                                .isPoint = true});
        }
    }
    return arrivals;
}

/// Whether the way on from a via point depends on the side from which it is reached. Turning round there is free.
bool DirectionMatters(const LegStates& states, const INetworkLinkedPoint& via) {
    const int forward = via.GetEdge(true);
    const int backward = via.GetEdge(false);
    if (forward == kNoEdge || backward == kNoEdge)
        return false;
    return states.Opposite(forward) != backward || states.Opposite(backward) != forward;
}

} // namespace

RoutePtr DijkstraWaveSolver::Solve(const LinkedPoints& points, const IRoutePriorities* priorities,
                                   const ContinueCheck& mayContinue) {
    if (points.empty())
        return nullptr;
    RoutePtr route = CreateRoute();
    route->AddItem(CreateRouteStop(points.front()));
    for (std::size_t leg = 0; leg + 1 < points.size(); ++leg) {
        const LinkedPoints vias = priorities ? priorities->GetPriorities(leg) : LinkedPoints();
        if (!SolveLeg(points[leg], points[leg + 1], vias, *route, mayContinue))
            return nullptr;
        route->AddItem(CreateRouteStop(points[leg + 1]));
    }
    return route;
}

bool DijkstraWaveSolver::SolveLeg(const LinkedPointPtr& start, const LinkedPointPtr& end, const LinkedPoints& vias,
                                  IRoute& route, const ContinueCheck& mayContinue) {
    if (!m_network)
        throw Tesvil::exception("Network is NULL ");
    if (!m_network->GetSolveData())
        throw Tesvil::exception("Solve data is NULL");
    LinkedPoints points{start};
    points.insert(points.end(), vias.begin(), vias.end());
    points.push_back(end);

    LegStates states(*m_network, m_network->GetSolveData()->GetMetric());
    Arrivals standing = StandAtStart(states, *start);
    for (std::size_t next = 1; next < points.size(); ++next) {
        const INetworkLinkedPoint& from = *points[next - 1];
        const INetworkLinkedPoint& to = *points[next];
        Arrivals arrivals = RunWave(states, from, standing, to, next + 1 == points.size(), mayContinue);
        TakeShortcuts(states, from, standing, to, arrivals);
        if (arrivals.IsEmpty())
            return false;
        standing = StandAfter(states, arrivals);
    }
    AssembleLeg(states, standing, points, route);
    return true;
}

Arrivals DijkstraWaveSolver::RunWave(LegStates& states, const INetworkLinkedPoint& from, Arrivals standing,
                                     const INetworkLinkedPoint& to, bool isLast, const ContinueCheck& mayContinue) {
    WaveDestination destination(states, to, m_manager.GetSchema()->FeatureEdges().Find(to.GetLinkId()));
    WaveFront front(states, destination);
    for (const StateId state : {standing.forward, standing.backward}) {
        if (state != kNoState)
            front.Seed(from, state);
    }
    const CorridorTask task{front.GetStarts(), destination.GetGoals(), !isLast && DirectionMatters(states, to),
                            mayContinue};
    front.Confine(m_manager.FindCorridor(dynamic_cast<const WorkingNetwork&>(*m_network), task));
    while (front.Step()) {
    }
    return destination.GetArrivals();
}

// Follows the states from the end of the leg back to its start.
void DijkstraWaveSolver::AssembleLeg(const LegStates& states, Arrivals arrivals, const LinkedPoints& points,
                                     IRoute& route) const {
    StateId state = arrivals.backward;
    states.KeepCheaper(state, arrivals.forward);
    std::vector<RouteItemPtr> items;
    auto point = points.rbegin();
    const INetworkLinkedPoint* endPoint = nullptr;
    for (; states[state].parent != kNoState; state = states[state].parent) {
        const NetworkNode& previous = states[states[state].parent];
        if (states[state].isPoint) {
            if (point != points.rbegin())
                items.push_back(CreatePriorityItem(**point));
            if (previous.endUTurn)
                items.push_back(CreateUTurnItem(**point));
            endPoint = point++->get();
            continue;
        }
        const INetworkLinkedPoint* startPoint = previous.isPoint ? point->get() : nullptr;
        items.push_back(MakeSegment(states, state, startPoint, std::exchange(endPoint, nullptr)));
        if (states[state].startUTurn)
            items.push_back(CreateUTurnItem(**point));
    }
    for (auto item = items.rbegin(); item != items.rend(); ++item)
        route.AddItem(std::move(*item));
}

RouteItemPtr DijkstraWaveSolver::MakeSegment(const LegStates& states, StateId state,
                                             const INetworkLinkedPoint* startPoint,
                                             const INetworkLinkedPoint* endPoint) const {
    const NetworkNode& current = states[state];
    const NetworkEdge& edge = m_network->GetEdge(current.edge);
    const INetworkLinkedPoint* lower = current.direction == kForward ? startPoint : endPoint;
    const INetworkLinkedPoint* upper = current.direction == kForward ? endPoint : startPoint;
    auto segment =
        CreateSegment(edge.map_oid, current.edge, m_manager.GetEdgeGeometry(current.edge),
                      current.costs - states[current.parent].costs, current.direction, lower ? lower->GetPosition() : 0,
                      upper ? upper->GetPosition() : 1, startPoint ? kNoNode : edge.from, endPoint ? kNoNode : edge.to);
    segment->SetNames({edge.street, m_manager.GetSchema()->RoadNamesOf(current.edge)});
    return segment;
}

} // namespace VeskRouting
