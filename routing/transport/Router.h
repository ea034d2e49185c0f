#pragma once

#include "routing/transport/RoutePath.h"

#include <memory>

namespace CityTransport::Network::Jqdat {
class JqdatNetworkShell;
}

namespace CityTransport::Routing {

/// An end of a way. For a point of the map: the stop points near it, each with the seconds of the walk between them.
/// For a station: its one handle, which stands for all its stop points.
using StopList = std::vector<std::pair<Network::Handle, std::uint32_t>>;

class IRouteCursor {
public:
    virtual ~IRouteCursor() = default;
    /// Null after the last.
    virtual std::shared_ptr<const RoutePath> Next() = 0;
};

/// Finds the ways by public transport. Any threads may search at once.
class Router {
public:
    explicit Router(std::shared_ptr<const Network::Jqdat::JqdatNetworkShell> network) : m_network(std::move(network)) {}

    /// The quickest way first, then the quickest with fewer rides, and so on; the last may have no ride at all. The
    /// same question always has the same answer. Handles that the network lacks are passed over.
    std::unique_ptr<IRouteCursor> FindRoutes(const StopList& start, const StopList& end) const;

private:
    std::shared_ptr<const Network::Jqdat::JqdatNetworkShell> m_network;
};

} // namespace CityTransport::Routing
