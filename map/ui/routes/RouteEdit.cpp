#include "map/ui/routes/RouteEdit.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/log/Log.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/IRoutePath.h"

RouteStopList& StopListOf(BaseViewThreadContext& context) {
    return context.GetRouteSearchState().GetStopList();
}

void FinishRouteEdit(BaseViewThreadContext& context, IRoutePath& path, bool commit) {
    if (!commit)
        return context.GetMapView().GetView().Invalidate();

    path.StoreToStopList();
    context.GetRouteSearchState().RunRouteSearch();
}

void LogRouteFailure(const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"RoutePath") << error.what();
}
