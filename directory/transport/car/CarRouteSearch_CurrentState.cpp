#include "directory/transport/car/CarRouteSearch_CurrentState.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/system/HtmlClipboard.h"
#include "core/text/Counts.h"
#include "directory/transport/car/CarRouteInfoCardsController.h"
#include "directory/transport/car/CarRoutePoints.h"
#include "directory/transport/car/DetailMapToggle.h"
#include "directory/transport/car/RouteItems.h"
#include "map/ui/RouteSearchState.h"
#include "strings/CarRouteText.h"

#include <sstream>

using namespace VeskCore;
using namespace VeskRouting;

namespace {

/// By RouteTurnType.
constexpr std::array kTurnImages{
    L"vesk:route_print_str", L"vesk:route_print_sl_l", L"vesk:route_print_l", L"vesk:route_print_sh_l",
    L"vesk:route_print_t",   L"vesk:route_print_sh_r", L"vesk:route_print_r", L"vesk:route_print_sl_r",
};

} // namespace

CarRouteState::CarRouteSearch_CurrentState(DirectoryTransport& directory, RouteStorage storage)
    : m_directory(&directory), m_storage(std::move(storage)) {}

CarRouteState::~CarRouteSearch_CurrentState() = default;

RouteStopList& CarRouteState::GetStopList() const {
    return GetContext().GetRouteSearchState().GetStopList();
}

std::vector<int> CarRouteState::GetRoutePoints() const {
    const DirectionsPtr route = GetDirections();
    std::vector<int> points;
    for (int index = 0; route && index < route->GetCount(); ++index)
        if (IsRoutePoint(*route->GetItem(index)))
            points.push_back(index);
    return points;
}

CarRouteState::PointSummary CarRouteState::GetPointSummary(int point) const {
    const DirectionsPtr route = GetDirections();
    DirectionItemPtr item = route ? route->GetItem(point) : nullptr;
    if (!item || !IsRoutePoint(*item))
        return {};

    PointSummary summary;
    int next = point;
    do {
        summary.length += item->GetTotal(kMetricLength);
        summary.duration += item->GetTotal(kMetricTime);
        item = route->GetItem(++next);
    } while (item && !IsRoutePoint(*item));
    summary.instructionCount = next - point - 1;
    return summary;
}

int CarRouteState::CountRoutePoints(int item) const {
    return static_cast<int>(std::ranges::count_if(GetRoutePoints(), [&](int point) { return point < item; }));
}

std::wstring CarRouteState::MakeImageSrcByRoute(const IDirectionItem& item) {
    const InstructionPtr instruction = item.GetInstruction();
    if (std::dynamic_pointer_cast<const StopUTurnCodeInstruction>(instruction))
        return kTurnImages[kUTurn];

    const auto cross = std::dynamic_pointer_cast<const CrossCodeInstruction>(instruction);
    return cross && cross->turn >= kStraightOn && cross->turn <= kBearRight ? kTurnImages[cross->turn] : L"";
}

std::wstring CarRouteState::MakePointMarkerImage(int pointNumber) {
    return L"vesk:small_bubble" + ColumnLabel(pointNumber);
}

std::wstring CarRouteState::MakePartLink(int item) {
    return std::wstring(CarRouteInfoCardsController::kLinkPrefix) + std::to_wstring(item);
}

CarRouteState::PreviewCommand_ToggleMapVisbility& CarRouteState::GetDetailMapToggle() {
    if (!m_detailMapToggle)
        m_detailMapToggle = MakeObject<PreviewCommand_ToggleMapVisbility>(GetDirectory());
    return *m_detailMapToggle.Get();
}

void CarRouteState::AddCopyRouteCommand(IControlSet* menu) {
    Tell(menu, &IControlSet::AddControl,
         VeskUtil::MakeProxyVisibleCommand([self = shared_from_this()] { self->CopyWholeRoute(); },
                                           L"02000CellCtx:0500", L"Vesk.CellCtx.Copy", CarRouteText::kCopyWholeRoute));
}

void CarRouteState::CopyWholeRoute() {
    std::wostringstream text;
    std::wostringstream html;
    WriteRouteDescription(CellAdditionalContentTypeClipboardRawText, text, true);
    WriteRouteDescription(CellAdditionalContentTypeClipboardHTML, html, true);
    CopyHtmlToClipboard(html.str(), text.str());
}

void CarRouteState::ClearRoutePriorities() {
    if (CarRoutingEngine* router = GetDirectory().GetCity().GetCarRouter())
        router->ClearPriorities();
    GetContext().GetRouteSearchState().RunRouteSearch();
}

void CarRouteState::FindBackwardRoute() {
    const auto criteria = GetContext().GetDirectoryCollection().GetCurrentCriteria();
    if (!criteria)
        return;

    FillCarRouteStops(criteria, GetStopList());
    GetStopList().Reverse();
    GetContext().GetRouteSearchState().RunRouteSearch();
}

void CarRouteState::ClearRoute() {
    GetContext().GetRouteSearchState().ClearRoute();
}
