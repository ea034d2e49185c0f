#pragma once

#include "routing/car/network/BaseNetwork.h"

#include <memory>
#include <vector>

namespace VeskRouting {

class KeyIndex;
class SpeedProfiles;

/// The network under the rules that hold for one set of settings. Making one evaluates the time tables and the speed
/// profiles, and touches no edge. It never changes, so threads may share it.
class WorkingNetwork final : public BaseNetwork {
public:
    WorkingNetwork(std::shared_ptr<const NetworkSchema> schema, SolveDataPtr solveData);

    EdgeIteratorPtr GetOutputEdgesAfter(int node, int incomingEdge) const override;
    bool IsEdgeUsable(int edge) const override;
    int GetRoadClassPriority(int roadClass) const override;
    int GetEdgeCost(int edge, Metric metric) const override;
    SolveDataPtr GetSolveData() const override { return m_solveData; }
    bool IsTurnRestricted(int incomingEdge, int outgoingEdge) const override;

    /// For each of the schema's speed profiles.
    const std::vector<int>& GetProfileSpeeds() const { return m_profileSpeeds; }

private:
    int SpeedOf(int edge) const;

    SolveDataPtr m_solveData;
    int m_transportType;
    const SpeedProfiles& m_profiles;
    const std::vector<TurnRestriction>& m_turnRestrictions;
    const KeyIndex& m_restrictionsAfter;
    const std::vector<int>& m_classPriorities;
    std::vector<bool> m_activeTimeTables;
    std::vector<int> m_profileSpeeds;
};

NetworkPtr CreateWorkingNetwork(std::shared_ptr<const NetworkSchema> schema, SolveDataPtr solveData);

} // namespace VeskRouting
