// Prints the ways by public transport, in fields that tabs separate. An end is "X,Y" or "station:ROW".
//
//   start STOP SECONDS                     each stop point at which the trip may begin, with the walk to it
//   finish STOP SECONDS                    the same for its end
//   limit SECONDS                          the time that it takes to walk all the way
//   path TOTAL RIDES KEPT                  each way that the router finds; KEPT is 1 when it gets a card. Its steps:
//   walk FROM TO SECONDS                   between stop points; 0 is an end that is a point
//   ride FROM TO SECONDS WAIT B:A,B:A...   SECONDS includes WAIT; where each line is boarded and left
//   result routes|walk|none
//
// STOP, FROM and TO are rows of ctr_st_stop, B and A rows of ctr_rt_stop. An end without a station near has no lines,
// and then there are no ways.

#include "city/City.h"
#include "city/Stations.h"
#include "core/text/Conversion.h"
#include "directory/transport/search/TripRules.h"
#include "routing/transport/JqdatNetworkShell.h"
#include "tools/probe/Verb.h"

namespace Probe {
namespace {

using namespace CityTransport::Routing;
using CityTransport::Network::Jqdat::JqdatNetworkShell;

constexpr std::string_view kStationPrefix = "station:";

struct End {
    jqMap::tagGeoPoint position;
    std::uint32_t station = 0;
};

End ParseEnd(City& city, const std::string& text) {
    if (!text.starts_with(kStationPrefix)) {
        const std::vector<int> numbers = ParseNumbers(text, 2);
        return {{numbers[0], numbers[1]}};
    }

    const auto station = static_cast<std::uint32_t>(ParseNumber(text.substr(kStationPrefix.size())));
    const jqMap::tagGeoPoint centre = city.GetStations().GetStationCentre(station);
    if (centre.x == jqMap::kNoCoordinate)
        throw std::runtime_error("the city has no " + text);
    return {centre, station};
}

void PrintStops(const char* role, const std::optional<StopList>& stops, const JqdatNetworkShell& network,
                std::ostream& out) {
    for (const auto& [handle, seconds] : stops.value_or(StopList()))
        for (const std::uint32_t stop : network.GetStops(handle))
            out << role << '\t' << stop << '\t' << seconds << '\n';
}

void PrintStep(const RoutePath::Step& step, std::ostream& out) {
    out << (step.alternatives.empty() ? "walk" : "ride") << '\t' << step.from << '\t' << step.to << '\t'
        << step.seconds;
    if (!step.alternatives.empty())
        out << '\t' << step.waiting;

    char separator = '\t';
    for (const auto& [boarding, alighting] : step.alternatives)
        out << std::exchange(separator, ',') << boarding.row << ':' << alighting.row;
    out << '\n';
}

RouteResult PrintPaths(IRouteCursor& cursor, const TripRules& rules, std::ostream& out) {
    std::size_t found = 0;
    std::size_t kept = 0;
    while (const auto path = cursor.Next()) {
        const bool isKept = rules.IsKept(*path);
        ++found;
        kept += isKept;

        out << "path\t" << path->weight.total << '\t' << int{path->weight.rides} << '\t' << isKept << '\n';
        for (const RoutePath::Step& step : path->steps)
            PrintStep(step, out);
    }
    return rules.GetResult(found, kept);
}

const char* NameOf(RouteResult result) {
    switch (result) {
    case RouteResult::Found: return "routes";
    case RouteResult::WalkIsBetter: return "walk";
    default: return "none";
    }
}

void PrintTrip(const Arguments& arguments, std::ostream& out) {
    City city(AnsiToWide(arguments.City()));
    const auto network = city.GetTransportNetwork();
    if (!network)
        throw std::runtime_error("the city has no network of public transport, or a damaged one");

    const End start = ParseEnd(city, arguments.Word(0));
    const End finish = ParseEnd(city, arguments.Word(1));
    const TripRules rules(city, jqMap::PointDistance(start.position, finish.position));
    const auto startStops = rules.MakeTerminal(start.position, start.station);
    const auto finishStops = rules.MakeTerminal(finish.position, finish.station);

    PrintStops("start", startStops, *network, out);
    PrintStops("finish", finishStops, *network, out);
    out << "limit\t" << rules.GetWalkingLimit() << '\n';

    RouteResult result = RouteResult::NotFound;
    if (startStops && finishStops)
        result = PrintPaths(*Router(network).FindRoutes(*startStops, *finishStops), rules, out);
    out << "result\t" << NameOf(result) << '\n';
}

const Verb kTrip("trip", "X,Y|station:ROW X,Y|station:ROW", PrintTrip);

} // namespace
} // namespace Probe
