#include "routing/car/route/IRoutePriorities.h"

#include <algorithm>
#include <stdexcept>

namespace VeskRouting {
namespace {

class RoutePriorities final : public IRoutePriorities {
public:
    void InsertPriority(PriorityPosition position, LinkedPointPtr point) override {
        LinkedPoints& points = m_legs.at(position.leg).points;
        CheckIndex(position.index, points.size() + 1);
        points.insert(points.begin() + position.index, std::move(point));
    }

    void SetPriority(PriorityPosition position, LinkedPointPtr point) override {
        m_legs.at(position.leg).points.at(position.index) = std::move(point);
    }

    void RemovePriority(PriorityPosition position) override {
        LinkedPoints& points = m_legs.at(position.leg).points;
        CheckIndex(position.index, points.size());
        points.erase(points.begin() + position.index);
    }

    void Clear() override {
        for (Leg& leg : m_legs)
            leg.points.clear();
    }

    LinkedPoints GetPriorities(std::size_t leg) const override {
        return leg < m_legs.size() ? m_legs[leg].points : LinkedPoints();
    }

    LinkedPoints GetAllPriorities() const override {
        LinkedPoints all;
        for (const Leg& leg : m_legs)
            all.insert(all.end(), leg.points.begin(), leg.points.end());
        return all;
    }

    void UpdateStops(const std::vector<int>& keys) override {
        std::vector<Leg> legs;
        for (std::size_t stop = 0; stop < keys.size(); ++stop)
            legs.push_back({keys[stop], stop + 1 < keys.size() ? Between(keys[stop], keys[stop + 1]) : LinkedPoints()});
        m_legs = std::move(legs);
    }

private:
    struct Leg {
        /// Of the route point at which it starts.
        int key;
        LinkedPoints points;
    };

    static void CheckIndex(std::size_t index, std::size_t end) {
        if (index >= end)
            throw std::out_of_range("no such priority position");
    }

    LinkedPoints Between(int fromKey, int toKey) const {
        const auto leg = std::ranges::find(m_legs, fromKey, &Leg::key);
        return m_legs.end() - leg > 1 && leg[1].key == toKey ? leg->points : LinkedPoints();
    }

    std::vector<Leg> m_legs;
};

} // namespace

PrioritiesPtr CreateRoutePriorities(const IRoutePriorities* source) {
    const auto* own = dynamic_cast<const RoutePriorities*>(source);
    return own ? std::make_shared<RoutePriorities>(*own) : std::make_shared<RoutePriorities>();
}

} // namespace VeskRouting
