#include "map/ui/callouts/PlacingStrategies.h"

#include "map/engine/project/IJQMapProject.h"
#include "map/ui/callouts/CalloutPlaces.h"
#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/Rect.h"

using namespace jqMap;

namespace {

constexpr int kLeftOfAnchor = 65;
constexpr int kLeastFlight = 10; ///< pixels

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
    if (pixels == 0)
        return 0;
    return pixels < 0 ? std::min(pixels, -kLeastFlight) : std::max(pixels, kLeastFlight);
}

/// Where the frame will stand once the view shows the transform's extent.
RECT PredictFrameRect(const JQCallout& callout, const IJQDeviceTransformation& transform) {
    const POINT now = callout.GetAnchorPixel(), then = MapToDevice(transform, callout.GetAnchor());
    return Moved(callout.GetOuterRect(), then.x - now.x, then.y - now.y);
}

using PlaceFinder = RECT (*)(const RECT& frame, POINT anchor, const RECT& area);

void MoveFrame(JQCallout& callout, PlaceFinder findPlace, const IJQDeviceTransformation& transform, const RECT& area) {
    const RECT frame = PredictFrameRect(callout, transform);
    const RECT place = findPlace(frame, MapToDevice(transform, callout.GetAnchor()), area);
    callout.MoveBy(place.left - frame.left, place.top - frame.top, false);
}

} // namespace

void MakeReadable(JQCallout& callout, const IJQDeviceTransformation& transform, const RECT& area) {
    const POINT anchor = MapToDevice(transform, callout.GetAnchor());
    if (const int excess = HeightToGiveUp(PredictFrameRect(callout, transform), anchor, area); excess > 0) {
        RECT page = callout.GetContentRect();
        page.bottom -= excess;
        callout.SetContentRect(page);
    }
    MoveFrame(callout, NearestReadablePlace, transform, area);
}

void CalloutPosFixedMapStrategy::PlaceAtAnchor(JQCallout& callout) const {
    const POINT anchor = callout.GetAnchorPixel();
    const RECT page = callout.GetContentRect();
    callout.SetContentRect({anchor.x, anchor.y - Height(page), anchor.x + Width(page), anchor.y});
    ShrinkToArea(callout, m_view.GetControlsRect());
    callout.MoveBy(-kLeftOfAnchor, anchor.y - callout.GetOuterRect().bottom - kCalloutTailLength, false);
}

GeoRect CalloutPosFixedMapStrategy::FitIntoFreeArea(JQCallout& callout,
                                                    const IJQDeviceTransformation& transform) const {
    MoveFrame(callout, EscapeFromAnchor, transform, m_view.GetControlsRect());
    return ExtentOf(transform);
}

bool CalloutPosFixedMapStrategy::IsOnMap(const GeoRect& extent) const {
    return m_view.GetProject()->GetExtent().BoundsCover(extent);
}

GeoRect CalloutPosFixedMapStrategy::CalculateExtent(JQCallout& callout,
                                                    const IJQDeviceTransformation& transform) const {
    PlaceAtAnchor(callout);
    return FitIntoFreeArea(callout, transform);
}

GeoRect CalloutPosFlyingMapStrategy::CalculateExtent(JQCallout& callout,
                                                     const IJQDeviceTransformation& transform) const {
    PlaceAtAnchor(callout);
    const POINT shift = ShiftIntoArea(PredictFrameRect(callout, transform), m_view.GetControlsRect());
    if (shift == POINT{})
        return ExtentOf(transform);

    const POINT flight{AtLeastAFlight(shift.x), AtLeastAFlight(shift.y)};
    const GeoRect extent = Shifted(ExtentOf(transform), ExtentShiftFor(transform, flight));
    return IsOnMap(extent) ? extent : FitIntoFreeArea(callout, transform);
}

GeoRect CalloutPosNewExtentStrategy::CalculateExtent(JQCallout& callout,
                                                     const IJQDeviceTransformation& transform) const {
    PlaceAtAnchor(callout);
    const POINT overflow = ShiftIntoArea(PredictFrameRect(callout, transform), m_view.GetControlsRect());
    const tagGeoPoint shift = ExtentShiftFor(transform, overflow);
    if (shift == tagGeoPoint{})
        return ExtentOf(transform);

    const int margin = std::max(std::abs(shift.x), std::abs(shift.y));
    const GeoRect moved = Shifted(ExtentOf(transform), shift);
    const GeoRect extent(PointSub(moved.GetMin(), {margin, margin}), PointAdd(moved.GetMax(), {margin, margin}));
    return IsOnMap(extent) ? extent : FitIntoFreeArea(callout, transform);
}
