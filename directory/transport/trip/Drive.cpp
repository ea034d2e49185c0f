#include "directory/transport/trip/Drive.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/RussianCase.h"
#include "directory/TransportNames.h"
#include "directory/TransportRasterSet.h"
#include "directory/transport/cells/ExpandableTransportCell.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "strings/TransportText.h"

using enum RoutePartOutput;

namespace {

constexpr int kNoPoint = -1;

/// From the one to the other, both included.
std::vector<std::uint32_t> ListRouteStops(VeskData::tbl_ctr_rt_stop::query_info& routeStops, std::uint32_t boarding,
                                          std::uint32_t alighting) {
    std::vector<std::uint32_t> rows;
    const auto append = [&](std::uint32_t first, std::uint32_t last) {
        for (std::uint32_t row = first; row <= last; ++row)
            rows.push_back(row);
    };

    if (boarding < alighting) {
        append(boarding, alighting);
    } else {
        append(boarding, routeStops.run_last(boarding));
        append(routeStops.run_first(boarding), alighting);
    }
    return rows;
}

} // namespace

Drive::Drive(City& city, int transportType)
    : m_transportType(transportType), m_title(GetTransportTypeName(transportType, city)) {
    if (!m_title.empty())
        m_title.front() = ToUpperRu(m_title.front());
}

void Drive::AddRide(City& city, std::uint32_t boarding, std::uint32_t alighting, LinkIds& linkIds) {
    auto& routeStops = *city.GetQueryCache().ctr_rt_stop_query();
    const std::vector<std::uint32_t> rows = ListRouteStops(routeStops, boarding, alighting);
    Stops stops;
    for (const std::uint32_t row : rows)
        stops.push_back(routeStops.st_stop(row));

    Leg& leg = m_legs[stops];
    if (leg.routes.empty()) {
        leg.linkId = linkIds.Next();
        leg.stretches.assign(rows.begin(), rows.end() - 1);
    }

    const std::uint32_t route = city.GetQueryCache().ctr_route_trip_query()->key_of(routeStops.key_of(boarding));
    leg.routes.push_back({route, GetRouteDisplayName(route, city)});
    std::ranges::stable_sort(leg.routes,
                             [](const Route& a, const Route& b) { return CompareNatural(a.name, b.name) < 0; });
}

std::size_t Drive::CountBoardingRoutes(std::uint32_t stop) const {
    std::size_t count = 0;
    for (const auto& [stops, leg] : m_legs)
        count += stops.front() == stop ? leg.routes.size() : 0;
    return count;
}

std::size_t Drive::CountAlightingRoutes(std::uint32_t stop) const {
    std::size_t count = 0;
    for (const auto& [stops, leg] : m_legs)
        count += stops.back() == stop ? leg.routes.size() : 0;
    return count;
}

std::wstring Drive::JoinRoutes(const Leg& leg, RoutePartOutput output) {
    std::wstring text;
    for (const Route& route : leg.routes) {
        const std::wstring name = output == ClipboardText ? route.name : HtmlEscape(route.name);
        text += &route == &leg.routes.front() ? L"" : L", ";
        text +=
            output == View ? MakeNumberedLink(DirectoryTransport::kLineLink, route.id, L"color:#555555;", name) : name;
    }
    return text;
}

void Drive::WriteHtml(std::wstring& out, bool expanded, RoutePartOutput output) const {
    if (!expanded)
        return;

    if (output == ClipboardText) {
        out += L"  " + m_title + L"\r\n";
        for (const auto& [stops, leg] : m_legs)
            out += L"    " + JoinRoutes(leg, output) + L"\r\n";
        return;
    }

    out += output == View ? L"<div class='tr-ride' vesk_full_h_print='1'>" : L"<div style='margin-top:3px;'>";
    const std::wstring title = HtmlEscape(m_title);
    if (output == View)
        out += L"<div class='tr-pictured' style='color:black;'><img src='" +
               MakeTransportTypeImageName(m_transportType) + L"'>" + title + L"</div>";
    else
        out += L"<p style='margin:0px; color:black;'>" + title + L"</p>";

    for (const auto& [stops, leg] : m_legs) {
        out += L"<p style='margin:3px 0px 0px 24px;'>" + JoinRoutes(leg, output);
        if (output == View)
            out += L"&nbsp;" + MakeNumberedLink(kRoutePartLink, leg.linkId, L"margin-left:4px; color:#65a8b1;",
                                                LoadStringResource(TransportText::kShow), kScreenOnly);
        out += L"</p>";
    }
    out += L"</div>";
}

void Drive::AddLeg(const Stops& stops, const Leg& leg, PublicTransportRoutePath& path, bool highlighted) {
    for (const std::uint32_t stop : stops)
        path.AddStationStop(stop, highlighted);
    for (const std::uint32_t routeStop : leg.stretches)
        path.AddRouteStopSegments(routeStop, highlighted);
}

void Drive::AddToRoutePath(PublicTransportRoutePath& path) const {
    for (const auto& [stops, leg] : m_legs)
        AddLeg(stops, leg, path, false);
}

bool Drive::SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const {
    for (const auto& [stops, leg] : m_legs) {
        if (leg.linkId == linkId) {
            AddLeg(stops, leg, path, true);
            path.SetActivePoint(kNoPoint);
            return true;
        }
    }
    return false;
}

void Drive::FocusOnMap(MapView& map, PublicTransportRoutePath&) const {
    map.ShowWholeRoute();
}
