#include "directory/transport/car/CarRouteInfoCardsController.h"

#include "api/map/CalloutInternal.h"
#include "api/map/MapCOMObject.h"
#include "api/util/values/Geometry.h"
#include "app/view/actions/ViewMarks.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "core/text/Escaping.h"
#include "core/text/ParseUnsigned.h"
#include "directory/transport/CalloutExtent.h"
#include "directory/transport/car/CarRouteSearch_CurrentState.h"
#include "directory/transport/car/InstructionTexts.h"
#include "directory/transport/car/RouteItems.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/CarRoutePath.h"
#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"
#include "map/view/tools/IJQTool.h"
#include "platform/windows/Input.h"
#include "routing/car/CarRoutingEngine.h"
#include "strings/CarRouteText.h"
#include "ui/html/view/ElementHTMLite.h"

using namespace VeskCore;
using namespace VeskRouting;
using Controller = DirectoryTransport::CarRouteInfoCardsController;

namespace {

constexpr const char* kTagPrefix = "direction_part_card:";
constexpr std::wstring_view kLeftArrowId = L"arrow_left_";
constexpr std::wstring_view kRightArrowId = L"arrow_right_";
constexpr int kPartScale = 2000;
constexpr int kCurrentScale = 0;

std::wstring TagOf(int index) {
    return AnsiToWide(kTagPrefix) + std::to_wstring(index);
}

ComPtr<IMapGraphics> GraphicsOf(MapView& map) {
    return QueryAs<IMapGraphics>(&map.GetMapCOMObject());
}

/// Grey, and no link, when the route has no such part.
std::wstring ArrowHtml(const IDrivingDirection& route, int target, std::wstring_view id, const std::wstring& image) {
    if (!route.GetItem(target))
        return L"<img align=middle src=\"" + image + L"_deact\">";

    const std::wstring name(id);
    return L"<a href=\"" + CarRouteState::MakePartLink(target) + L':' + name + L"\"><img align=middle id=\"" + name +
           L"\" src=\"" + image + L"_act\"></a>";
}

std::wstring MakePartCardHtml(City& city, const IDrivingDirection& route, int index) {
    IDirectionItem& part = *route.GetItem(index);
    std::wstring html = LR"(<table width="100%" height="100%"><tr><td><b>)";
    html += HtmlEscape(IsRoutePoint(part) ? part.GetName() : MakeInstructionText(city.GetQueryCache(), part));
    html += L"<br>" + FormatRouteDistance(city, part.GetTotal(kMetricLength)) + L"</b></td></tr>";

    html += LR"(<tr height="1px" vesk_purpose=display-only><td width="100%"><hr color="#dfdfdf" size="1px">)";
    html += ArrowHtml(route, index - 1, kLeftArrowId, L"vesk:dir_part_card_left") + L"&nbsp;&nbsp;";
    html += ArrowHtml(route, index + 1, kRightArrowId, L"vesk:dir_part_card_right");
    return html + L"</td></tr></table>";
}

/// Of a callout that is pinned.
ComPtr<ICallout> RaisePartCard(MapView& map, const IDirectionItem& part, int index) {
    const auto graphics = GraphicsOf(map);
    const auto callout = Ask(graphics, &IMapGraphics::get_GraphicByTag, TagOf(index));
    if (const auto surroundings = SurroundingsOf(GetRouteItemExtent(part)))
        map.GetView().EnsureVisible(*surroundings);
    else
        map.GetView().FlashObject(GetFeatureFirstPoint(part), kCurrentScale);
    Tell(graphics, &IMapGraphics::BringToFront, callout, VARIANT_TRUE);
    return callout.As<ICallout>();
}

/// Where only the user moves the pointer, the map brings the element to it: so the next click hits that too.
void MovePointerTo(const MapView& map, const ComPtr<ICallout>& callout, std::wstring_view elementId) {
    const jqMap::JQCallout* shown = callout.As<Private::ICalloutInternal>()->GetShownCallout();
    if (!shown)
        return;

    WindowParts parts;
    const RECT page = shown->GetContentRect();
    shown->GetTab(shown->GetActiveTab())->GetElement().AddParts(parts, {page.left, page.top});
    const auto element = std::ranges::find(parts, elementId, &WindowPart::anchor);
    if (element == parts.end())
        return;

    const RECT& rect = element->rect;
    POINT centre{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    ClientToScreen(map.Handle(), &centre);
    if (SetCursorPos(centre.x, centre.y))
        return;
    POINT pointer{};
    GetCursorPos(&pointer);
    jqMap::IJQMapView& view = map.GetView();
    view.SetExtent(jqMap::ShiftedExtent(view, {centre.x - pointer.x, centre.y - pointer.y}), {.remember = false});
}

} // namespace

/// Hears one callout, and knows the route that it has marked: by its end the router may have another.
class Controller::CalloutTabEventHandlerCallback final : public ICalloutTabEventHandlerCallback {
public:
    CalloutTabEventHandlerCallback(Controller& controller, DirectionsPtr route, int index)
        : m_controller(controller), m_route(std::move(route)), m_index(index) {}

