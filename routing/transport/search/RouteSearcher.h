#pragma once

#include "routing/transport/JqdatNetworkShell.h"

namespace CityTransport::Routing {

/// An end of the search.
struct Terminal {
    /// To or from each of its stop points.
    std::vector<Network::Jqdat::JqdatNetworkShell::Link> walks;
    /// Then a crossing may lie next to it.
    bool isStation = false;
};

/// Over stop points; 0 is an end that is a point of the map.
struct Way {
    struct Leg {
        std::uint32_t from;
        std::uint32_t to;
        std::uint32_t seconds;
        bool isRide;
    };

    std::uint32_t firstStop = 0;
    std::vector<Leg> legs;
};

/// For each number of rides from none upwards, the quickest way with that many, if it beats all those with fewer.
std::vector<Way> FindWays(const Network::Jqdat::JqdatNetworkShell& network, const Terminal& start, const Terminal& end);

} // namespace CityTransport::Routing
