#include "directory/transport/cells/RouteCellController.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/ParseUnsigned.h"
#include "data/file/vesk_data_file.h"
#include "directory/TransportNames.h"
#include "directory/TransportRasterSet.h"
#include "directory/transport/cells/ExpandableTransportCell.h"
#include "feedback/FeedbackRepository.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "platform/windows/Input.h"
#include "strings/FeedbackText.h"
#include "strings/TransportText.h"

using namespace VeskData;

namespace {

constexpr std::wstring_view kToggleLink = L"toggle_expand";
constexpr std::wstring_view kUnfoldTripLink = L"vesk_expand_button:";
constexpr std::wstring_view kTripLink = L"vesk_route_trip:";
constexpr std::wstring_view kRouteStopLink = L"vesk_show_rtstop:";
constexpr std::wstring_view kFeedbackLink = L"vesk_feedback:";

constexpr std::wstring_view kStopStyle = L"color:#40641b;";
constexpr std::wstring_view kActionStyle = L"color:#1f91a2;";

/// The types of a trip that goes round: its last row repeats its first stop, or it goes on from there to the first.
constexpr std::uint32_t kClosedRing = 1;
constexpr std::uint32_t kEndlessRing = 2;

struct RouteTrip {
    std::uint32_t type;
    row_range routeStops;
    std::wstring title;
    bool expanded = false;
};

std::optional<std::uint32_t> NumberAfter(std::wstring_view link, std::wstring_view prefix) {
    return link.starts_with(prefix) ? ParseUnsigned(link.substr(prefix.size())) : std::nullopt;
}

class RouteCellController final : public ExpandableTransportCell {
public:
    RouteCellController(DirectoryTransport& directory, std::uint32_t route)
        : ExpandableTransportCell(directory, false), m_route(route) {}

    HRESULT OnLink(BSTR text) override {
        return ApiCall([&] {
            const std::wstring_view link = RequireText(text);
            if (link == kToggleLink)
                return OnClick(text);
            if (const auto index = NumberAfter(link, kUnfoldTripLink))
                return ToggleTrip(*index);
            if (const auto routeStop = NumberAfter(link, kRouteStopLink))
                return Mark({*routeStop, 1}, 0);
            if (const auto index = NumberAfter(link, kTripLink))
                return MarkTrip(*index);
            if (link == kFeedbackLink)
                return ReportError();
            return GetDirectory().HandleLink(link, false) ? S_OK : S_FALSE;
        });
    }

private:
    BaseQueryCache& Queries() const { return GetDirectory().GetCity().GetQueryCache(); }
    const table_set& Tables() const { return GetDirectory().GetCity().GetDataFile().get_tables(); }

    std::wstring MakeHtml() override {
        std::wstring html = L"<div class='tr-line'>" + MakeTitleHtml();
        if (IsExpanded()) {
            html += MakeKeyStopsHtml() + L"<div class='tr-below'" + std::wstring(kScreenOnly) + L">" +
                    MakeNumberedLink(DirectoryTransport::kLineLink, m_route, kActionStyle,
                                     LoadStringResource(TransportText::kShowRoute)) +
                    L"</div>";
            LoadTrips();
            for (std::uint32_t index = 0; index < m_trips.size(); ++index)
                html += MakeTripHtml(index);
            if (GetContext().IsFeedbackEnabled())
                html += MakeFeedbackButton();
        }
        return OnPanel(html + L"</div>", true);
    }

    static std::wstring MakeFeedbackButton() {
        return L"<table" + std::wstring(kScreenOnly) +
               L" style='border-collapse: collapse; border: 0; margin: 1px 0 0;'><tr><td width='100%'></td>"
               L"<td style='padding-left:8px;'><a href='" +
               std::wstring(kFeedbackLink) + L"'><img src='vesk:feedback' tooltip_caption='" +
               LoadStringResource(FeedbackText::kDescribeRouteError) +
               L"' tooltip_icon='vesk:feedback'></a></td></tr></table>";
    }

    HRESULT ReportError() {
        Feedback::FeedbackRepository* feedback = GetContext().GetFeedbackRepository();
        if (!feedback)
            return S_FALSE;
        // The dialog may outlive the search's results.
        const ComPtr<RouteCellController> self(this);
        feedback->ReportRouteError(GetRouteDisplayName(m_route, GetDirectory().GetCity()), GetTypeName());
        return S_OK;
    }

    std::wstring GetTypeName() const {
        return GetTransportTypeName(static_cast<int>(Queries().ctr_route_query()->type(m_route)),
                                    GetDirectory().GetCity());
    }

    std::wstring MakeTitleHtml() const {
        const int type = static_cast<int>(Queries().ctr_route_query()->type(m_route));
        std::wstring title = GetRouteDisplayName(m_route, GetDirectory().GetCity());
        if (const std::wstring typeName = GetTypeName(); !typeName.empty())
            title += L", " + typeName;

        return L"<div class='tr-pictured'><a class='tr-title' href='" + std::wstring(kToggleLink) + L"'><img src='" +
               MakeTransportTypeImageName(type) + L"'><span style='color:#222222;font-weight:bold;'>" +
               HtmlEscape(title) + L"</span></a></div>";
    }

