#include "map/ui/routes/RouteEdit.h"

#include "core/log/Log.h"

KnownStops::KnownStops(const RouteStopList& stops, const RouteStopEntry& moved) {
    for (int index = 0; index < stops.GetCount(); ++index)
        m_entries.push_back(stops.GetEntry(index));
    m_entries.push_back(moved);
}

RouteStopEntry KnownStops::Refine(RouteStopEntry entry) const {
    const auto found = std::ranges::find(m_entries, entry.point, &RouteStopEntry::point);
    if (found == m_entries.end())
        return entry;
    RouteStopEntry known = *found;
    known.stopId = entry.stopId;
    return known;
}

void LogRouteFailure(const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"RoutePath") << error.what();
}
