#pragma once

#include "routing/transport/RoutePath.h"

namespace CityTransport::Routing {

/// One way to ride between two stop points.
struct BoardingOption {
    std::uint32_t key = 0; ///< Of the options with one key only the best counts.
    std::uint32_t first_id = 0;
    std::uint32_t second_id = 0;
    std::uint32_t interval = 0; ///< The wait is anything from nothing to twice this.
    std::uint32_t ride_time = 0;
    bool preferred = false;
    bool marked = false;
};

/// The options of a traveller who takes whichever vehicle comes first.
class BoardingOptionList {
public:
    void Add(const BoardingOption& option);

    /// Keeps of each key a preferred option if there is one, and of those the quickest; in the order of the keys.
    void Normalize();

    /// Keeps the quickest, as many of them as it pays to wait for: a slow one that comes first would make the ride
    /// worse. Takes its steps off the budget; when that is used up, the tables count as damaged. No interval may be 0.
    void KeepWorthwhile(std::uint64_t& budget);

    /// These three normalise first.
    const std::vector<BoardingOption>& GetOptions();
    std::vector<std::pair<std::uint32_t, std::uint32_t>> GetBoardingPairs();
    /// The expected wait for the first vehicle and the expected ride in it. Nothing at all when an interval is 0.
    RouteWeight GetCombinedWeight();

private:
    std::vector<BoardingOption> m_options;
    bool m_unsorted = false;
};

} // namespace CityTransport::Routing
