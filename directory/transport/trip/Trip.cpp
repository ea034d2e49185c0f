#include "directory/transport/trip/Trip.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/text/Counts.h"
#include "directory/transport/trip/Drive.h"
#include "directory/transport/trip/Places.h"
#include "map/ui/LocationResolver.h"

using CityTransport::Network::Handle;
using CityTransport::Routing::RoutePath;
using Handles = CityTransport::Network::Jqdat::HandleTranslatorShell;
using Kind = Station::Kind;

namespace {

/// By their types of transport.
using Drives = std::map<int, std::unique_ptr<Drive>>;

/// None for a walk.
Drives MakeRideParts(City& city, const RoutePath::Segment& segment, LinkIds& linkIds) {
    BaseQueryCache& queries = city.GetQueryCache();
    Drives drives;
    for (const auto& [boardingHandle, alightingHandle] : segment.alternatives) {
        const std::uint32_t boarding = Handles::RouteStopOf(boardingHandle);
        const std::uint32_t route =
            queries.ctr_route_trip_query()->key_of(queries.ctr_rt_stop_query()->key_of(boarding));
        const int type = static_cast<int>(queries.ctr_route_query()->type(route));

        std::unique_ptr<Drive>& drive = drives[type];
        if (!drive)
            drive = std::make_unique<Drive>(city, type);
        drive->AddRide(city, boarding, Handles::RouteStopOf(alightingHandle), linkIds);
    }
    return drives;
}

/// The station's stop point with the most lines, the first of equals; 0 when none has any.
std::uint32_t ChooseStop(City& city, const Drives& drives, std::uint32_t station,
                         std::size_t (Drive::*countRoutes)(std::uint32_t) const) {
    std::uint32_t best = 0;
    std::size_t most = 0;
    for (const std::uint32_t stop : GetStopsOfStation(city, station)) {
        std::size_t count = 0;
        for (const auto& [type, drive] : drives)
            count += (*drive.*countRoutes)(stop);
        if (count > most) {
            best = stop;
            most = count;
        }
    }
    return best;
}

Kind KindOfStation(bool isFirst, bool hasRiddenThere, bool ridesOn) {
    if (isFirst)
        return ridesOn ? Kind::FirstBoarding : Kind::FirstWalk;
    if (!hasRiddenThere)
        return Kind::WalkedTo;
    return ridesOn ? Kind::Transfer : Kind::TransferOnFoot;
}

/// Whether an end of the path is told by the start or the end itself: it is a point of the map, or the very station
/// that was asked for and left or reached on foot.
bool IsToldByTerminal(Handle vertex, const RoutePath::Segment& segment, std::uint32_t askedStation) {
    return !vertex || (segment.mark && Handles::StationOf(vertex) == askedStation);
}

std::wstring MakeSummary(std::span<const RoutePath::Segment> segments) {
    const auto isWalk = [](const RoutePath::Segment& segment) { return segment.alternatives.empty(); };
    const int walks = static_cast<int>(std::ranges::count_if(segments, isWalk));
    const int rides = static_cast<int>(segments.size()) - walks;
    if (rides <= 1)
        return {};

    const std::wstring transfers = TransferCountText(rides - 1, false);
    return walks == 0 ? transfers : transfers + L", " + WalkCountText(walks, false);
}

} // namespace

Trip::Trip(BaseViewThreadContext& context, const RoutePointCriteria& start, const RoutePointCriteria& end,
           const RoutePath& path) {
    std::span stations(path.vertices);
    std::span segments(path.segments);
    if (!segments.empty() && IsToldByTerminal(stations.front(), segments.front(), start.station)) {
        stations = stations.subspan(1);
        segments = segments.subspan(1);
    }
    if (!segments.empty() && IsToldByTerminal(stations.back(), segments.back(), end.station)) {
        stations = stations.first(stations.size() - 1);
        segments = segments.first(segments.size() - 1);
    }

    m_parts.push_back(
        std::make_unique<TerminalPoint>(TerminalPoint::kStart, start.position.value(), start.title, m_linkIds.Next()));
    AddStationsAndRides(context, stations, segments);
    m_parts.push_back(
        std::make_unique<TerminalPoint>(TerminalPoint::kEnd, end.position.value(), end.title, m_linkIds.Next()));
    m_summary = MakeSummary(segments);
}

void Trip::AddStationsAndRides(BaseViewThreadContext& context, std::span<const Handle> stations,
                               std::span<const RoutePath::Segment> segments) {
    std::vector<Station*> parts;
    std::vector<std::uint32_t> rows;
    std::vector<std::wstring> names;
    const auto addStation = [&](Kind kind, std::uint32_t station, std::uint32_t stop) {
        if (stop == 0)
            stop = context.GetCity().GetQueryCache().ctr_st_stop_query()->rows_of(station).first;
        auto part = std::make_unique<Station>(context.GetCity(), kind, station, stop, m_linkIds.Next());
        parts.push_back(part.get());
        rows.push_back(station);
        names.push_back(part->GetName());
        m_parts.push_back(std::move(part));
    };

    // The stop point at which the last ride has ended; 0 after a walk.
    std::uint32_t arrival = 0;
    for (std::size_t index = 0; index < segments.size(); ++index) {
        const std::uint32_t station = Handles::StationOf(stations[index]);
        Drives drives = MakeRideParts(context.GetCity(), segments[index], m_linkIds);
        const bool isRide = !drives.empty();
        addStation(KindOfStation(index == 0, arrival != 0, isRide), station,
                   isRide ? ChooseStop(context.GetCity(), drives, station, &Drive::CountBoardingRoutes) : arrival);

        arrival = ChooseStop(context.GetCity(), drives, Handles::StationOf(stations[index + 1]),
                             &Drive::CountAlightingRoutes);
        for (auto& [type, drive] : drives)
            m_parts.push_back(std::move(drive));
    }
    addStation(arrival != 0 ? Kind::LastAlighting : Kind::LastWalkedTo, Handles::StationOf(stations.back()), arrival);

    const auto surroundings = context.GetLocationResolver().TellApart(
        names, [&](std::size_t index) { return context.GetCity().GetStations().GetStationCentre(rows[index]); });
    for (std::size_t index = 0; index < parts.size(); ++index)
        if (!surroundings[index].empty())
            parts[index]->AddSurroundings(surroundings[index]);
}

std::wstring Trip::WriteParts(bool expanded, RoutePartOutput output) const {
    std::wstring out;
    for (const auto& part : m_parts)
        part->WriteHtml(out, expanded, output);
    return out;
}

void Trip::AddToRoutePath(PublicTransportRoutePath& path) const {
    for (const auto& part : m_parts)
        part->AddToRoutePath(path);
}

const IHTMLRoutePartController* Trip::SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const {
    for (const auto& part : m_parts)
        if (part->SelectOnMap(linkId, path))
            return part.get();
    return nullptr;
}
