#include "map/engine/device/JQTransformationDevice.h"

namespace jqMap {

JQTransformationDevice::JQTransformationDevice(const IJQMapProject* project, const RECT& rect)
    : JQTransformationDevice(MapSpace::Of(*project), rect) {}

JQTransformationDevice::JQTransformationDevice(const MapSpace& space, const RECT& rect)
    : JQGraphLibScaleDevice(rect), m_transform(space, rect, *this, *this) {}

void JQTransformationDevice::SetDeviceRect(const RECT& rect) {
    JQInfoDevice::SetDeviceRect(rect);
    m_transform.SetDeviceRect(rect);
}

void JQTransformationDevice::ShowSameAs(const JQTransformationDevice& other) {
    m_transform.ShowSameAs(other.m_transform);
    RECT rect;
    JQInfoDevice::SetDeviceRect(m_transform.GetDeviceRect(rect));
}

GeoRect JQTransformationDevice::ConstrainToExtent(const GeoRect& rect) const {
    GeoRect result;
    return m_transform.ConstrainToExtent(result, rect);
}

GeoRect JQTransformationDevice::GetRectAroundPoint(const tagGeoPoint& center, int scale) const {
    GeoRect result;
    return m_transform.GetRectAroundPoint(result, center, scale);
}

} // namespace jqMap
