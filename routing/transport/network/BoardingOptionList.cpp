#include "routing/transport/network/BoardingOptionList.h"

#include "routing/transport/network/Timetable.h"

#include <algorithm>
#include <optional>
#include <span>
#include <tuple>

namespace CityTransport::Routing {
namespace {

constexpr std::uint8_t kPreferredFlag = 0x01;
constexpr std::uint8_t kUnmarkedFlag = 0x08;
constexpr std::uint8_t kMarkedFlags = 0x30;

std::uint32_t LongestWait(const BoardingOption& option) {
    return 2 * option.interval;
}

/// Integrates over the time up to the shortest of the longest waits. Two polynomials in Bernstein form hold the chance
/// that nothing has come yet, and the density of a first arrival weighted with its ride.
class WaitAccumulator {
public:
    /// None of the options may have an interval of 0.
    explicit WaitAccumulator(std::span<const BoardingOption> options)
        : m_horizon(LongestWait(std::ranges::min(options, {}, LongestWait))) {
        m_terms.reserve(options.size() + 1);
        for (const BoardingOption& option : options)
            Add(option);
    }

    /// Whether the option can be added to what is there: its longest wait is none shorter.
    bool Takes(const BoardingOption& option) const { return LongestWait(option) >= m_horizon; }

    void Add(const BoardingOption& option) {
        const double longestWait = LongestWait(option);
        const double p = m_horizon / longestWait, q = option.ride_time / longestWait;
        m_terms.emplace_back();
        for (std::size_t j = m_terms.size() - 1; j > 0; --j) {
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
    std::vector<Term> m_terms{{.chance = 1}};
};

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

void BoardingOptionList::KeepWorthwhile(std::uint64_t& budget) {
    Normalize();
    std::ranges::stable_sort(m_options, {}, &BoardingOption::ride_time);
    const auto spend = [&](std::uint64_t steps) {
        Network::RequireSound(steps <= budget);
        budget -= steps;
    };

    std::optional<WaitAccumulator> times;
    std::size_t best = 0;
    std::uint32_t leastTotal = UINT32_MAX;
    for (std::size_t count = 1; count <= m_options.size(); ++count) {
        const BoardingOption& line = m_options[count - 1];
        if (times && times->Takes(line)) {
            spend(count);
            times->Add(line);
        } else {
            spend(count * count);
            times.emplace(std::span(m_options).first(count));
        }
        if (const std::uint32_t total = times->ExpectedWait() + times->ExpectedRide(); total < leastTotal) {
            leastTotal = total;
            best = count;
        }
    }
    m_options.resize(best);
    m_unsorted = true;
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

    if (m_options.empty() || std::ranges::min(m_options, {}, LongestWait).interval == 0)
        return weight;

    const WaitAccumulator times(m_options);
    weight.waiting = times.ExpectedWait();
    weight.total = weight.waiting + times.ExpectedRide();
    return weight;
}

} // namespace CityTransport::Routing
