#pragma once

#include "map/engine/device/JQDeviceTransformImpl.h"
#include "map/engine/device/JQGraphLibScaleDevice.h"

namespace jqMap {

/// A device that knows map coordinates but has no pixels. Its scales are those of one pixel per millimetre until
/// SetPixelsPerMillimetre is called.
class JQTransformationDevice : public JQGraphLibScaleDevice {
public:
    /// Reads the project's extent, axes and unit here, once.
    JQTransformationDevice(const IJQMapProject* project, const RECT& rect);
    JQTransformationDevice(const MapSpace& space, const RECT& rect);

    IJQDeviceBufferedTransformation* GetTransform() override { return &m_transform; }

    /// Keeps the scale and the map point at the top left corner.
    void SetDeviceRect(const RECT& rect) override;
    void SetMapBounds(const GeoRect& bounds) { m_transform.Fit(bounds); }
    /// Takes over the other's size, place and scale. Both must be of one map.
    void ShowSameAs(const JQTransformationDevice& other);
    GeoRect ConstrainToExtent(const GeoRect& rect) const;
    GeoRect GetRectAroundPoint(const tagGeoPoint& center, int scale) const;

protected:
    JQDeviceTransformImpl m_transform;
};

} // namespace jqMap
