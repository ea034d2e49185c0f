#include "directory/transport/car/CarRouteCellsMaker.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/transport/car/CellCtlCarRoute_Stop.h"
#include "directory/transport/car/RouteItems.h"
#include "directory/transport/cells/CellCtlAdvert.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "platform/objects/ExtendedObject.h"
#include "routing/car/CarRoutingEngine.h"
#include "strings/CarRouteText.h"
#include "strings/MapPanelText.h"
#include "strings/MapRouteText.h"

#include <sstream>

using namespace VeskCore;
using namespace VeskRouting;

namespace {

constexpr std::wstring_view kAddStopLink = L"vesk_add_new_stop";
constexpr std::wstring_view kClearPrioritiesLink = L"vesk_clear_priorities";
constexpr std::wstring_view kBackwardLink = L"vesk_find_backward_route";
constexpr std::wstring_view kClearLink = L"vesk_clear_route";
constexpr std::wstring_view kShowGeoLink = L"vesk_show_geo:";

constexpr std::wstring_view kWholeWidthProperty = L"Vesk.Print.WholeWidth";
constexpr auto kLinkColour = L"#358d99";
constexpr auto kPriorityColour = L"rgb(140, 140, 140)";
constexpr auto kRemoveColour = L"rgb(0, 104, 209)";
constexpr int kCurrentScale = 0;

using StatePtr = std::shared_ptr<CarRouteState>;

std::wstring LinkHtml(std::wstring_view href, std::wstring_view colour, std::wstring_view html) {
    return FillText(L"<a style=\"color:{colour};\" href=\"{href}\">{html}</a>",
                    {{L"{colour}", colour}, {L"{href}", href}, {L"{html}", html}});
}

std::wstring IconLinkHtml(std::wstring_view href, std::wstring_view icon, UINT text) {
    return FillText(L"<a href=\"{href}\"><img style=\"margin-right:4px;\" src=\"{icon}\"></a>&nbsp;",
                    {{L"{href}", href}, {L"{icon}", icon}}) +
           LinkHtml(href, kLinkColour, LoadStringResource(text));
}

/// Names the vehicle of the search, with the HTML of a remark after it, and offers the others.
std::wstring MakeHeaderHtml(BaseViewThreadContext& context, std::wstring_view icon, std::wstring_view remark) {
    const RouteStopList& stops = context.GetRouteSearchState().GetStopList();
    std::wostringstream html;
    html << kRouteCardStyle << L"<div style=\"color:#333333; background-color:#f2f9f5; padding:5px;\"><table><tr>"
         << L"<td style=\"padding-right:8px; padding-top:3px; padding-left:3px\"><img src=\"" << icon << L"\"></td>"
         << L"<td><div style=\"font-size:13px;\">" << LoadStringResource(CarRouteText::kRouteBy)
         << HtmlEscape(stops.GetTransportCaption()) << remark << L"</div>";

    const std::wstring others = stops.MakeSearchAlternateLinks({stops.GetTransportType()}, L"color: #0068d1");
    if (!others.empty())
        html << L"<div style=\"margin-top:3px; font-size:11px;\">"
             << FillStringResource(CarRouteText::kAlsoAvailable, {{L"{link}", others}}) << L"</div>";

    html << L"</td></tr></table></div>";
    return html.str();
}

class CellCtlRouteDoCarSearch final : public DirectoryCellCtlStatic {
public:
    explicit CellCtlRouteDoCarSearch(DirectoryTransport& directory) : m_directory(&directory) {
        SetImages(directory.GetImages());
        SetContent(MakeHeaderHtml(directory.GetContext(), L"vesk:transport_icon32", {}));
    }

    HRESULT OnLink(BSTR link) override {
        return ApiCall([&] { return m_directory->HandleAlternativeLink(BstrView(link)); });
    }

private:
    ComPtr<DirectoryTransport> m_directory;
};

/// These cards tell of the router and the list of stops, which the next search changes. So each writes its HTML at
/// once, and not when it is first scrolled into sight.
class CarRouteCell : public DirectoryCellCtlStatic {
public:
    explicit CarRouteCell(StatePtr state) : m_state(std::move(state)) { SetImages(State().GetDirectory().GetImages()); }

