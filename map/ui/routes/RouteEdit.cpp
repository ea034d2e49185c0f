#include "map/ui/routes/RouteEdit.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/log/Log.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/IRoutePath.h"

RouteStopList& StopListOf(BaseViewThreadContext& context) {
    return context.GetRouteSearchState().GetStopList();
}

RouteStopEntry PointedStop(BaseViewThreadContext& context, jqMap::tagGeoPoint point) {
    const LocationRecord place = context.GetLocationResolver().ResolvePointed(point);
    return {.point = place.GetPoint(), .feature = place.feature, .name = place.name, .title = place.title};
}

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

void FinishRouteEdit(BaseViewThreadContext& context, IRoutePath& path, bool commit, const RouteStopEntry& moved) {
    if (!commit)
        return context.GetMapView().GetView().Invalidate();

    path.StoreToStopList(moved);
    context.GetRouteSearchState().RunRouteSearch();
}

void LogRouteFailure(const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"RoutePath") << error.what();
}
