#include "map/ui/info/RouteAction.h"

#include "api/idl/Callouts.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "city/City.h"
#include "core/text/FilledText.h"
#include "map/ui/RouteSearchState.h"
#include "strings/MapRouteText.h"

namespace {

constexpr std::wstring_view kActionPrefix = L"find_direction:";
constexpr std::wstring_view kActionFrom = L"find_direction:from";
constexpr std::wstring_view kActionTo = L"find_direction:to";

} // namespace

std::wstring MakeRouteActionItem(City& city) {
    if (!city.HasTransportNetwork() && !city.HasRoadNetwork())
        return {};
    return FillStringResource(MapRouteText::kRouteSearchItem,
                              {{L"{link_from}", kActionFrom}, {L"{link_to}", kActionTo}});
}

bool RunRouteAction(RouteSearchState& search, const ComPtr<VeskCore::ICallout>& clicked, VeskCore::IFeature* feature,
                    std::wstring_view action) {
    if (!action.starts_with(kActionPrefix))
        return false;
    if (!clicked)
        return true;

    const RouteStopEntry stop{.point = VeskUtil::ReadMapPoint(Ask(clicked, &VeskCore::ICallout::GetAnchor)),
                              .feature = feature};
    if (action == kActionFrom)
        search.GetStopList().SetStart(stop);
    else if (action == kActionTo)
        search.GetStopList().SetFinish(stop);
    search.RunRouteSearch();
    return true;
}
