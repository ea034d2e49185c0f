#include "map/ui/RouteStopList.h"

#include "city/City.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/routes/CarTransportTypes.h"
#include "routing/car/network/NetworkRecords.h"

#include <algorithm>
#include <stdexcept>

// The entries, the transport type and the listeners. What the list says of itself is in routes/RouteCriteria.cpp.

namespace {

constexpr int kLeastCount = 2;

bool IsBlank(const RouteStopEntry& entry) {
    return entry.IsEmpty() && !entry.IsUnfound();
}

} // namespace

RouteStopList::RouteStopList(City& city, LocationResolver& places)
    : m_city(city), m_places(places), m_entries(kLeastCount) {}

int RouteStopList::Resolve(int index) const {
    if (!IsValidIndex(index))
        throw std::out_of_range("Stop index is out of range!");
    return index == -1 ? GetCount() - 1 : index;
}

std::wstring RouteStopList::GetStopTitle(int index) const {
    return IsValidIndex(index) ? m_entries[Resolve(index)].name : std::wstring();
}

bool RouteStopList::IsStopEmpty(int index) const {
    return index < 0 || index >= GetCount() || m_entries[index].IsEmpty();
}

bool RouteStopList::IsEmpty() const {
    return std::ranges::all_of(m_entries, &RouteStopEntry::IsEmpty);
}

// The ends

RouteStopList::Ends RouteStopList::FindEnds() const {
    std::vector<int> filled;
    for (int index = 0; index < GetCount(); ++index)
        if (!IsBlank(m_entries[index]))
            filled.push_back(index);

    const int last = GetCount() - 1;
    return {.start = filled.empty() || filled.front() == last ? 0 : filled.front(),
            .finish = filled.size() > 1 ? filled.back() : last};
}

int RouteStopList::GetStartIndex() const {
    return GetEnds().start;
}

int RouteStopList::GetFinishIndex() const {
    return GetEnds().finish;
}

bool RouteStopList::IsReady() const {
    const Ends ends = GetEnds();
    return !IsStopEmpty(ends.start) && !IsStopEmpty(ends.finish);
}

void RouteStopList::OnCountChanged() {
    m_publicTransportEnds = FindEnds();
    Notify();
}

// Changing the points

RouteStopEntry RouteStopList::Complete(RouteStopEntry entry) {
    LocationRecord place{entry.point.x, entry.point.y, entry.feature, entry.stationId, entry.name, entry.title};
    m_places.Complete(place);

    // The ids of a search that a plug-in has made are not of this count.
    std::uint32_t stopId = entry.stopId;
    while (stopId == 0) {
        ++m_lastStopId;
        if (std::ranges::count(m_entries, m_lastStopId, &RouteStopEntry::stopId) == 0)
            stopId = m_lastStopId;
    }
    return {place.GetPoint(), place.feature, place.stationId, place.name, place.title, stopId};
}

void RouteStopList::SetStart(RouteStopEntry entry) {
    m_entries.front() = Complete(std::move(entry));
    m_publicTransportEnds.start = 0;
    Notify();
}

void RouteStopList::SetFinish(RouteStopEntry entry) {
    m_entries.back() = Complete(std::move(entry));
    m_publicTransportEnds.finish = GetCount() - 1;
    Notify();
}

void RouteStopList::InsertStop(RouteStopEntry entry) {
    m_entries.insert(m_entries.end() - 1, Complete(std::move(entry)));
    OnCountChanged();
}

void RouteStopList::AppendStop(RouteStopEntry entry) {
    m_entries.push_back(Complete(std::move(entry)));
    OnCountChanged();
}

void RouteStopList::SetStopPoint(int index, jqMap::tagGeoPoint point, const std::wstring& name,
                                 const std::wstring& title) {
    RouteStopEntry& entry = m_entries[Resolve(index)];
    entry = Complete({.point = point, .name = name, .title = title});
    Notify();
}

