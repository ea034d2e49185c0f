#include "routing/transport/search/RouteSearcher.h"

#include <algorithm>
#include <optional>

namespace CityTransport::Routing {
namespace {

using Network::Jqdat::JqdatNetworkShell;

/// Longer ways are not sought, so that adding a link never overflows.
constexpr std::uint32_t kNever = 1u << 31;

/// Searches in rounds, each with one ride more. A time counts only where it beats those of the rounds before, and the
/// best way so far; so a round's work shrinks until none is left.
class RouteSearcher {
public:
    RouteSearcher(const JqdatNetworkShell& network, const Terminal& start, const Terminal& end)
        : m_network(network), m_start(start), m_end(end), m_size(network.GetStopCount() + 1),
          m_bestArrival(m_size, kNever), m_bestDeparture(m_size, kNever) {}

    std::vector<Way> Run() {
        std::vector<Way> ways;
        for (WalkFromStart(); !m_rounds.back().reached.empty(); Ride()) {
            Cross();
            if (const std::optional<Finish> finish = FindFinish())
                ways.push_back(TraceBack(*finish));
        }
        return ways;
    }

private:
    struct Label {
        std::uint32_t time = kNever;
        std::uint32_t from = 0;
    };

    struct Round {
        explicit Round(std::size_t size) : arrivals(size), departures(size) {}

        /// By this round's ride, or in the first round from the start.
        std::vector<Label> arrivals;
        /// Ready to go on: `from` is the stop point itself, or where a crossing began.
        std::vector<Label> departures;
        std::vector<std::uint32_t> reached;
    };

    struct Finish {
        JqdatNetworkShell::Link walk;
        bool afterCrossing;
    };

    void WalkFromStart() {
        Round& round = m_rounds.emplace_back(m_size);
        for (const auto& [stop, seconds] : m_start.walks) {
            round.arrivals[stop].time = std::min(round.arrivals[stop].time, seconds);
            round.reached.push_back(stop);
        }
    }

    void Ride() {
        Round round(m_size);
        const Round& last = m_rounds.back();
        for (std::uint32_t stop = 1; stop < m_size; ++stop) {
            const std::uint32_t ready = LabelForBoarding(last, stop).time;
            if (ready >= std::min(m_bestDeparture[stop], m_bestTotal))
                continue;
            m_bestDeparture[stop] = ready;
            RideFrom(stop, ready, round);
        }
        for (std::uint32_t stop = 1; stop < m_size; ++stop) {
            if (round.arrivals[stop].time != kNever)
                round.reached.push_back(stop);
        }
        m_rounds.push_back(std::move(round));
    }

    void RideFrom(std::uint32_t stop, std::uint32_t ready, Round& round) {
        for (const auto& [to, seconds] : m_network.GetRides(stop)) {
            const std::uint32_t time = ready + seconds;
            if (time >= m_bestTotal)
                break;
            if (time < m_bestArrival[to]) {
                m_bestArrival[to] = time;
                round.arrivals[to] = {time, stop};
            }
        }
    }

    /// Staying comes first, and so wins a tie.
    void Cross() {
        Round& round = m_rounds.back();
        for (const std::uint32_t stop : round.reached)
            round.departures[stop] = {round.arrivals[stop].time, stop};
        for (const std::uint32_t stop : round.reached) {
            for (const auto& [to, seconds] : m_network.GetCrossings(stop)) {
                if (const std::uint32_t time = round.arrivals[stop].time + seconds; time < round.departures[to].time)
                    round.departures[to] = {time, stop};
            }
        }
    }

    /// Who has walked from a point of the map to a stop point boards there.
    Label LabelForBoarding(const Round& round, std::uint32_t stop) const {
        const bool mayCross = &round != &m_rounds.front() || m_start.isStation;
        return mayCross ? round.departures[stop] : Label{round.arrivals[stop].time, stop};
    }

    std::optional<Finish> FindFinish() {
        const Round& round = m_rounds.back();
        const bool mayCross = m_end.isStation || (m_rounds.size() == 1 && m_start.isStation);
        std::optional<Finish> best;
        for (const auto& walk : m_end.walks) {
            const std::uint32_t time = (mayCross ? round.departures : round.arrivals)[walk.to].time + walk.seconds;
            if (time < m_bestTotal) {
                m_bestTotal = time;
                best = {walk, mayCross && round.departures[walk.to].from != walk.to};
            }
        }
        return best;
    }

    Way TraceBack(const Finish& finish) const {
        std::vector<Way::Leg> legs;
        std::uint32_t stop = finish.walk.to;
        if (!m_end.isStation || finish.walk.seconds != 0)
            legs.push_back({stop, m_end.isStation ? stop : 0, finish.walk.seconds, false});

        Label departure = finish.afterCrossing ? m_rounds.back().departures[stop] : Label{0, stop};
        for (std::size_t number = m_rounds.size() - 1;; --number) {
            const Label arrival = m_rounds[number].arrivals[departure.from];
            if (departure.from != stop)
                legs.push_back({departure.from, stop, departure.time - arrival.time, false});
            stop = departure.from;
            if (number == 0)
                break;

            departure = LabelForBoarding(m_rounds[number - 1], arrival.from);
            legs.push_back({arrival.from, stop, arrival.time - departure.time, true});
            stop = arrival.from;
        }

        if (const std::uint32_t seconds = m_rounds.front().arrivals[stop].time; !m_start.isStation || seconds != 0)
            legs.push_back({m_start.isStation ? stop : 0, stop, seconds, false});
        return {m_start.isStation ? stop : 0, {legs.rbegin(), legs.rend()}};
    }

    const JqdatNetworkShell& m_network;
    const Terminal& m_start;
    const Terminal& m_end;
    const std::uint32_t m_size;
    std::vector<Round> m_rounds;
    /// Of all rounds so far. Arrivals are by a ride only, since the walk from the start may not be followed by a
    /// crossing.
    std::vector<std::uint32_t> m_bestArrival;
    std::vector<std::uint32_t> m_bestDeparture;
    std::uint32_t m_bestTotal = kNever;
};

} // namespace

std::vector<Way> FindWays(const JqdatNetworkShell& network, const Terminal& start, const Terminal& end) {
    return RouteSearcher(network, start, end).Run();
}

} // namespace CityTransport::Routing
