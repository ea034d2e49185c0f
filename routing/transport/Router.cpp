#include "routing/transport/Router.h"

#include "routing/transport/JqdatNetworkShell.h"
#include "routing/transport/search/RouteSearcher.h"

namespace CityTransport::Routing {

using Network::Jqdat::HandleTranslatorShell;
using Network::Jqdat::JqdatNetworkShell;

namespace {

class RouteCursorImpl final : public IRouteCursor {
public:
    explicit RouteCursorImpl(std::vector<RoutePath> slowestFirst) : m_paths(std::move(slowestFirst)) {}

    std::shared_ptr<const RoutePath> Next() override {
        if (m_paths.empty())
            return nullptr;
        auto path = std::make_shared<const RoutePath>(std::move(m_paths.back()));
        m_paths.pop_back();
        return path;
    }

private:
    std::vector<RoutePath> m_paths;
};

Terminal TerminalOf(const JqdatNetworkShell& network, const StopList& list) {
    Terminal terminal;
    for (const auto& [handle, seconds] : list) {
        terminal.isStation = terminal.isStation || HandleTranslatorShell::StationOf(handle);
        for (const std::uint32_t stop : network.GetStops(handle))
            terminal.walks.push_back({stop, std::min(seconds, Network::kLongestTime)});
    }
    return terminal;
}

void AddLines(const JqdatNetworkShell& network, RoutePath::Step& ride) {
    BoardingOptionList lines = network.GetRideOptions(ride.from, ride.to);
    ride.waiting = lines.GetCombinedWeight().waiting;
    for (const auto& [boarding, alighting] : lines.GetBoardingPairs())
        ride.alternatives.emplace_back(HandleTranslatorShell::RouteStopHandle(boarding),
                                       HandleTranslatorShell::RouteStopHandle(alighting));
}

void Count(std::uint8_t& counter) {
    counter += counter < UINT8_MAX;
}

RoutePath Describe(const JqdatNetworkShell& network, const Way& way) {
    RoutePath path{.vertices = {network.GetStation(way.firstStop)}};
    for (const Way::Leg& leg : way.legs) {
        RoutePath::Step& step = path.steps.emplace_back(RoutePath::Step{leg.from, leg.to, leg.seconds});
        if (leg.isRide) {
            AddLines(network, step);
            Count(path.weight.rides);
            Count(path.weight.boardings);
        }
        path.weight.total += step.seconds;
        path.weight.waiting += step.waiting;

        if (network.GetStation(leg.to) == network.GetStation(leg.from))
            continue;
        path.vertices.push_back(network.GetStation(leg.to));
        path.segments.push_back({step.alternatives, !leg.isRide});
        if (!leg.isRide)
            Count(path.weight.walks);
    }
    return path;
}

} // namespace

std::unique_ptr<IRouteCursor> Router::FindRoutes(const StopList& start, const StopList& end) const {
    std::vector<RoutePath> paths;
    for (const Way& way : FindWays(*m_network, TerminalOf(*m_network, start), TerminalOf(*m_network, end)))
        paths.push_back(Describe(*m_network, way));
    return std::make_unique<RouteCursorImpl>(std::move(paths));
}

} // namespace CityTransport::Routing