    HRESULT OnLink(BSTR link) override {
        return ApiCall([&] {
            const std::wstring_view href = BstrView(link);
            return FollowOwnLink(href) || State().GetDirectory().HandleLink(href, false) ? S_OK : S_FALSE;
        });
    }

protected:
    CarRouteState& State() const { return *m_state; }
    virtual bool FollowOwnLink(std::wstring_view) { return false; }

private:
    StatePtr m_state;
};

class CellCtlCarRoute_Header final
    : public ExtendedObject<CarRouteCell, IDirectoryPrintableViewCellController, IPropertySet> {
public:
    explicit CellCtlCarRoute_Header(const StatePtr& state) : ExtendedObject(state) {
        const std::wstring beta = L"<sup><span style=\"color:#ed6806;font-size:10px;\">&nbsp;" +
                                  LoadStringResource(CarRouteText::kBeta) + L"</span></sup>";
        SetContent(MakeHeaderHtml(state->GetContext(), L"vesk:car_route32", beta));

        std::wostringstream printed;
        state->WriteRouteHeader(printed);
        m_printContent = printed.str();
    }

    HRESULT OnLink(BSTR link) override {
        return ApiCall([&] { return State().GetDirectory().HandleAlternativeLink(BstrView(link)); });
    }

    HRESULT FillContextMenu(BSTR, IMenu* menu) override {
        return ApiCall([&] { State().AddCopyRouteCommand(menu); });
    }

    HRESULT get_CanPrint(VARIANT_BOOL* can) override {
        return ApiResult(can, [] { return true; });
    }

    HRESULT MakePrintContent(BSTR* html) override {
        return ApiResult(html, [&] { return m_printContent; });
    }

    HRESULT get_PrintImages(IRasterSet** images) override {
        return ApiCall(images, [] { return S_FALSE; });
    }

    HRESULT get_Property(BSTR name, VARIANT* value) override {
        return ApiResult(value, [&] { return BstrView(name) == kWholeWidthProperty; });
    }

    HRESULT put_Property(BSTR, VARIANT) override { return S_FALSE; }

private:
    std::wstring m_printContent;
};

class CellCtlCarRoute_HeaderTime final : public DirectoryCellCtlStatic {
public:
    explicit CellCtlCarRoute_HeaderTime(const CarRouteState& state) {
        const DirectionsPtr route = state.GetDirections();
        const std::wstring distance =
            FormatRouteDistance(state.GetDirectory().GetCity(), route->GetTotal(kMetricLength));
        const std::wstring duration = FormatRouteDuration(route->GetTotal(kMetricTime));

        std::wstring html = L"<div style=\"font: 12px Arial, sans-serif; margin:5px 5px 5px 10px;\">";
        html += Total(MapPanelText::kDistance, distance);
        if (!distance.empty() && !duration.empty())
            html += L" - ";
        html += Total(CarRouteText::kAbout, duration);
        if (const std::wstring roadState = state.GetRoadStateText(); !roadState.empty())
            html += L"<div>" + roadState + L"</div>";
        SetContent(html + L"</div>");
    }

    HRESULT OnLink(BSTR) override { return E_NOTIMPL; }

private:
    static std::wstring Total(UINT label, const std::wstring& value) {
        if (value.empty())
            return {};
        return LoadStringResource(label) + L" <span style=\"color:" + kLinkColour + L"; font-weight:bold;\">" + value +
               L"</span>";
    }
};

class CellCtlCarRoute_AddStop final : public CarRouteCell {
public:
    explicit CellCtlCarRoute_AddStop(const StatePtr& state) : CarRouteCell(state) {
        SetContent(std::wstring(kRouteCardStyle) +
                   L"<div style=\"font: 12px Arial, sans-serif; margin:5px 5px 5px 9px;\">" +
                   IconLinkHtml(kAddStopLink, L"vesk:stdimg_route_addpoint16", CarRouteText::kEditStops) + L"</div>");
    }

private:
    bool FollowOwnLink(std::wstring_view link) override {
        if (link != kAddStopLink)
            return false;
        State().GetContext().GetRouteSearchState().ShowSettingsDialog();
        return true;
    }
};

class CellCtlCarRoute_Transform final : public CarRouteCell {
public:
    explicit CellCtlCarRoute_Transform(const StatePtr& state) : CarRouteCell(state) {
        std::wostringstream html;
        html << kRouteCardStyle << L"<div style=\"font: 12px Arial, sans-serif; margin:5px 5px 5px 9px;\">";
        if (const CarRoutingEngine* router = state->GetDirectory().GetCity().GetCarRouter())
            WritePriorities(html, router->GetAllPriorities());

        html << L"<table width=\"100%\" cellspacing=0 cellpadding=0><tr><td>"
             << IconLinkHtml(kBackwardLink, L"vesk:mk_forw_route", CarRouteText::kReverse)
             << L"</td><td style=\"text-align:right;\">"
             << IconLinkHtml(kClearLink, L"vesk:transport_clear_route", MapRouteText::kClear)
             << L"</td></tr></table></div>";
        SetContent(html.str());
    }

private:
    static std::wstring MakeShowGeoLink(tagGeoPoint point) {
        return std::wstring(kShowGeoLink) + std::to_wstring(point.x) + L':' + std::to_wstring(point.y);
    }

