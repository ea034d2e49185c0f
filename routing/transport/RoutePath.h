#pragma once

#include "routing/transport/NetworkHandle.h"

#include <utility>
#include <vector>

namespace CityTransport::Routing {

/// Times are seconds.
struct RouteWeight {
    std::uint32_t total = 0;
    std::uint32_t waiting = 0; ///< The share of the total that is spent at stops.
    std::uint8_t walks = 0;
    std::uint8_t rides = 0;
    std::uint8_t boardings = 0;
    std::uint16_t flags = 0;
};

/// One way by public transport.
struct RoutePath {
    /// The route stops at which to get on and off.
    using Alternative = std::pair<Network::Handle, Network::Handle>;

    /// A walk or a ride between two stop points: rows of "ctr_st_stop", or 0 for an end that is a point of the map.
    struct Step {
        std::uint32_t from = 0;
        std::uint32_t to = 0;
        std::uint32_t seconds = 0; ///< With the waiting.
        std::uint32_t waiting = 0;
        /// The lines of which the first to come is taken, by the rows of their routes. None for a walk.
        std::vector<Alternative> alternatives;
    };

    struct Segment {
        std::vector<Alternative> alternatives;
        bool mark = false; ///< Set for a walk.
    };

    RouteWeight weight;
    /// Stations in the order of travel; none for an end that is a point of the map.
    std::vector<Network::Handle> vertices;
    /// One between each two vertices.
    std::vector<Segment> segments;
    /// The segments in full, and the crossings within stations. They add up to the total.
    std::vector<Step> steps;
};

} // namespace CityTransport::Routing
