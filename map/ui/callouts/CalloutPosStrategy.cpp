#include "map/ui/callouts/CalloutPosStrategy.h"

#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/ViewMarks.h"
#include "app/view/options/RuntimeOptions.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/ui/callouts/PlacingStrategies.h"
#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"

using namespace jqMap;

namespace {

/// How the view would convert between map and window if it showed another extent.
class Preview {
public:
    Preview(const IJQMapView& view, const GeoRect& extent)
        : m_device(view.GetProject(), DeviceRectOf(*TransformOf(view))) {
        m_device.SetPixelsPerMillimetre(GetPixelsPerMillimetre(nullptr));
        m_device.SetMapBounds(extent);
    }

    const IJQDeviceTransformation& Transform() { return *m_device.GetTransform(); }
    GeoRect ExtentAround(tagGeoPoint centre, int scale) const { return m_device.GetRectAroundPoint(centre, scale); }

private:
    JQTransformationDevice m_device;
};

} // namespace

void CalloutCreationHints::Repair() {
    if (minScale != 0 && maxScale != 0 && maxScale < minScale)
        minScale = maxScale = 0;
    else if ((minScale != 0 && wishfulScale < minScale) || (maxScale != 0 && wishfulScale > maxScale))
        wishfulScale = 0;
}

void CalloutPosStrategy::Apply(JQCallout& callout) const {
    if (!callout.IsPlaced() && m_view.GetProject())
        PositionCallout(callout, m_view.ClampRect(m_view.GetExtent()), ComputeTargetExtent(ReadCreationHints()));
}

CalloutCreationHints CalloutPosStrategy::ReadCreationHints() const {
    ViewMarks marks(m_context);
    const ComPtr<VeskCore::IMapRect> extent = marks.GetCalloutEnsureVisibleExtent();
    CalloutCreationHints hints{.minScale = marks.GetCalloutMinScale(),
                               .maxScale = marks.GetCalloutMaxScale(),
                               .wishfulScale = marks.GetCalloutWishfulScale(),
                               .ensureVisible = extent ? VeskUtil::ReadMapRect(extent) : GeoRect()};
    hints.Repair();
    return hints;
}

GeoRect CalloutPosStrategy::ComputeTargetExtent(const CalloutCreationHints& hints) const {
    const bool hasExtent = !hints.ensureVisible.IsEmpty();
    GeoRect target = m_view.ClampRect(hasExtent ? hints.ensureVisible : m_view.GetExtent());
    const tagGeoPoint centre = CentreOf(target);
    Preview preview(m_view, target);
    const int fitting = preview.Transform().GetScale();

    int scale = fitting;
    if (hints.wishfulScale != 0 && hasExtent)
        scale = std::max(scale, hints.wishfulScale);
    else if (hints.wishfulScale != 0)
        target = preview.ExtentAround(centre, hints.wishfulScale);

    if (hints.minScale != 0)
        scale = std::max(scale, hints.minScale);
    if (hints.maxScale != 0 && !hasExtent)
        scale = std::min(scale, hints.maxScale);
    return scale == fitting ? target : preview.ExtentAround(centre, scale);
}

bool CalloutPosStrategy::MayFly() const {
    RuntimeOptions* options = m_context.GetRuntimeOptions();
    return options && options->GetFlyToBoundaryObjects()->Get();
}

void CalloutPosStrategy::PositionCallout(JQCallout& callout, const GeoRect& current, const GeoRect& target) const {
    const IJQDeviceTransformation& shown = *TransformOf(m_view);

    GeoRect result;
    if (!current.IsEqual(target)) {
        Preview wanted(m_view, m_view.ClampRect(target));
        result = CalloutPosNewExtentStrategy(m_view).CalculateExtent(callout, wanted.Transform());
    } else if (MayFly()) {
        result = CalloutPosFlyingMapStrategy(m_view).CalculateExtent(callout, shown);
    } else {
        result = CalloutPosFixedMapStrategy(m_view).CalculateExtent(callout, shown);
    }
    result = m_view.ClampRect(result);

    const bool mapMoves = !result.IsEqual(current);
    MakeReadable(callout, mapMoves ? Preview(m_view, result).Transform() : shown, m_view.GetControlsRect());
    callout.SetPlaced(true);
    if (mapMoves)
        m_view.SetExtent(result);
}
