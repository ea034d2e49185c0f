#include "routing/car/network/WorkingNetwork.h"

#include "core/Exceptions.h"
#include "routing/car/network/NetworkSchema.h"

#include <algorithm>

namespace VeskRouting {

WorkingNetwork::WorkingNetwork(std::shared_ptr<const NetworkSchema> schema, SolveDataPtr solveData)
    : BaseNetwork(std::move(schema)), m_solveData(std::move(solveData)),
      m_transportType(m_solveData->GetTransportType()), m_profiles(Schema().Profiles()),
      m_turnRestrictions(Schema().TurnRestrictions()), m_restrictionsAfter(Schema().RestrictionsAfter()),
      m_classPriorities(Schema().RoadClassPriorities()) {
    for (const SpaceTime& timeTable : Schema().TimeTables())
        m_activeTimeTables.push_back(timeTable.IsActive(m_solveData->GetTime()));
    m_profileSpeeds = m_profiles.SpeedsAt(m_transportType, m_activeTimeTables);
}

int WorkingNetwork::SpeedOf(int edge) const {
    return GetEdge(edge).IsValid() ? m_profileSpeeds[m_profiles.ProfileOf(edge)] : 0;
}

EdgeIteratorPtr WorkingNetwork::GetOutputEdgesAfter(int node, int incomingEdge) const {
    std::vector<int> allowed;
    for (const int edge : Schema().OutgoingEdges().Find(node)) {
        if (IsEdgeUsable(edge) && !IsTurnRestricted(incomingEdge, edge))
            allowed.push_back(edge);
    }
    return IterateOver(std::move(allowed));
}

bool WorkingNetwork::IsEdgeUsable(int edge) const {
    return SpeedOf(edge) != 0;
}

int WorkingNetwork::GetRoadClassPriority(int roadClass) const {
    return roadClass > 0 && roadClass < std::ssize(m_classPriorities) ? m_classPriorities[roadClass] : 0;
}

int WorkingNetwork::GetEdgeCost(int edge, Metric metric) const {
    return static_cast<int>(DrivingCost(GetEdge(edge).measures.length, SpeedOf(edge), metric));
}

bool WorkingNetwork::IsTurnRestricted(int incomingEdge, int outgoingEdge) const {
    return std::ranges::any_of(m_restrictionsAfter.Find(incomingEdge), [&](int index) {
        const TurnRestriction& rule = m_turnRestrictions[index];
        return rule.to == outgoingEdge && CoversTransport(rule.transport, m_transportType) &&
               HoldsAt(rule.timeTable, m_activeTimeTables);
    });
}

NetworkPtr CreateWorkingNetwork(std::shared_ptr<const NetworkSchema> schema, SolveDataPtr solveData) {
    if (!solveData)
        throw Tesvil::exception("Solve data is NULL");
    return std::make_shared<WorkingNetwork>(std::move(schema), std::move(solveData));
}

} // namespace VeskRouting
