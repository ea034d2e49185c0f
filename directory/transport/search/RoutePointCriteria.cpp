#include "directory/transport/search/RoutePointCriteria.h"

#include "api/util/values/Geometry.h"
#include "api/util/values/SearchKeywords.h"
#include "core/Exceptions.h"
#include "directory/transport/search/RouteCriteria.h"
#include "map/ui/RouteStopList.h"

using namespace VeskCore;
using Keywords = SearchKeywords;

namespace {

const wchar_t* PrefixOf(RoutePointRole role) {
    switch (role) {
    case RoutePointRole::Start: return Keywords::searchkwd_start_stop_;
    case RoutePointRole::Middle: return Keywords::searchkwd_middle_stop_;
    case RoutePointRole::End: return Keywords::searchkwd_end_stop_;
    }
    throw Tesvil::exception("invalid type");
}

} // namespace

RoutePointCriteria ReadRoutePoint(const ComPtr<IDirectoryCriteriaHelper>& helper, RoutePointRole role, int index) {
    const RouteCriteria criteria(helper);
    const auto key = [&](const wchar_t* field) { return MakeCriterionKey(PrefixOf(role), index, field); };

    RoutePointCriteria point;
    if (const auto position = criteria.ReadObject<IMapPoint>(key(Keywords::searchkwd_stop_point_)))
        point.position = VeskUtil::ReadMapPoint(position);
    point.name = criteria.ReadText(key(Keywords::searchkwd_stop_name_));
    point.title = criteria.ReadText(key(Keywords::searchkwd_stop_title_));
    point.station = std::max(criteria.ReadInteger(key(Keywords::searchkwd_stop_station_id_)), 0);
    point.feature = criteria.ReadObject<IUnknown>(key(Keywords::searchkwd_stop_feature_));
    point.stopId = criteria.ReadUnsigned(key(Keywords::searchkwd_stop_id_));
    return point;
}

RouteStopEntry MakeRouteStopEntry(const RoutePointCriteria& point) {
    return {.point = point.position.value(),
            .feature = point.feature.As<IFeature>(),
            .stationId = point.station,
            .name = point.name,
            .title = point.title,
            .stopId = point.stopId};
}
