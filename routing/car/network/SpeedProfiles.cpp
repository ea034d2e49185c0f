#include "routing/car/network/SpeedProfiles.h"

#include "routing/car/network/NetworkSchema.h"

#include <algorithm>
#include <map>

namespace VeskRouting {
namespace {

constexpr int kSpeedWithoutRule = 20;

} // namespace

SpeedProfiles::SpeedProfiles(const NetworkSchema& schema)
    : m_restrictions(schema.SpeedRestrictions()), m_defaults(schema.DefaultSpeeds()) {
    const std::vector<NetworkEdge>& edges = schema.Edges();
    const std::vector<EdgeRestriction>& links = schema.EdgeSpeedLinks();
    std::map<Profile, std::uint32_t> numbers;
    Profile profile;
    auto link = links.begin();
    m_profileOfEdge.reserve(edges.size());
    for (int edge = 0; edge < std::ssize(edges); ++edge) {
        profile.roadClass = edges[edge].road_class;
        profile.restrictions.clear();
        for (; link != links.end() && link->edge == edge; ++link)
            profile.restrictions.push_back(link->speed);
        const auto [entry, isNew] = numbers.try_emplace(profile, m_profiles.size());
        if (isNew)
            m_profiles.push_back(profile);
        m_profileOfEdge.push_back(entry->second);
    }
}

// Calls `visit(speed, timeTable)` in the order of precedence until it returns false. The last speed always holds.
template <class Visitor>
void SpeedProfiles::VisitSpeeds(const Profile& profile, int transportType, Visitor visit) const {
    for (const std::uint32_t row : profile.restrictions) {
        const SpeedRestriction& rule = m_restrictions[row];
        if (CoversTransport(rule.transport, transportType) && !visit(rule.speed, rule.timeTable))
            return;
    }
    const std::pair wanted(profile.roadClass, static_cast<std::uint32_t>(transportType) + 1);
    const auto keyOf = [](const DefSpeed& rule) { return std::pair(rule.road_class, rule.transport); };
    for (auto rule = std::ranges::lower_bound(m_defaults, wanted, {}, keyOf); rule != m_defaults.end(); ++rule) {
        if (rule->road_class != profile.roadClass || !CoversTransport(rule->transport, transportType))
            break;
        if (!visit(rule->speed, rule->timeTable))
            return;
    }
    visit(kSpeedWithoutRule, kAlways);
}

std::vector<int> SpeedProfiles::SpeedsAt(int transportType, const std::vector<bool>& activeTimeTables) const {
    std::vector<int> speeds(m_profiles.size());
    for (std::size_t profile = 0; profile < speeds.size(); ++profile) {
        VisitSpeeds(m_profiles[profile], transportType, [&](int speed, int timeTable) {
            speeds[profile] = speed;
            return !HoldsAt(timeTable, activeTimeTables);
        });
    }
    return speeds;
}

std::vector<int> SpeedProfiles::TopSpeeds(int transportType) const {
    std::vector<int> speeds(m_profiles.size());
    for (std::size_t profile = 0; profile < speeds.size(); ++profile) {
        VisitSpeeds(m_profiles[profile], transportType, [&](int speed, int timeTable) {
            speeds[profile] = std::max(speeds[profile], speed);
            return timeTable != kAlways;
        });
    }
    return speeds;
}

} // namespace VeskRouting
