#pragma once

#include "directory/transport/search/RoutePointCriteria.h"
#include "directory/transport/trip/IHTMLRoutePartController.h"
#include "routing/transport/RoutePath.h"

#include <memory>
#include <span>

class BaseViewThreadContext;

/// A way by public transport as a traveller reads it: the start, stations with the rides between them, and the end.
class Trip {
public:
    /// Both ends must have their positions. Keeps none of its arguments.
    Trip(BaseViewThreadContext& context, const RoutePointCriteria& start, const RoutePointCriteria& end,
         const CityTransport::Routing::RoutePath& path);

    /// "2 пересадки, 1 переход"; empty for a single ride.
    const std::wstring& GetSummary() const { return m_summary; }
    std::wstring WriteParts(bool expanded, RoutePartOutput output) const;

    void AddToRoutePath(PublicTransportRoutePath& path) const;
    /// Highlights what the link stands for, and gives the part that it belongs to; null when none has it.
    const IHTMLRoutePartController* SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const;

private:
    /// There is one station more than segments.
    void AddStationsAndRides(BaseViewThreadContext& context, std::span<const CityTransport::Network::Handle> stations,
                             std::span<const CityTransport::Routing::RoutePath::Segment> segments);

    LinkIds m_linkIds;
    std::vector<std::unique_ptr<IHTMLRoutePartController>> m_parts;
    std::wstring m_summary;
};
