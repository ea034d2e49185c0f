#include "directory/transport/trip/Places.h"

#include "api/idl/Callouts.h"
#include "app/view/actions/ViewMarks.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "core/text/Counts.h"
#include "core/text/Escaping.h"
#include "directory/TransportNames.h"
#include "directory/transport/CalloutExtent.h"
#include "directory/transport/cells/ExpandableTransportCell.h"
#include "map/engine/project/IJQMapLayer.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "strings/TransportText.h"

#include <numeric>

using enum RoutePartOutput;

namespace {

constexpr int kScaleOfPoint = 10000;
constexpr int kNoPoint = -1;
constexpr std::wstring_view kPlaceStyle = L"color:#40641b;";

UINT LabelOf(Station::Kind kind) {
    constexpr std::pair<Station::Kind, UINT> kLabels[] = {
        {Station::Kind::FirstBoarding, TransportText::kBoardAt},
        {Station::Kind::FirstWalk, TransportText::kWalkFrom},
        {Station::Kind::Transfer, TransportText::kChange},
        {Station::Kind::TransferOnFoot, TransportText::kChangeOnFoot},
        {Station::Kind::WalkedTo, TransportText::kWalkTo},
        {Station::Kind::LastAlighting, TransportText::kAlightAt},
        {Station::Kind::LastWalkedTo, TransportText::kWalkToEnd},
    };
    return std::ranges::find(kLabels, kind, &std::pair<Station::Kind, UINT>::first)->second;
}

} // namespace

void TerminalPoint::WriteHtml(std::wstring& out, bool expanded, RoutePartOutput output) const {
    if (output == ClipboardText) {
        out += m_title + L"\r\n";
        return;
    }

    const std::wstring title = HtmlEscape(m_title);
    if (output != View || !expanded) {
        out += L"<p style='margin:3px 0px 0px;'>" + title + L"</p>";
        return;
    }

    const std::wstring marker = L"<img src='vesk:small_bubble" + ColumnLabel(m_kind) + L"'>";
    out += L"<div class='tr-pictured tr-point'>" +
           MakeNumberedLink(kRoutePartLink, m_linkId, kPlaceStyle, marker + title) + L"</div>";
}

bool TerminalPoint::SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const {
    if (linkId != m_linkId)
        return false;

    path.SetActivePoint(m_kind);
    return true;
}

void TerminalPoint::FocusOnMap(MapView& map, PublicTransportRoutePath&) const {
    map.GetView().EnsureVisible(map.GetView().GetRectForScale(m_point, kScaleOfPoint));
    map.RefreshRoute();
}

Station::Station(City& city, Kind kind, std::uint32_t station, std::uint32_t stop, std::uint32_t linkId)
    : m_city(city), m_label(LoadStringResource(LabelOf(kind))), m_name(GetStationDisplayName(station, city)),
      m_stops(GetStopsOfStation(city, station)), m_stop(stop), m_linkId(linkId) {}

void Station::WriteHtml(std::wstring& out, bool expanded, RoutePartOutput output) const {
    if (output == ClipboardText) {
        out += m_label + m_name + L"\r\n";
        return;
    }

    const std::wstring name = HtmlEscape(m_name);
    out += L"<p style='margin:3px 0px 0px;'><b>" + m_label + L"</b>";
    if (output == View && expanded)
        out += MakeNumberedLink(kRoutePartLink, m_linkId, kPlaceStyle, name);
    else
        out += L"<span style='" + std::wstring(kPlaceStyle) + L"'>" + name + L"</span>";
    out += L"</p>";
}

bool Station::SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const {
    if (linkId != m_linkId)
        return false;

    for (const std::uint32_t stop : m_stops)
        path.AddStationStop(stop, true);
    path.SetActivePoint(kNoPoint);
    return true;
}

void Station::FocusOnMap(MapView& map, PublicTransportRoutePath& path) const {
    auto& stops = *m_city.GetQueryCache().ctr_st_stop_query();
    const jqMap::IJQMapLayer* layer = m_city.GetNamedLayers().GetLayer(static_cast<int>(stops.layer(m_stop)));
    if (!layer)
        return;

    const ScopedCalloutExtent keptInSight(map.GetContext(), path.GetExtent());
    map.ShowObjectCalloutById(layer->GetId(), stops.oid(m_stop));
}

std::vector<std::uint32_t> GetStopsOfStation(City& city, std::uint32_t station) {
    const VeskData::row_range rows = city.GetQueryCache().ctr_st_stop_query()->rows_of(station);
    std::vector<std::uint32_t> stops(rows.count);
    std::iota(stops.begin(), stops.end(), rows.first);
    return stops;
}
