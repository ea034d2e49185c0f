#include "map/ui/callouts/CalloutPosStrategy.h"

#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/callouts/CalloutPlaces.h"
#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/Rect.h"

using namespace jqMap;

namespace {

constexpr int kLeftOfAnchor = 65;
constexpr int kLeastFlight = 10; ///< pixels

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

GeoRect ExtentOf(const IJQDeviceTransformation& transform) {
    GeoRect extent;
    transform.GetVisibleRect(extent);
    return extent;
}

/// The change of the extent that moves all that is on the map by so many pixels.
tagGeoPoint ExtentShiftFor(const IJQDeviceTransformation& transform, POINT pixels) {
    return PointSub(DeviceToMap(transform, {}), DeviceToMap(transform, pixels));
}

GeoRect Shifted(const GeoRect& extent, tagGeoPoint shift) {
    return {PointAdd(extent.GetMin(), shift), PointAdd(extent.GetMax(), shift)};
}

int AtLeastAFlight(int pixels) {
    return pixels < 0 ? std::min(pixels, -kLeastFlight) : pixels > 0 ? std::max(pixels, kLeastFlight) : 0;
}

/// The ways to make room for one callout. Each gives the extent that the view is to show for it.
class CalloutPlacer {
public:
    CalloutPlacer(const IJQMapView& view, JQCallout& callout)
        : m_view(view), m_callout(callout), m_area(view.GetControlsRect()) {}

    /// Above the anchor, and no larger than the free area.
    void PlaceAtAnchor() {
        const POINT anchor = m_callout.GetAnchorPixel();
        const RECT page = m_callout.GetContentRect();
        m_callout.SetContentRect({anchor.x, anchor.y - Height(page), anchor.x + Width(page), anchor.y});
        ShrinkToArea(m_callout, m_area);
        m_callout.MoveBy(-kLeftOfAnchor, anchor.y - m_callout.GetOuterRect().bottom - kCalloutTailLength, false);
    }

    /// The map stays, and the callout moves.
    GeoRect FitIntoFreeArea(const IJQDeviceTransformation& transform) {
        const RECT frame = PredictFrameRect(transform);
        MoveFrame(frame, EscapeFromAnchor(frame, AnchorUnder(transform), m_area));
        return ExtentOf(transform);
    }

    /// The map moves, unless the city ends there.
    GeoRect FlyMap(const IJQDeviceTransformation& transform) {
        const POINT shift = ShiftIntoArea(PredictFrameRect(transform), m_area);
        if (shift == POINT{})
            return ExtentOf(transform);

        const POINT flight{AtLeastAFlight(shift.x), AtLeastAFlight(shift.y)};
        const GeoRect extent = Shifted(ExtentOf(transform), ExtentShiftFor(transform, flight));
        return IsOnMap(extent) ? extent : FitIntoFreeArea(transform);
    }

    /// The extent that is about to be shown moves, and widens by as much, so that nothing of it is lost.
    GeoRect WidenNewExtent(const IJQDeviceTransformation& transform) {
        const tagGeoPoint shift = ExtentShiftFor(transform, ShiftIntoArea(PredictFrameRect(transform), m_area));
        if (shift == tagGeoPoint{})
            return ExtentOf(transform);

        const int margin = std::max(std::abs(shift.x), std::abs(shift.y));
        const GeoRect moved = Shifted(ExtentOf(transform), shift);
        const GeoRect extent(PointSub(moved.GetMin(), {margin, margin}), PointAdd(moved.GetMax(), {margin, margin}));
        return IsOnMap(extent) ? extent : FitIntoFreeArea(transform);
    }

    /// The last word, for what the ways above leave undone in a small window, or after a change of scale.
    void MakeReadable(const IJQDeviceTransformation& transform) {
        const RECT frame = PredictFrameRect(transform);
        MoveFrame(frame, NearestReadablePlace(frame, AnchorUnder(transform), m_area));
    }

private:
    POINT AnchorUnder(const IJQDeviceTransformation& transform) const {
        return MapToDevice(transform, m_callout.GetAnchor());
    }

    /// Where the frame will stand once the view shows that extent.
    RECT PredictFrameRect(const IJQDeviceTransformation& transform) const {
        const POINT now = m_callout.GetAnchorPixel(), then = AnchorUnder(transform);
        return Moved(m_callout.GetOuterRect(), then.x - now.x, then.y - now.y);
    }

    void MoveFrame(const RECT& from, const RECT& to) {
        m_callout.MoveBy(to.left - from.left, to.top - from.top, false);
    }

    bool IsOnMap(const GeoRect& extent) const { return m_view.GetProject()->GetExtent().BoundsCover(extent); }

    const IJQMapView& m_view;
    JQCallout& m_callout;
    const RECT m_area;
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
    MapObjectInfoActions& actions = m_context.GetMapObjectInfoActions();
    const ComPtr<VeskCore::IMapRect> extent = actions.GetCalloutEnsureVisibleExtent();
    CalloutCreationHints hints{.minScale = actions.GetCalloutMinScale(),
                               .maxScale = actions.GetCalloutMaxScale(),
                               .wishfulScale = actions.GetCalloutWishfulScale(),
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
    CalloutPlacer placer(m_view, callout);
    placer.PlaceAtAnchor();

    GeoRect result;
    if (!current.IsEqual(target))
        result = placer.WidenNewExtent(Preview(m_view, m_view.ClampRect(target)).Transform());
    else
        result = MayFly() ? placer.FlyMap(shown) : placer.FitIntoFreeArea(shown);
    result = m_view.ClampRect(result);

    const bool mapMoves = !result.IsEqual(current);
    placer.MakeReadable(mapMoves ? Preview(m_view, result).Transform() : shown);
    callout.SetPlaced(true);
    if (mapMoves)
        m_view.SetExtent(result);
}