    std::wstring MakeKeyStopsHtml() const {
        if (!Tables().get<tbl_ctr_keystop>())
            return {};

        auto& keyStops = *Queries().ctr_keystop_query();
        const row_range rows = keyStops.rows_of(m_route);
        std::wstring html;
        for (std::uint32_t row = rows.first; row < rows.first + rows.count; ++row) {
            const std::uint32_t station = keyStops.station(row);
            const std::wstring name = HtmlEscape(GetStationDisplayName(station, GetDirectory().GetCity()));
            const bool isEnd = row == rows.first || row == rows.last();
            html += row == rows.first ? L"" : L" -&nbsp;";
            html += MakeNumberedLink(DirectoryTransport::kStationLink, station, kStopStyle,
                                     isEnd ? L"<b>" + name + L"</b>" : name);
        }
        return html.empty() ? html : L"<div class='tr-below'>" + html + L"</div>";
    }

    std::wstring MakeTripHtml(std::uint32_t index) const {
        const RouteTrip& trip = m_trips[index];
        const wchar_t* arrow = trip.expanded ? L"<img src='vesk:expanded'>" : L"<img src='vesk:collapsed'>";
        std::wstring html = L"<div class='tr-trip'>" +
                            MakeNumberedLink(kUnfoldTripLink, index, {}, arrow, kScreenOnly) +
                            MakeNumberedLink(kTripLink, index, kActionStyle, MakeTripTitle(trip)) + L"</div>";
        if (!trip.expanded)
            return html;

        for (std::uint32_t step = 0; step < trip.routeStops.count; ++step) {
            const std::uint32_t routeStop = trip.routeStops.first + step;
            const std::wstring text =
                FillStringResource(TransportText::kStop, {{L"{st_name}", MakeStopName(routeStop)}});
            html +=
                L"<div class='tr-stop'>" + MakeNumberedLink(kRouteStopLink, routeStop, kStopStyle, text) + L"</div>";
        }
        return html;
    }

    /// Both are HTML.
    std::wstring MakeTripTitle(const RouteTrip& trip) const {
        if (!trip.title.empty())
            return HtmlEscape(trip.title);
        if (trip.type == kClosedRing || trip.type == kEndlessRing)
            return LoadStringResource(TransportText::kRing);
        return FillStringResource(TransportText::kFromTo, {{L"{st_name1}", MakeStopName(trip.routeStops.first)},
                                                           {L"{st_name2}", MakeStopName(trip.routeStops.last())}});
    }

    std::wstring MakeStopName(std::uint32_t routeStop) const {
        const std::uint32_t stop = Queries().ctr_rt_stop_query()->st_stop(routeStop);
        return HtmlEscape(GetStationDisplayName(Queries().ctr_st_stop_query()->key_of(stop), GetDirectory().GetCity()));
    }

    void LoadTrips() {
        if (!m_trips.empty() || !Tables().get<tbl_ctr_route_trip>() || !Tables().get<tbl_ctr_rt_stop>())
            return;

        auto& trips = *Queries().ctr_route_trip_query();
        auto& routeStops = *Queries().ctr_rt_stop_query();
        const row_range rows = trips.rows_of(m_route);
        for (std::uint32_t trip = rows.first; trip < rows.first + rows.count; ++trip)
            m_trips.push_back(
                {trips.type(trip), {routeStops.first_row_of(trip), routeStops.count_of(trip)}, trips.name(trip)});
    }

    HRESULT ToggleTrip(std::uint32_t index) {
        if (index >= m_trips.size())
            return S_FALSE;

        m_trips[index].expanded = !m_trips[index].expanded;
        Refresh();
        return S_OK;
    }

    HRESULT MarkTrip(std::uint32_t index) const {
        if (index >= m_trips.size())
            return S_FALSE;

        const RouteTrip& trip = m_trips[index];
        const bool goesOnFromLast = trip.type == kEndlessRing || trip.routeStops.count == 0;
        return Mark(trip.routeStops, goesOnFromLast ? trip.routeStops.count : trip.routeStops.count - 1);
    }

    /// Shows the whole line, and highlights those route stops and the stretches that follow the first of them.
    HRESULT Mark(row_range routeStops, std::uint32_t stretches) const {
        GetContext().GetMapObjectInfoActions().ShowTransportRoute(m_route, false, true);

        MapView& map = GetDirectory().GetMap();
        if (const auto path = map.GetTransportRoutePath(false, false, false)) {
            for (std::uint32_t step = 0; step < stretches; ++step)
                path->AddRouteStopSegments(routeStops.first + step, true);
            for (std::uint32_t step = 0; step < routeStops.count; ++step)
                path->AddStationStop(Queries().ctr_rt_stop_query()->st_stop(routeStops.first + step), true);
        }
        map.RefreshRoute();
        SetFocus(map.Handle());
        return S_OK;
    }

    std::uint32_t m_route;
    /// Read when the card is first expanded.
    std::vector<RouteTrip> m_trips;
};

} // namespace

ComPtr<VeskCore::IDirectoryViewCellController> CreateRouteLineCell(DirectoryTransport& directory, std::uint32_t route) {
    return MakeObject<RouteCellController>(directory, route);
}
