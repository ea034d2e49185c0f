#pragma once

#include "routing/car/network/NetworkRecords.h"
#include "routing/car/network/SpaceTime.h"

#include <optional>
#include <string>
#include <vector>

namespace VeskData {
class table_set;
}

namespace VeskRouting {

/// Turns the route tables into records, each set on its first request and in the order of the rows. A missing table
/// gives no records. A damaged one throws, and does so again at the next request. There is no lock.
class NetworkTableLoader {
public:
    explicit NetworkTableLoader(const VeskData::table_set& tables) : m_tables(tables) {}

    const std::vector<NetworkEdge>& GetEdges();
    /// The rows of an edge's names. Read anew by each call.
    std::vector<std::uint32_t> ReadRoadNames(int edge) const;
    /// In the order of the edges. There are none in a file without the table of speeds.
    const std::vector<EdgeRestriction>& GetEdgeSpeedLinks();
    /// By row number: the first is a placeholder.
    const std::vector<SpeedRestriction>& GetSpeedRestrictions();
    const std::vector<TurnRestriction>& GetTurnRestrictions();
    const std::vector<DefSpeed>& GetDefaultSpeeds();
    const std::vector<TransportType>& GetTransportTypes();
    /// For each transport type.
    const std::vector<int>& GetMaxSpeeds();
    /// One that cannot be read keeps its place and is never active.
    const std::vector<SpaceTime>& GetTimeTables();
    /// By row number: the first is 0.
    const std::vector<int>& GetRoadClassPriorities();

    /// Why a time table could not be read; each reason is handed out once.
    std::vector<std::string> TakeTimeTableErrors();

private:
    template <class Record>
    using Lazy = std::optional<std::vector<Record>>;
    template <class Record>
    const std::vector<Record>& Once(Lazy<Record>& records, std::vector<Record> (NetworkTableLoader::*load)());

    std::vector<NetworkEdge> BuildNetworkEdges();
    std::vector<EdgeRestriction> LoadEdgeSpeedLinks();
    std::vector<SpeedRestriction> LoadEdgeSpeeds();
    std::vector<TurnRestriction> LoadTurnRestrictions();
    std::vector<DefSpeed> LoadDefaultSpeeds();
    std::vector<TransportType> LoadTransportTypes();
    std::vector<int> FindMaxSpeeds();
    std::vector<SpaceTime> LoadTimeRestrictions();
    std::vector<int> LoadRoadClassPriorities();

    int TimeTableIndex(std::uint32_t row);

    const VeskData::table_set& m_tables;
    Lazy<NetworkEdge> m_edges;
    Lazy<EdgeRestriction> m_edgeSpeedLinks;
    Lazy<SpeedRestriction> m_speedRestrictions;
    Lazy<TurnRestriction> m_turnRestrictions;
    Lazy<DefSpeed> m_defaultSpeeds;
    Lazy<TransportType> m_transportTypes;
    Lazy<int> m_maxSpeeds;
    Lazy<SpaceTime> m_timeTables;
    Lazy<int> m_roadClassPriorities;
    std::vector<std::string> m_timeTableErrors;
};

} // namespace VeskRouting
