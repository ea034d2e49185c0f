#include "ui/search/groups/RadiusSearchControl.h"

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "api/util/values/SearchKeywords.h"
#include "core/text/StringResource.h"
#include "directory/SpatialFilters.h"
#include "map/ui/MapView.h"
#include "map/view/tools/JQToolDrawCircle.h"
#include "strings/SearchGroupText.h"
#include "ui/search/groups/FindMapView.h"

const jqMap::ToolCircleGraphic* RadiusSearchControl::FindCircle() const {
    const MapView* map = FindMapView(&m_frame);
    auto* tool = map ? dynamic_cast<jqMap::JQToolDrawCircle*>(map->GetView().GetTool(jqMap::kToolCircle)) : nullptr;
    return tool && tool->GetGraphic().GetRadius() > 0 ? &tool->GetGraphic() : nullptr;
}

bool RadiusSearchControl::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    const jqMap::ToolCircleGraphic* circle = FindCircle();
    if (circle) {
        const auto centre = circle->GetCentre();
        const auto radius = static_cast<std::int32_t>(circle->GetRadius());
        const auto filter = CreateSpatialFilterObject(VeskData::make_filter_spatial_circle(centre.x, centre.y, radius));
        Tell(criteria, &VeskCore::ICriteriaSet::put_Criterion, SearchKeywords::searchkwd_spatial_,
             filter.As<IUnknown>());
    }

    if (MapView* map = FindMapView(&m_frame); map && map->GetCurrentToolId() == jqMap::kToolCircle)
        map->SelectDefaultTool(true);
    return circle;
}

std::wstring RadiusSearchControl::SearchCaption() const {
    return LoadStringResource(SearchGroupText::kCircleCaption);
}

std::wstring RadiusSearchControl::SearchDescription() const {
    return LoadStringResource(SearchGroupText::kCircleCriterion);
}
