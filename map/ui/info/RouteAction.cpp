#include "map/ui/info/RouteAction.h"

#include "api/idl/Callouts.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/ViewMarks.h"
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

bool RunRouteAction(BaseViewThreadContext& context, VeskCore::IFeature* feature, std::wstring_view action) {
    if (!action.starts_with(kActionPrefix))
        return false;
    const auto callout = ViewMarks(context).GetActionCallout();
    if (!callout)
        return true;

    const RouteStopEntry stop{.point = VeskUtil::ReadMapPoint(Ask(callout, &VeskCore::ICallout::GetAnchor)),
                              .feature = feature};
    RouteSearchState& search = context.GetRouteSearchState();
    if (action == kActionFrom)
        search.GetStopList().SetStart(stop);
    else if (action == kActionTo)
        search.GetStopList().SetFinish(stop);
    search.RunRouteSearch();
    return true;
}