bool RouteStopList::SetStopFeature(int index, const ComPtr<VeskCore::IFeature>& feature, std::uint32_t stationId,
                                   const std::wstring& name) try {
    RouteStopEntry& entry = m_entries[Resolve(index)];
    entry = Complete({.feature = feature, .stationId = stationId, .name = name});
    Notify();
    return true;
} catch (const std::exception&) {
    return false;
}

bool RouteStopList::ClearStop(int index, const std::wstring& unfoundText) try {
    m_entries[Resolve(index)] = {.name = unfoundText};
    Notify();
    return true;
} catch (const std::exception&) {
    return false;
}

bool RouteStopList::RemoveStop(int index) {
    if (!IsValidIndex(index))
        return false;
    if (GetCount() == kLeastCount)
        return ClearStop(index);

    m_entries.erase(m_entries.begin() + Resolve(index));
    OnCountChanged();
    return true;
}

bool RouteStopList::SwapStops(int index, int offset) {
    const std::int64_t other = std::int64_t{index} + offset;
    if (index < 0 || index >= GetCount() || other < 0 || other >= GetCount())
        return false;

    std::swap(m_entries[index], m_entries[other]);
    Notify();
    return true;
}

bool RouteStopList::Reverse() {
    if (!IsReady())
        return false;

    std::erase_if(m_entries, IsBlank);
    std::ranges::reverse(m_entries);
    OnCountChanged();
    return true;
}

void RouteStopList::Clear() {
    m_entries.assign(kLeastCount, {});
    OnCountChanged();
}

// The transport type

void RouteStopList::SetTransportType(const std::wstring& type) {
    if (type == kPublicTransport)
        return m_city.HasTransportNetwork() ? TakeTransportType(type) : ResetToCarType();
    if (!m_city.HasRoadNetwork())
        return TakeTransportType(kPublicTransport);

    if (FindCarTransportType(m_city, type) >= 0)
        m_lastCarType = type;
    ResetToCarType();
}

void RouteStopList::ResetToCarType() {
    if (m_lastCarType.empty())
        if (const std::vector<CarTransportType> types = GetCarTransportTypes(m_city); !types.empty())
            m_lastCarType = types.front().code;
    TakeTransportType(m_lastCarType.empty() ? m_transportType : m_lastCarType);
}

void RouteStopList::TakeTransportType(std::wstring type) {
    if (!IsPublicTransport())
        m_publicTransportEnds = FindEnds();
    m_transportType = std::move(type);
    Notify();
}

// The listeners

void RouteStopList::AddListener(IRouteSettingsStopsChangeListener* listener) {
    if (const auto known = std::ranges::find(m_listeners, listener, &Listener::object); known != m_listeners.end())
        known->muted = false;
    else
        m_listeners.push_back({listener});
}

void RouteStopList::RemoveListener(IRouteSettingsStopsChangeListener* listener) {
    std::erase_if(m_listeners, [&](const Listener& known) { return known.object == listener; });
}

void RouteStopList::MuteListenerOnce(IRouteSettingsStopsChangeListener* listener) {
    if (const auto known = std::ranges::find(m_listeners, listener, &Listener::object); known != m_listeners.end())
        known->muted = true;
}

void RouteStopList::PrepareRoutes() const try {
    m_city.PrepareRoutes(m_routeCriterion == kFastestRoute ? VeskRouting::kMetricTime : VeskRouting::kMetricLength,
                         std::max(FindCarTransportType(m_city, m_lastCarType), 0));
} catch (const std::exception&) {
    // The search will tell what is wrong.
}

void RouteStopList::Notify() {
    if (!IsEmpty())
        PrepareRoutes();

    const std::vector<Listener> listeners = m_listeners;
    for (Listener& listener : m_listeners)
        listener.muted = false;

    for (const Listener& listener : listeners)
        if (!listener.muted && std::ranges::count(m_listeners, listener.object, &Listener::object) != 0)
            listener.object->OnStopsChanged();
}
