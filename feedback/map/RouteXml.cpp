#include "feedback/map/RouteXml.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "directory/TransportNames.h"
#include "directory/transport/car/InstructionTexts.h"
#include "feedback/map/MapErrorXml.h"
#include "feedback/sending/FeedbackEnvelope.h"
#include "feedback/sending/XmlFragment.h"
#include "map/ui/RouteStopList.h"
#include "routing/transport/JqdatNetworkShell.h"

#include <map>
#include <set>

using CityTransport::Routing::RoutePath;
using Handles = CityTransport::Network::Jqdat::HandleTranslatorShell;
using VeskRouting::IDirectionItem;

namespace Feedback {
namespace {

// The search

/// Null for a route without settings or via points.
VeskRouting::PrioritiesPtr ReadPriorities(const ComPtr<VeskHidden::IRouteSettingsPriv>& settings) {
    const ComPtr<IUnknown> object = settings ? Ask(settings, &VeskHidden::IRouteSettingsPriv::GetPriorities) : nullptr;
    const auto priorities = object.As<Private::IRoutePrioritiesInternal>();
    return priorities ? priorities->GetPriorities() : nullptr;
}

std::wstring MakeStopXml(const MapGeography& geography, const RoutePointCriteria& stop) {
    const std::wstring position = stop.position ? MakePositionXml(geography, *stop.position) : L"";
    return MakeElementXml(L"stop", position + MakeTextXml(L"title", stop.title));
}

std::wstring MakePriorityXml(const MapGeography& geography, const VeskRouting::INetworkLinkedPoint& point) {
    return MakeElementXml(L"priority",
                          MakePositionXml(geography, point.GetSourcePoint()) + MakeTextXml(L"title", point.GetName()));
}

const wchar_t* OptimizeTypeName(LONG option) {
    switch (option) {
    case RouteStopList::kShortestRoute: return L"RouteOptimizeTypeLength";
    case RouteStopList::kFastestRoute: return L"RouteOptimizeTypeTime";
    default: return L"RouteOptimizeTypeUnknown";
    }
}

// A car's route

const wchar_t* ItemTypeName(const IDirectionItem& item) {
    switch (item.GetFirstItemKind()) {
    case VeskRouting::kStopItem: return L"RouteItemTypeStop";
    case VeskRouting::kSegmentItem: return L"RouteItemTypeSegment";
    case VeskRouting::kUTurnItem: return L"RouteItemTypeUTurn";
    default: return L"RouteItemTypeUnknown";
    }
}

std::wstring MakeGeometryXml(const MapGeography& geography, const jqMap::GeoObject& geometry) {
    std::wstring parts;
    for (const jqMap::GeoComplex& part : geometry.GetParts()) {
        std::wstring points;
        for (const jqMap::tagGeoPoint point : part.GetPoints())
            points += MakePositionXml(geography, point);
        parts += MakeElementXml(L"complex", points);
    }
    return MakeElementXml(L"geometry", parts);
}

std::wstring MakeDirectionXml(City& city, IDirectionItem& item) {
    return std::wstring(L"<item type=\"") + ItemTypeName(item) + L"\">" +
           MakeTextXml(L"text", MakeInstructionText(city.GetQueryCache(), item)) +
           MakeElementXml(L"cost_time", std::to_wstring(item.GetTotal(VeskRouting::kMetricTime))) +
           MakeGeometryXml(city.GetGeography(), item.GetGeometry()) + L"</item>";
}

// A way by public transport

const wchar_t* RouteTypeName(std::uint32_t type) {
    static constexpr const wchar_t* kNames[] = {
        L"route_type_invalid",  L"route_type_bus",   L"route_type_trolleybus", L"route_type_tram",
        L"route_type_mtaxi",    L"route_type_metro", L"route_type_eltrain",    L"route_type_funicular",
        L"route_type_monorail", L"route_type_river", L"route_type_ropeway",    L"route_type_highspeed_tram",
        L"route_type_unknown",
    };
    return kNames[std::min<std::size_t>(type, std::size(kNames) - 1)];
}

/// Nothing for a walk.
std::wstring MakeRouteNumbersXml(City& city, const RoutePath::Segment& segment) {
    BaseQueryCache& queries = city.GetQueryCache();
    std::map<std::uint32_t, std::multiset<std::wstring>> numbers;
    for (const auto& [boarding, alighting] : segment.alternatives) {
        const std::uint32_t trip = queries.ctr_rt_stop_query()->key_of(Handles::RouteStopOf(boarding));
        const std::uint32_t route = queries.ctr_route_trip_query()->key_of(trip);
        numbers[queries.ctr_route_query()->type(route)].insert(GetRouteDisplayName(route, city));
    }

    std::wstring xml;
    for (const auto& [type, names] : numbers) {
        xml += std::wstring(L"<route_numbers route_type=\"") + RouteTypeName(type) + L"\" route_type_index=\"" +
               std::to_wstring(type) + L"\">";
        for (const std::wstring& name : names)
            xml += MakeTextXml(L"route_number", name);
        xml += L"</route_numbers>";
    }
    return xml;
}

/// The stations of one way, but not the ends that are points of the map.
class StationsXml {
public:
    StationsXml(City& city, const RoutePath& path) : m_city(city), m_path(path) {}

