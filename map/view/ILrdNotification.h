#pragma once

#include "map/engine/geometry/GeoRect.h"

#include <cstdint>
#include <string>

namespace jqMap {

class IJQGraphic;

class ILrdNotificationTextCallback {
public:
    /// Null stands for the empty text.
    virtual void SetText(const wchar_t* text) = 0;

protected:
    ~ILrdNotificationTextCallback() = default;
};

/// The listener of a map view and its tools; it overrides what it cares about.
class ILrdNotification {
public:
    /// Only the measuring tool and the search circle report these three. Lengths are map units: the finished segments
    /// and the current one, or the radius and 0.
    virtual void OnToolActivated(int /*tool*/) {}
    virtual void OnToolDeactivated() {}
    virtual void OnMeasurementChanged(double /*total*/, double /*segment*/, double /*metresPerUnit*/) {}

    virtual void OnExtentChanged(const GeoRect& /*visible*/) {}
    virtual void OnIdentifiedChanged() {}
    virtual void OnSelectionChanged() {}

    /// A text given to the receiver, which is HTML, is shown in place of the object's fields.
    virtual void GetInfoText(int /*layerId*/, std::uint32_t /*objectId*/, ILrdNotificationTextCallback& /*receiver*/) {}
    /// Before the graphic is deleted.
    virtual void OnGraphicRemoved(IJQGraphic&) {}
    virtual void OnGraphicAdded(IJQGraphic&) {}
    /// True: the listener shows the object's information itself.
    virtual bool OnInfoRequest(tagGeoPoint, int /*layerId*/, std::uint32_t /*objectId*/) { return false; }
    virtual void OnCalloutLink(IJQGraphic& /*callout*/, const std::wstring& /*url*/) {}

protected:
    ~ILrdNotification() = default;
};

} // namespace jqMap
