#pragma once

#include "routing/car/network/KeyIndex.h"
#include "routing/car/network/NetworkTableLoader.h"
#include "routing/car/network/SpeedProfiles.h"

#include <optional>
#include <string>
#include <vector>

namespace VeskRouting {

/// The road network of one city. Each item is loaded on its first request, which throws when its table is damaged,
/// and never changes afterwards. There is no lock: one thread loads an item before others use it.
class NetworkSchema {
public:
    /// Reads the transport types only. The tables must outlive the schema.
    explicit NetworkSchema(const VeskData::table_set& tables);
    NetworkSchema(const NetworkSchema&) = delete;
    NetworkSchema& operator=(const NetworkSchema&) = delete;

    const std::vector<NetworkEdge>& Edges() const { return m_loader.GetEdges(); }
    std::vector<std::uint32_t> RoadNamesOf(int edge) const { return m_loader.ReadRoadNames(edge); }
    const std::vector<SpeedRestriction>& SpeedRestrictions() const { return m_loader.GetSpeedRestrictions(); }
    const std::vector<EdgeRestriction>& EdgeSpeedLinks() const { return m_loader.GetEdgeSpeedLinks(); }
    const std::vector<TurnRestriction>& TurnRestrictions() const { return m_loader.GetTurnRestrictions(); }
    const std::vector<DefSpeed>& DefaultSpeeds() const { return m_loader.GetDefaultSpeeds(); }
    const std::vector<SpaceTime>& TimeTables() const { return m_loader.GetTimeTables(); }
    const std::vector<int>& RoadClassPriorities() const { return m_loader.GetRoadClassPriorities(); }
    std::vector<std::string> TakeTimeTableErrors() { return m_loader.TakeTimeTableErrors(); }

    /// Loads all that follows, by several cores. From then on threads can share it.
    void LoadIndexes() const;
    /// The edges by the node where they start, by the node where they end, and by their object on the map.
    const KeyIndex& OutgoingEdges() const;
    const KeyIndex& IncomingEdges() const;
    const KeyIndex& FeatureEdges() const;
    /// The turn restrictions by the edge that is left.
    const KeyIndex& RestrictionsAfter() const;
    const SpeedProfiles& Profiles() const;

    int TransportTypeCount() const;
    /// Empty for an index out of range.
    std::wstring TransportTypeCode(int index) const;
    /// The first type with exactly this code, or kNoTransportType.
    int FindTransportType(const wchar_t* code) const;
    /// 0 for an index out of range.
    int MaxSpeed(int index) const;

private:
    mutable NetworkTableLoader m_loader;
    const std::vector<TransportType>& m_transportTypes;
    mutable std::optional<KeyIndex> m_outgoingEdges;
    mutable std::optional<KeyIndex> m_incomingEdges;
    mutable std::optional<KeyIndex> m_featureEdges;
    mutable std::optional<KeyIndex> m_restrictionsAfter;
    mutable std::optional<SpeedProfiles> m_profiles;
};

} // namespace VeskRouting