    static void WritePriorities(std::wostream& html, const LinkedPoints& priorities) {
        if (priorities.empty())
            return;

        html << L"<div style=\"color:" << kPriorityColour
             << L"; margin-bottom:10px;\"><div style=\"font-weight:bold;\">"
             << LoadStringResource(CarRouteText::kPreferences) << L"</div>";
        const wchar_t* separator = L"";
        for (const LinkedPointPtr& priority : priorities) {
            const tagGeoPoint point = priority->GetLinkPoint();
            if (point.x != 0 && point.y != 0 && !priority->GetName().empty())
                html << std::exchange(separator, L", ")
                     << LinkHtml(MakeShowGeoLink(point), kPriorityColour, HtmlEscape(priority->GetName()));
        }
        html << L"<span style=\"color:" << kRemoveColour << L";\"> &mdash; </span>"
             << LinkHtml(kClearPrioritiesLink, kRemoveColour, LoadStringResource(CarRouteText::kRemove)) << L"</div>";
    }

    bool FollowOwnLink(std::wstring_view link) override {
        if (link == kClearPrioritiesLink)
            State().ClearRoutePriorities();
        else if (link == kBackwardLink)
            State().FindBackwardRoute();
        else if (link == kClearLink)
            State().ClearRoute();
        else
            return link.starts_with(kShowGeoLink) && ShowPlace(link.substr(kShowGeoLink.size()));
        return true;
    }

    /// False unless the text is "X:Y".
    bool ShowPlace(std::wstring_view place) {
        std::wistringstream in{std::wstring(place)};
        tagGeoPoint point{};
        wchar_t separator = 0;
        if (!(in >> point.x >> separator >> point.y) || separator != L':')
            return false;

        State().GetDirectory().GetMap().GetView().FlashObject(point, kCurrentScale);
        return true;
    }
};

template <class Cell, class... Arguments>
void Append(CellControllers& cells, Arguments&&... arguments) {
    cells.push_back(MakeObject<Cell>(std::forward<Arguments>(arguments)...));
}

} // namespace

bool DirectoryTransport::CarRouteCellsMaker::MakeCells() {
    const auto state = std::make_shared<CarRouteState>(m_directory, m_storage);
    const std::vector<int> points = state->GetRoutePoints();
    if (points.size() < 2)
        return false;

    Append<CellCtlCarRoute_Header>(m_cells, state);
    AddAdvertAndStatistics();
    Append<CellCtlCarRoute_HeaderTime>(m_cells, *state);

    for (const int point : points) {
        const auto stop = MakeObject<CellCtlCarRoute_Stop>(state, point);
        stop->Expand();
        if (points.size() == 2)
            stop->LockExpanded();
        m_cells.push_back(stop);
    }

    Append<CellCtlCarRoute_AddStop>(m_cells, state);
    Append<CellCtlCarRoute_Transform>(m_cells, state);
    return true;
}

void DirectoryTransport::CarRouteCellsMaker::AddAdvertAndStatistics() {
    if (auto advert = CreateTransportAdvertCell(m_directory, TransportAdvertType::Car))
        m_cells.push_back(std::move(advert));
    m_directory.CountRouteSearch(true);
}

ComPtr<IDirectoryViewCellController> CreateRouteDoCarSearchCell(DirectoryTransport& directory) {
    return MakeObject<CellCtlRouteDoCarSearch>(directory);
}
