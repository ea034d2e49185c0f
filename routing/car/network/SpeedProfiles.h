#pragma once

#include "routing/car/network/NetworkRecords.h"

#include <cstdint>
#include <vector>

namespace VeskRouting {

class NetworkSchema;

/// Edges of one class with the same speed restrictions share a profile. A city has few of them, so finding the speeds
/// for a departure time costs nothing that grows with the network.
class SpeedProfiles {
public:
    /// The schema must outlive this.
    explicit SpeedProfiles(const NetworkSchema& schema);

    std::uint32_t ProfileOf(int edge) const { return m_profileOfEdge[edge]; }

    /// For each profile, its speed while just those time tables are active. 0 closes its edges.
    std::vector<int> SpeedsAt(int transportType, const std::vector<bool>& activeTimeTables) const;
    /// For each profile, a speed that it exceeds at no time.
    std::vector<int> TopSpeeds(int transportType) const;

private:
    struct Profile {
        int roadClass = 0;
        std::vector<std::uint32_t> restrictions;
        auto operator<=>(const Profile&) const = default;
    };

    template <class Visitor>
    void VisitSpeeds(const Profile& profile, int transportType, Visitor visit) const;

    const std::vector<SpeedRestriction>& m_restrictions;
    const std::vector<DefSpeed>& m_defaults;
    std::vector<Profile> m_profiles;
    std::vector<std::uint32_t> m_profileOfEdge;
};

/// Whether a rule with that time table holds. One whose time table is missing never does.
inline bool HoldsAt(int timeTable, const std::vector<bool>& activeTimeTables) {
    return timeTable < 0 || (timeTable < std::ssize(activeTimeTables) && activeTimeTables[timeTable]);
}

} // namespace VeskRouting