    void OnAction(ICalloutTab*, const std::wstring& link) override { m_controller.m_directory.HandleLink(link, false); }
    void OnDestroyed(ICalloutTab*) override { m_controller.OnPartCardClosed(*m_route, m_index); }

private:
    Controller& m_controller;
    DirectionsPtr m_route;
    int m_index;
};

Controller::CarRouteInfoCardsController(DirectoryTransport& directory) : m_directory(directory) {}

void Controller::OnPartCardLink(std::wstring_view rest) {
    const std::size_t colon = rest.find(L':');
    const std::wstring_view side = colon == rest.npos ? std::wstring_view() : rest.substr(colon + 1);
    const std::wstring_view number = rest.substr(0, colon);

    const bool isNegative = number.starts_with(L'-');
    const auto index = ParseUnsigned(number.substr(isNegative ? 1 : 0));
    if (!index)
        throw std::invalid_argument("the link names no part of a route");
    if (!isNegative)
        ShowPartCard(static_cast<int>(*index), side == kLeftArrowId    ? Arrow::kLeft
                                               : side == kRightArrowId ? Arrow::kRight
                                                                       : Arrow::kNone);
}

void Controller::ShowPartCard(int index, Arrow arrow) {
    const CarRoutingEngine* router = m_directory.GetCity().GetCarRouter();
    const DirectionsPtr route = router ? router->GetRoute() : nullptr;
    const DirectionItemPtr part = route ? route->GetItem(index) : nullptr;
    if (!part)
        return;

    MapView& map = m_directory.GetMap();
    jqMap::IJQMapView& view = map.GetView();
    if (jqMap::IJQTool* tool = view.GetTool(view.GetCurrentToolId()))
        tool->Reset();

    // First, for this part's own callout would take the new mark away with it.
    view.CloseCallouts();
    Highlight(*route, index);

    const auto callout = m_openParts.contains(index) ? RaisePartCard(map, *part, index) : OpenPartCard(route, index);
    view.InvalidateArea(nullptr, true);
    if (arrow != Arrow::kNone)
        MovePointerTo(map, callout, arrow == Arrow::kLeft ? kLeftArrowId : kRightArrowId);
}

void Controller::Highlight(IDrivingDirection& route, int index) {
    if (route.HasMark(index))
        return;

    route.RemoveMark(std::exchange(m_highlightedPart, index));
    route.AddMark(index);
    m_directory.GetMap().RefreshRoute();
}

ComPtr<ICallout> Controller::OpenPartCard(const DirectionsPtr& route, int index) {
    MapView& map = m_directory.GetMap();
    const IDirectionItem& part = *route->GetItem(index);
    const auto graphics = GraphicsOf(map);
    if (!SurroundingsOf(GetRouteItemExtent(part)))
        map.GetView().FlashObject(GetFeatureFirstPoint(part), kPartScale);

    const auto anchor = VeskUtil::MakeMapPoint(GetFeatureFirstPoint(part));
    const auto callout = Ask(graphics, &IMapGraphics::CreateCallout, anchor, VARIANT_TRUE, nullptr, nullptr);
    Tell(callout, &IGraphicBase::put_Tag, TagOf(index));
    Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeClose);
    Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeLock);

    const auto tab = Ask(callout, &ICallout::AddTab, L"");
    Tell(callout, &ICallout::put_Title, LoadStringResource(CarRouteText::kTitle));
    Tell(tab, &ICalloutTab::putref_Images, m_directory.GetImages());
    Tell(tab, &ICalloutTab::put_Text, MakePartCardHtml(m_directory.GetCity(), *route, index));
    tab.As<Private::ICalloutTabInternal>()->SetTextHidden(true);

    const auto handler = CreateCalloutTabEventHandler();
    handler->SetCallback(std::make_shared<CalloutTabEventHandlerCallback>(*this, route, index));
    ThrowIfFailed(handler->Advise(tab.Get()));
    m_handlers.Add(handler);

    const ScopedCalloutExtent keptInSight(map.GetContext(), GetRouteItemExtent(part), kPartScale);
    Tell(graphics, &IMapGraphics::AddGraphic, callout);
    m_openParts.insert(index);
    return callout;
}

void Controller::OnPartCardClosed(IDrivingDirection& route, int index) {
    m_openParts.erase(index);
    route.RemoveMark(index);
    if (const auto path = m_directory.GetMap().GetCarRoutePath(false, false))
        path->InvalidateGeometry();
    m_directory.GetMap().GetView().Invalidate();
}

void Controller::ClearCards() {
    if (m_openParts.empty())
        return;

    // Each takes its mark with it.
    m_directory.GetMap().GetView().CloseCalloutsByName(kTagPrefix, false, true);
    m_openParts.clear();
}
