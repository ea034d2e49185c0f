#include "map/ui/RouteSearchState.h"

#include "api/idl/Directory.h"
#include "api/idl/Rasters.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/values/CriteriaSet.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "city/City.h"
#include "core/text/StringResource.h"
#include "directory/DirectoryCollection.h"
#include "directory/TransportRasterSet.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/CarTransportTypes.h"
#include "map/ui/routes/RouteGraphic.h"
#include "platform/windows/Input.h"
#include "routing/car/CarRoutingEngine.h"
#include "strings/FrameText.h"
#include "strings/MapRouteText.h"
#include "ui/search/RouteExtendedSettingsDialog.h"
#include "ui/search/TransportTypeSelectCmd.h"

using namespace VeskCore;

namespace {

RouteGraphic* FindRouteGraphic(const BaseViewThreadContext& context) {
    return context.GetFrame() ? context.GetMapView().GetRouteGraphic() : nullptr;
}

int FirstCarIndex(City& city) {
    return city.HasTransportNetwork() ? 1 : 0;
}

} // namespace

RouteSearchState::RouteSearchState(BaseViewThreadContext& context)
    : m_context(context), m_stops(context.GetCity(), context.GetLocationResolver()) {}

RouteSearchState::~RouteSearchState() = default;

void RouteSearchState::RunRouteSearch() {
    const auto hasNetwork = [this] {
        return m_stops.IsPublicTransport() ? m_context.GetCity().HasTransportNetwork()
                                           : m_context.GetCity().HasRoadNetwork();
    };
    // The list falls back to what the city has.
    if (!hasNetwork())
        m_stops.SetTransportType(RouteStopList::kPublicTransport);

    const auto criteria = VeskUtil::CreateCriteriaSet();
    std::wstring transport;
    std::wstring route;
    if (!hasNetwork() || !m_stops.MakeSearchCriteria(criteria, transport, route))
        return;

    const std::wstring heading = LoadStringResource(MapRouteText::kRouteSearch);
    const bool namesNoPlace = m_stops.GetStartCaption().empty() && m_stops.GetFinishCaption().empty();
    const std::wstring description =
        namesNoPlace ? LoadStringResource(FrameText::kNoCriteria) : L"<caption>" + heading + L"</caption>" + route;
    DirectoryCollection& directories = m_context.GetDirectoryCollection();
    directories.Search(criteria, heading + L": " + transport, description);
    if (const auto page = directories.GetPageDirectory(DirectoryCollection::kTransportPageTag))
        directories.ActivatePage(page);
}

void RouteSearchState::ClearRoute() {
    m_stops.Clear();
    RunRouteSearch();
    if (FindRouteGraphic(m_context))
        m_context.GetMapView().ShowRoute(nullptr, false);
}

int RouteSearchState::HitTestStop(jqMap::tagGeoPoint point) const {
    const RouteGraphic* graphic = FindRouteGraphic(m_context);
    return graphic ? graphic->HitTestStopMarker(point) : -1;
}

bool RouteSearchState::HitTestPriority(jqMap::tagGeoPoint point, VeskRouting::PriorityPosition& position) const {
    const RouteGraphic* graphic = FindRouteGraphic(m_context);
    return graphic && graphic->HitTestPriorityMarker(point, position);
}

RouteStopEntry RouteSearchState::GetPointedStop(jqMap::tagGeoPoint point) const {
    const LocationRecord place = m_context.GetLocationResolver().ResolvePointed(point);
    return {.point = place.GetPoint(), .feature = place.feature, .name = place.name, .title = place.title};
}

std::wstring RouteSearchState::GetViaPointTitle(jqMap::tagGeoPoint point) const {
    return m_context.GetLocationResolver().ResolveOnRoad(point).title;
}

void RouteSearchState::FinishEdit(IRoutePath& path, bool commit, const RouteStopEntry& moved) {
    if (!commit)
        return m_context.GetMapView().GetView().Invalidate();

    path.StoreToStopList(moved);
    RunRouteSearch();
}

ComPtr<VeskCore::IRasterSet> RouteSearchState::GetTransportRasterSet() {
    if (!m_transportRasters)
        m_transportRasters = CreateTransportRasterSet(m_context.GetCity());
    return m_transportRasters;
}

std::vector<std::wstring> RouteSearchState::GetTransportTypeCaptions() const {
    std::vector<std::wstring> captions;
    if (m_context.GetCity().HasTransportNetwork())
        captions.push_back(LoadStringResource(MapRouteText::kPublicTransport));
    for (const CarTransportType& type : GetCarTransportTypes(m_context.GetCity()))
        captions.push_back(type.caption);
    return captions;
}

int RouteSearchState::GetTransportTypeIndex() const {
    const int carIndex =
        m_stops.IsPublicTransport() ? -1 : FindCarTransportType(m_context.GetCity(), m_stops.GetTransportType());
    return carIndex < 0 ? 0 : FirstCarIndex(m_context.GetCity()) + carIndex;
}

void RouteSearchState::SelectTransportType(int index) {
    if (index == 0 && m_context.GetCity().HasTransportNetwork())
        return m_stops.SetTransportType(RouteStopList::kPublicTransport);
    VeskRouting::CarRoutingEngine* router = m_context.GetCity().GetCarRouter();
    if (!router)
        return;

    const int carIndex = index - FirstCarIndex(m_context.GetCity());
    const std::vector<CarTransportType> types = GetCarTransportTypes(m_context.GetCity());
    if (carIndex < 0 || carIndex >= std::ssize(types))
        return m_stops.ResetToCarType();
    router->SetTransportType(carIndex);
    m_stops.SetTransportType(types[carIndex].code);
}

ComPtr<IPopupMenu> RouteSearchState::MakeTransportTypeMenu(VeskSearchGroup* group) {
    const ComPtr<IPopupMenu> menu = VeskCOMPopupMenu::Create(m_context.GetActionContainer());
    int index = 0;
    for (const std::wstring& caption : GetTransportTypeCaptions())
        Tell(menu.As<IControlSet>(), &IControlSet::AddControl,
             VeskUtil::MakeCommand<TransportTypeSelectCmd>(*this, group, index++, caption));
    return menu;
}

void RouteSearchState::ShowSettingsDialog() {
    if (!m_dialog)
        m_dialog = std::make_shared<RouteExtendedSettingsDialog>(m_context, *this);
    m_dialog->Attach();
}

void RouteSearchState::CloseSettingsDialog() {
    if (m_dialog && IsWindowVisible(m_dialog->Handle()))
        m_dialog->Close();
}

void RouteSearchState::EnableSettingsDialog(bool enable) {
    if (m_dialog && m_dialog->Handle())
        EnableWindow(m_dialog->Handle(), enable);
}