    std::wstring Make() {
        const std::size_t legs =
            m_path.vertices.empty() ? 0 : std::min(m_path.vertices.size() - 1, m_path.segments.size());
        for (std::size_t leg = 0; leg < legs; ++leg)
            if (m_path.vertices[leg])
                AddDeparture(leg);
        if (m_hasFirst && !m_hasLast && m_path.vertices[legs])
            Add(L"station_type_last", legs, {});
        return MakeElementXml(L"route_items", m_items);
    }

private:
    void AddDeparture(std::size_t leg) {
        const bool goesOn = bool(m_path.vertices[leg + 1]);
        Add(TypeOfDeparture(m_path.segments[leg].mark, goesOn), leg,
            goesOn ? MakeRouteNumbersXml(m_city, m_path.segments[leg]) : L"");
    }

    const wchar_t* TypeOfDeparture(bool isWalk, bool goesOn) {
        if (!std::exchange(m_hasFirst, true))
            return L"station_type_first";
        if (!goesOn) {
            m_hasLast = true;
            return L"station_type_last";
        }
        if (std::exchange(m_isWalking, isWalk) == isWalk)
            return L"station_type_change";
        return isWalk ? L"station_type_change_out" : L"station_type_change_in";
    }

    void Add(const wchar_t* type, std::size_t vertex, const std::wstring& routeNumbers) {
        const std::uint32_t station = Handles::StationOf(m_path.vertices[vertex]);
        m_items += std::wstring(L"<item type=\"") + type + L"\">" +
                   MakeTextXml(L"name", GetStationDisplayName(station, m_city)) + routeNumbers + L"</item>";
    }

    City& m_city;
    const RoutePath& m_path;
    std::wstring m_items;
    bool m_hasFirst = false;
    bool m_hasLast = false;
    bool m_isWalking = false;
};

} // namespace

std::vector<RoutePointCriteria> ReadRouteStops(const RouteCriteria& criteria) {
    std::vector<RoutePointCriteria> stops{ReadRoutePoint(criteria.GetHelper(), RoutePointRole::Start)};
    for (int index = 0; index < criteria.ReadMiddleStopCount(); ++index)
        stops.push_back(ReadRoutePoint(criteria.GetHelper(), RoutePointRole::Middle, index));
    stops.push_back(ReadRoutePoint(criteria.GetHelper(), RoutePointRole::End));
    return stops;
}

std::wstring DescribeStops(const std::vector<RoutePointCriteria>& stops) {
    std::wstring text;
    for (const RoutePointCriteria& stop : stops)
        text += (text.empty() ? L"«" : L" - «") + stop.title + L"»";
    return text;
}

std::wstring MakeSearchCriteriaXml(City& city, const RouteCriteria& criteria,
                                   const std::vector<RoutePointCriteria>& stops, bool withOptimizeType) {
    const MapGeography& geography = city.GetGeography();
    const auto settings = criteria.ReadRouteSettings();
    const VeskRouting::PrioritiesPtr priorities = ReadPriorities(settings);

    std::wstring points;
    for (std::size_t index = 0; index < stops.size(); ++index) {
        points += MakeStopXml(geography, stops[index]);
        if (priorities)
            for (const VeskRouting::LinkedPointPtr& point : priorities->GetPriorities(index))
                points += MakePriorityXml(geography, *point);
    }

    std::wstring xml = MakeElementXml(L"stops", points);
    if (settings && withOptimizeType)
        xml += MakeElementXml(L"optimize_type",
                              OptimizeTypeName(Ask(settings, &VeskHidden::IRouteSettingsPriv::GetRouteOption)));
    return MakeElementXml(L"search_criteria", xml);
}

std::wstring MakeCarResultXml(City& city, const VeskRouting::DirectionsPtr& route) {
    if (!route)
        return {};
    std::wstring items;
    route->ForEach([&](const VeskRouting::DirectionItemPtr& item) { items += MakeDirectionXml(city, *item); });
    return MakeElementXml(L"search_result",
                          MakeElementXml(L"date", FormatFeedbackDateTm(route->GetDepartureTime(), true)) +
                              MakeElementXml(L"route_itemes", items));
}

std::wstring MakeTripResultXml(City& city, const TransportPaths& ways) {
    std::wstring xml;
    for (const auto& way : ways)
        xml += StationsXml(city, *way).Make();
    return xml.empty() ? xml : MakeElementXml(L"search_result", xml);
}

} // namespace Feedback
