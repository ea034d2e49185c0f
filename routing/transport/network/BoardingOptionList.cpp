#include "routing/transport/network/BoardingOptionList.h"

#include <algorithm>
#include <tuple>

namespace CityTransport::Routing {
namespace {

constexpr std::uint8_t kPreferredFlag = 0x01;
constexpr std::uint8_t kUnmarkedFlag = 0x08;
constexpr std::uint8_t kMarkedFlags = 0x30;

/// Integrates over the time up to the shortest of the longest waits. Two polynomials in Bernstein form hold the chance
/// that nothing has come yet, and the density of a first arrival weighted with its ride.
class WaitAccumulator {
public:
    WaitAccumulator(std::uint32_t shortestLongestWait, std::size_t options)
        : m_horizon(shortestLongestWait), m_terms(options + 1) {
        m_terms[0].chance = 1;
    }

    void Add(std::uint32_t longestWait, std::uint32_t rideTime) {
        const double p = m_horizon / longestWait, q = static_cast<double>(rideTime) / longestWait;
        for (std::size_t j = ++m_degree; j > 0; --j) {
            m_terms[j].ride = m_terms[j].ride + p * (m_terms[j - 1].ride - m_terms[j].ride) + q * m_terms[j].chance;
            m_terms[j].chance += p * (m_terms[j - 1].chance - m_terms[j].chance);
        }
        m_terms[0].ride = q * m_terms[0].chance + (1 - p) * m_terms[0].ride;
        m_terms[0].chance *= 1 - p;
    }

    std::uint32_t ExpectedWait() const { return Integral(&Term::chance); }
    std::uint32_t ExpectedRide() const { return Integral(&Term::ride); }

private:
    struct Term {
        double chance = 0;
        double ride = 0;
    };

    std::uint32_t Integral(double Term::*coefficient) const {
        double sum = 0;
        for (std::size_t j = 0; j < m_terms.size(); ++j)
            sum += m_terms[j].*coefficient / static_cast<double>(j + 1);
        return static_cast<std::uint32_t>(static_cast<std::int64_t>(m_horizon * sum + 0.5));
    }

    double m_horizon;
    std::vector<Term> m_terms;
    std::size_t m_degree = 0;
};

std::uint32_t LongestWait(const BoardingOption& option) {
    return 2 * option.interval;
}

} // namespace

void BoardingOptionList::Add(const BoardingOption& option) {
    m_options.push_back(option);
    m_unsorted = true;
}

void BoardingOptionList::Normalize() {
    if (!std::exchange(m_unsorted, false))
        return;

    // The ids only make ties fall the same way every time.
    std::ranges::sort(m_options, {}, [](const BoardingOption& o) {
        return std::tuple(o.key, !o.preferred, o.interval + o.ride_time, o.first_id, o.second_id);
    });
    m_options.erase(std::ranges::unique(m_options, {}, &BoardingOption::key).begin(), m_options.end());
}

const std::vector<BoardingOption>& BoardingOptionList::GetOptions() {
    Normalize();
    return m_options;
}

std::vector<std::pair<std::uint32_t, std::uint32_t>> BoardingOptionList::GetBoardingPairs() {
    std::vector<std::pair<std::uint32_t, std::uint32_t>> pairs;
    for (const BoardingOption& option : GetOptions())
        pairs.emplace_back(option.first_id, option.second_id);
    return pairs;
}

RouteWeight BoardingOptionList::GetCombinedWeight() {
    RouteWeight weight{.rides = 1, .boardings = 1};
    for (const BoardingOption& option : GetOptions())
        weight.flags |= ((option.preferred ? kPreferredFlag : 0) | (option.marked ? kMarkedFlags : kUnmarkedFlag)) << 8;

    const std::uint32_t horizon = m_options.empty() ? 0 : LongestWait(std::ranges::min(m_options, {}, LongestWait));
    if (horizon == 0)
        return weight;

    WaitAccumulator times(horizon, m_options.size());
    for (const BoardingOption& option : m_options)
        times.Add(LongestWait(option), option.ride_time);
    weight.waiting = times.ExpectedWait();
    weight.total = weight.waiting + times.ExpectedRide();
    return weight;
}

} // namespace CityTransport::Routing
