#pragma once

#include "directory/transport/trip/IHTMLRoutePartController.h"

#include <map>
#include <vector>

class City;

/// A ride between two stations by the lines of one type of transport. Lines that call at the same stop points form a
/// leg, which has one link to the map.
class Drive final : public IHTMLRoutePartController {
public:
    Drive(City& city, int transportType);

    /// From one row of "ctr_rt_stop" to another of its trip; round the trip's end unless that is a later one.
    void AddRide(City& city, std::uint32_t boarding, std::uint32_t alighting, LinkIds& linkIds);

    /// How many of its lines are boarded, or left, at the stop point.
    std::size_t CountBoardingRoutes(std::uint32_t stop) const;
    std::size_t CountAlightingRoutes(std::uint32_t stop) const;

    /// Nothing for a collapsed card.
    void WriteHtml(std::wstring& out, bool expanded, RoutePartOutput output) const override;
    void AddToRoutePath(PublicTransportRoutePath& path) const override;
    bool SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const override;
    void FocusOnMap(MapView& map, PublicTransportRoutePath& path) const override;

private:
    /// The stop points of a leg, from boarding to alighting.
    using Stops = std::vector<std::uint32_t>;

    struct Route {
        std::uint32_t id;
        std::wstring name;
    };

    struct Leg {
        std::uint32_t linkId = 0;
        /// The route stops whose stretches it follows.
        std::vector<std::uint32_t> stretches;
        /// In the natural order of their names.
        std::vector<Route> routes;
    };

    static std::wstring JoinRoutes(const Leg& leg, RoutePartOutput output);
    static void AddLeg(const Stops& stops, const Leg& leg, PublicTransportRoutePath& path, bool highlighted);

    int m_transportType;
    std::wstring m_title;
    std::map<Stops, Leg> m_legs;
};
