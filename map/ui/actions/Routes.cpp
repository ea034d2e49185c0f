#include "api/idl/Rasters.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "directory/TransportRasterSet.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteStopList.h"
#include "map/ui/actions/MapObjectInfoActionsImpl.h"
#include "map/ui/routes/CarTransportTypes.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "platform/windows/Input.h"
#include "platform/windows/WaitCursor.h"

void MapObjectInfoActions::ShowTransportRoute(std::uint32_t routeId, bool highlighted, bool focus) {
    MapView* map = m_impl->FindMapView();
    if (!map || routeId == 0 || !m_impl->context.GetCity().HasTransportNetwork())
        return;

    const WaitCursor wait;
    const auto path = map->GetTransportRoutePath(true, true, true);
    path->AddRouteLines(routeId, highlighted);
    map->ShowRoute(path, true);
    if (focus)
        SetFocus(map->Handle());
}

std::vector<MapObjectInfoActions::SearchAlternate>
MapObjectInfoActions::GetSearchAlternates(const std::vector<std::wstring>& excludedTypes) {
    BaseViewThreadContext& context = m_impl->context;
    std::vector<SearchAlternate> alternates;
    const auto offer = [&](const std::wstring& type) {
        if (std::ranges::count(excludedTypes, type) == 0)
            alternates.push_back(
                {std::wstring(kSearchAlternateLink) + type, GetTransportTypeWords(context.GetCity(), type)});
    };

    if (context.GetCity().HasTransportNetwork() && context.GetCity().HasRoadNetwork())
        offer(RouteStopList::kPublicTransport);
    for (const CarTransportType& type : GetCarTransportTypes(context.GetCity()))
        offer(type.code);
    return alternates;
}

std::wstring MapObjectInfoActions::MakeSearchAlternateLinks(const std::vector<std::wstring>& excludedTypes,
                                                            const std::wstring& style) {
    const std::wstring styleAttribute = style.empty() ? L"" : L" style=\"" + style + L"\"";
    std::wstring html;
    for (const auto& [link, word] : GetSearchAlternates(excludedTypes)) {
        if (!html.empty())
            html += L", ";
        html += L"<a href=\"" + HtmlEscape(link) + L"\"" + styleAttribute + L">" + HtmlEscape(word) + L"</a>";
    }
    return html;
}

ComPtr<VeskCore::IRasterSet> MapObjectInfoActions::GetTransportRasterSet() {
    if (!m_impl->transportRasters)
        m_impl->transportRasters = CreateTransportRasterSet(m_impl->context.GetCity());
    return m_impl->transportRasters;
}
