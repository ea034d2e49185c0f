#include "directory/transport/CalloutExtent.h"

#include "api/util/values/Geometry.h"

using namespace jqMap;

std::optional<GeoRect> SurroundingsOf(const GeoRect& extent) {
    if (extent.SpanX() == 0 && extent.SpanY() == 0)
        return std::nullopt;

    const tagGeoPoint margin{static_cast<int>(extent.SpanX() / 10), static_cast<int>(extent.SpanY() / 10)};
    return GeoRect(PointSub(extent.GetMin(), margin), PointAdd(extent.GetMax(), margin));
}

ScopedCalloutExtent::ScopedCalloutExtent(BaseViewThreadContext& context, const GeoRect& extent,
                                         std::optional<int> wishedScale)
    : m_marks(context) {
    const std::optional<GeoRect> surroundings = SurroundingsOf(extent);
    if (!surroundings)
        return;

    m_marks.SetCalloutEnsureVisibleExtent(VeskUtil::MakeMapRectRO(*surroundings).Get());
    if (wishedScale)
        m_marks.SetCalloutWishfulScale(*wishedScale);
}

ScopedCalloutExtent::~ScopedCalloutExtent() {
    m_marks.ClearCalloutEnsureVisibleExtent();
    m_marks.ClearCalloutWishfulScale();
}
